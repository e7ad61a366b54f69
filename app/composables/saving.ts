import { computed, isRef, ref, toValue, watch, type MaybeRefOrGetter, type Ref } from 'vue'
import type { ApiReply, Failure, Success } from '#contract/reply.ts'
import { sendAs, type Sent } from '../api/form.ts'
import { questions } from '../bridge/dialogs.ts'
import { emit } from '../bridge/events.ts'
import { lookAgain, useThisPage } from '../router/stack.ts'
import { toast, toastReply } from '../utils/toast.ts'
import type { Loading } from './record.ts'

interface SaveOptions<Data> {
  /**
   * Asked before anything is sent: `() => confirm('是否要删除')`. Nothing is, unless the answer is yes. Whatever else the work
   * would have to wait for is fetched here too, since a repeated request is known by its number only if it is made at once.
   */
  ask?: () => boolean | void | Promise<boolean | void>
  /** What the form was filled from: nothing is saved that was never loaded. */
  loaded?: Loading | MaybeRefOrGetter<boolean>
  /** Shown after success; else the server's own words are. */
  message?: MaybeRefOrGetter<string | undefined>
  /** What follows success; else the page closes and hands the reply's data back. */
  done?: (data: Data) => unknown
  /**
   * The form is gone once it is saved, and until then it is saved once, also when an answer was lost: a page that closes,
   * as it does without `done`, or a sheet for as long as it is `shown`.
   */
  closes?: boolean | Ref<boolean>
}

/**
 * Saves once, however often the button is tapped, tells the outcome, and closes the page:
 * `const { save, saving } = useSave(() => reqTableHandle(form.value))`.
 * The work may check first, and send nothing by returning nothing. What it asks before, `ask` does.
 */
export function useSave<Data>(
  work: () => Promise<ApiReply<Data> | void> | void,
  { ask, loaded = true, message, done, closes = !done }: SaveOptions<Data> = {},
) {
  const page = useThisPage()
  const busy = ref(false)
  /** Something is being sent. While the work asks a question, nothing is. */
  const saving = computed(() => busy.value && !questions.value)
  const sent: Sent = new Map()
  if (isRef(closes)) watch(closes, () => sent.clear())

  async function save() {
    if (busy.value) return
    if (!(isLoading(loaded) ? loaded.data.value : toValue(loaded))) return toast('还在加载，请稍等再保存')
    busy.value = true
    // A page that closes takes no further tap.
    let closing = false
    try {
      if (ask && !(await ask())) return
      const reply = await (toValue(closes) ? sendAs(sent, work) : work())
      if (!reply) return emit('refused', undefined)
      toastReply(reply, reply.code === 0 ? toValue(message) : undefined)
      if (reply.code !== 0) {
        if (reply.unanswered) return
        emit('refused', undefined)
        return lookAgain()
      }
      // Who has left in the meantime is not led anywhere.
      if (!page.isOpen()) return
      if (done) return void (await done(reply.data))
      closing = true
      void page.close(reply.data)
    } finally {
      busy.value = closing
    }
  }
  return { save, saving }
}

const isLoading = (source: Loading | MaybeRefOrGetter<boolean>): source is Loading =>
  typeof source === 'object' && 'reload' in source

interface ToastOptions<Data> {
  success?: (reply: Success<Data>) => void
  fail?: (reply: Failure) => void
  successTitle?: string
  failTitle?: string
  hasToast?: boolean
}

/** Makes a call that shows its outcome: `const approve = withToast(reqApprove, { success: load })`. */
export const withToast =
  <Body extends unknown[], Data>(
    call: (...body: Body) => Promise<ApiReply<Data>>,
    { success, fail, successTitle, failTitle, hasToast = true }: ToastOptions<Data> = {},
  ) =>
  async (...body: Body) => {
    const reply = await call(...body)
    if (hasToast) toastReply(reply, reply.code === 0 ? successTitle : failTitle)
    if (reply.code === 0) return success?.(reply)
    fail?.(reply)
    if (!reply.unanswered) lookAgain()
  }
