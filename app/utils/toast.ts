import type { ApiReply } from '#contract/reply.ts'
import { showToast } from '../bridge/dialogs.ts'
import { emit } from '../bridge/events.ts'

/** A short message: `toast('保存成功', { icon: 'success' })`. */
export const toast = (...message: Parameters<typeof showToast>) => void showToast(...message)

/** Says what is missing and leads there, where nothing was to be saved yet: `useSave` does so by itself. */
export function refuse(...message: Parameters<typeof showToast>) {
  toast(...message)
  emit('refused', undefined)
}

/** For entries that are not open yet. */
export const toastUnUse = (text: string, duration = 1000) => toast(text, { duration, position: 'bottom' })

/**
 * Tells how a call ended, with a tick where it worked: in these words, else in the server's. The end of
 * a session is told by whoever ends it.
 */
export function toastReply({ code, data }: ApiReply, title?: string) {
  const text = title ?? data
  if (code !== -1 && text && typeof text === 'string') toast(text, code === 0 ? { icon: 'success' } : undefined)
}

/** A code was sent; or, without an SMS service, the server says where to find it. */
export const toastSent = (elsewhere: string, sent: string) =>
  elsewhere ? toast(elsewhere) : toast(sent, { icon: 'success' })
