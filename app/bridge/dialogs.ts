import type { DialogOptions } from 'vant'
import { shallowRef, watch } from 'vue'
import { coverPage } from './cover.ts'
import { top } from './layers.ts'

/**
 * Short messages, questions and the loading mark. What draws them comes after the first page, so that it does not
 * stand before it.
 */
const vant = () => import('./vant.ts')

/** Fetched while there is a network: the first message may be that there is none. */
export const fetchDialogs = () => void vant().catch(() => {})

interface ToastOptions {
  icon?: 'success' | 'fail'
  /** ms */
  duration?: number
  position?: 'top' | 'middle' | 'bottom'
}

/** The message on the screen */
let told = ''
export const toldLast = () => told
/** What was last written into the page, where it stays once the message has closed */
let written = ''

/** Tells an outcome: what was being waited for is over. */
export async function showToast(message: string, { icon, ...options }: ToastOptions = {}) {
  hideLoading()
  told = message
  const { showToast, heard } = await vant()
  // The same words once more count as new, and are read out again, by a sign that nobody sees.
  written = message === written ? `${message}\u200B` : message
  const onClose = () => void (told = '')
  // Sixteen characters are read in two seconds; what is longer stays longer.
  const duration = Math.max(2000, message.length * 125)
  // Not a sheet, as the library has it, that the keyboard could step into.
  const plain = { role: 'none', tabindex: -1 }
  showToast({
    ...plain,
    message: written,
    type: icon ?? 'text',
    wordBreak: 'break-word',
    teleport: heard,
    onClose,
    duration,
    ...options,
  })
}

let withdraw: (() => void) | undefined

/** How many questions wait for their answer: nothing is under way meanwhile. */
export const questions = shallowRef(0)

/** Whether the answer was yes. The phone's back says no, and so does whatever takes the question's place. */
async function ask(question: DialogOptions) {
  const { showDialog, closeDialog } = await vant()
  withdraw?.()
  questions.value++
  return new Promise<boolean>((resolve) => {
    let answer = false
    const close = coverPage(() => {
      withdraw = undefined
      closeDialog()
      questions.value--
      resolve(answer)
    })
    withdraw = close
    const agree = () => void (answer = true)
    void showDialog({ confirmButtonText: '确定', closeOnPopstate: false, ...question })
      .then(agree, () => {})
      .then(close)
  })
}

interface Question {
  title?: string
  confirmText?: string
  cancelText?: string
  /** It takes something away for good, and this word on its button says so, in red. */
  danger?: string
}

/** Asks before something that cannot be undone: `if (await confirm('是否要删除', { danger: '删除' })) …` */
export const confirm = (
  message: string,
  { title = '提示', danger, confirmText = danger, cancelText = '取消' }: Question = {},
) =>
  ask({
    title,
    message,
    cancelButtonText: cancelText,
    showCancelButton: true,
    ...(confirmText && { confirmButtonText: confirmText }),
    ...(danger && { confirmButtonColor: 'var(--danger-text)' }),
  })

/** Tells something that has to be read before going on. */
export async function alert(message: string, title = '') {
  await ask({ title, message })
}

let waiting = false

export async function showLoading(message = '加载中') {
  waiting = true
  const { mark } = await vant()
  // Below an outcome that is still being read.
  if (waiting) Object.assign(mark, { show: true, message, position: told ? 'bottom' : 'middle' })
}

export function hideLoading() {
  if (waiting) void vant().then(({ mark }) => (mark.show = waiting))
  waiting = false
}

// Whoever has left doesn't wait for what that page waits for.
watch(top, hideLoading, { flush: 'sync' })

/** Shows the loading mark until the answer is there: `const reply = await withLoading(reqX())`. */
export function withLoading<Reply>(answer: Promise<Reply>, message?: string) {
  void showLoading(message)
  return answer.finally(hideLoading)
}
