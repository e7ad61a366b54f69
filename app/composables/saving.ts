import { computed, isRef, ref, toValue, watch, type MaybeRefOrGetter, type Ref } from 'vue'
import type { ApiReply, Failure, Success } from '#contract/reply.ts'
import { sendAs, type Sent } from '../api/form.ts'
import { hideLoading, questions, showLoading } from '../bridge/dialogs.ts'
import { emit } from '../bridge/events.ts'
import { lookAgain, setOut, useInFront, useThisPage } from '../router/stack.ts'
import { toast, toastReply } from '../utils/toast.ts'
import type { Loading } from './record.ts'

interface SaveOptions<Data, Subject, Wanted extends unknown[]> {
  /**
   * Asked before anything is sent: `() => confirm('是否要删除')`. Nothing is, unless the answer is yes.
   * Whatever else the work would have to wait for is fetched here too, since a repeated request is known
   * by its number only if it is made at once.
   */
  ask?: (...wanted: Wanted) => boolean | void | Promise<boolean | void>
  /** What the form was filled from: nothing is saved that was never loaded. */
  loaded?: Loading | MaybeRefOrGetter<boolean>
  /** Shown after success; else the server's own words are. */
  message?: MaybeRefOrGetter<string | undefined>
  /** What this is for, as it was when it was sent: by the time of the answer, the form may be about something else. */
  about?: (...wanted: Wanted) => Subject
  /**
   * What changes on this page after success. Without anything to follow, the page closes and hands the
   * reply's data back.
   */
  done?: (data: Data, about: Subject) => unknown
  /** Leads to another page after success, but only those who still wait for it. */
  next?: (data: Data, about: Subject) => unknown
  /**
   * The form is gone once it is saved, and until then it is saved once, also when an answer was lost: a page that closes,
   * as it does by itself, or a sheet for as long as it is `shown`. One that opens again is another form.
   */
  closes?: boolean | Ref<boolean>
  /** A refusal closes the sheet too: what it is about has changed. A question leaves it as it is. */
  closesRefused?: boolean
}

type Work<Data, Wanted extends unknown[]> = (...wanted: Wanted) => Promise<ApiReply<Data> | void> | void

/**
 * Saves once, however often the button is tapped, tells the outcome, and closes the page or sheet:
 * `const { save, saving } = useSave(() => reqTableHandle(form.value))`, and `:busy="saving"`.
 * The work may check first, and send nothing by returning nothing. What it asks before, `ask` does.
 */
export function useSave<Data, Subject = void, Wanted extends unknown[] = []>(
  work: Work<Data, Wanted>,
  {
    ask,
    loaded = true,
    message,
    about,
    done,
    next,
    closes = !done && !next,
    closesRefused,
  }: SaveOptions<Data, Subject, Wanted> = {},
) {
  const page = useThisPage()
  const isInFront = useInFront()
  const busy = ref(false)
  /** Something is being sent. While the work asks a question, nothing is. */
  const saving = computed(() => busy.value && !questions.value)
  let form: Sent = new Map()
  const sheet = isRef(closes) ? closes : undefined
  const startAgain = () => {
    form = new Map()
    busy.value = false
  }
  if (sheet) watch(sheet, startAgain, { flush: 'sync' })

  /** Whoever fills in another form by now is not led to what is missing in this one. */
  const refuse = (sent: Sent) => void (form === sent && isInFront() && emit('refused', undefined))

  async function save(...given: Wanted) {
    if (busy.value) return
    // `@click="save"` hands over the tap itself.
    const wanted = given.filter((one) => !(one instanceof Event)) as Wanted
    if (!(isLoading(loaded) ? loaded.data.value : toValue(loaded))) return toast('还在加载，请稍等再保存')
    busy.value = true
    const sent = form
    // A page that closes takes no further tap.
    let closing = false
    try {
      if (ask && !(await ask(...wanted))) return
      const subject = about?.(...wanted) as Subject
      const outcome = toValue(message)
      const lead = next && setOut()
      const send = () => work(...wanted)
      const reply = await (toValue(closes) ? sendAs(sent, send) : send())
      if (!reply) return refuse(sent)
      toastReply(reply, reply.code === 0 ? outcome : undefined)
      if (reply.code !== 0 && reply.unanswered) return
      if (sheet && form === sent && (reply.code === 0 || (closesRefused && !reply.asks))) sheet.value = false
      if (reply.code !== 0) {
        refuse(sent)
        return lookAgain()
      }
      // Whoever has left may have read the page that they are on before this was saved.
      if (!page.isOpen()) return lookAgain()
      closing = closes === true && !done
      if (done) await done(reply.data, subject)
      if (lead) await lead(() => next!(reply.data, subject))
      if (closing && page.isOpen()) void page.close(reply.data)
    } finally {
      if (form === sent) busy.value = closing
    }
  }
  return { save, saving }
}

/**
 * The same for what a tap does at once, on a row or in a menu. What it is about goes along:
 * `const remove = useAction((id: number) => reqDelRule({ id }), { ask: … })`, and `@click="remove(rule.id)"`.
 * Nothing on the page shows that it is under way, so the loading mark does. A quick answer comes before it.
 */
export function useAction<Data, Subject = void, Wanted extends unknown[] = []>(
  work: Work<Data, Wanted>,
  options?: SaveOptions<Data, Subject, Wanted>,
) {
  const { save, saving } = useSave(work, options)
  const isInFront = useInFront()
  let timer: ReturnType<typeof setTimeout>
  watch(saving, (saving) => {
    clearTimeout(timer)
    if (!isInFront()) return
    if (saving) timer = setTimeout(() => isInFront() && showLoading('处理中...'), 300)
    else hideLoading()
  })
  return save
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
export function withToast<Body extends unknown[], Data>(
  call: (...body: Body) => Promise<ApiReply<Data>>,
  { success, fail, successTitle, failTitle, hasToast = true }: ToastOptions<Data> = {},
) {
  const page = useThisPage()
  return async (...body: Body) => {
    const reply = await call(...body)
    if (hasToast) toastReply(reply, reply.code === 0 ? successTitle : failTitle)
    if (reply.code === 0 && page.isOpen()) return success?.(reply)
    if (reply.code !== 0) fail?.(reply)
    if (reply.code === 0 || !reply.unanswered) lookAgain()
  }
}
