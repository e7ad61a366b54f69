import { computed, ref, shallowRef, type Ref } from 'vue'
import type { ApiReply } from '#contract/reply.ts'
import { keepPlace } from '../bridge/reading.ts'
import { toastReply } from '../utils/toast.ts'
import { useAsking, type Asking } from './asking.ts'

/** How something that a page asked for is doing; `<loaded-view :of>` shows each state. */
export interface Loading<Data = unknown> {
  state: Readonly<Ref<'loading' | 'failed' | 'empty' | 'there'>>
  data: Readonly<Ref<Data | undefined>>
  /** Why it failed, in words for the user */
  failure: Readonly<Ref<string>>
  reload(): Promise<void>
}

const isEmpty = (data: unknown) => data === null || (Array.isArray(data) && !data.length)

/**
 * What a page shows, as the server has it: `const order = useRecord(() => reqOrderDetail({ order_sn }))`.
 * It is asked for again whenever the page is seen again, with the old answer on the screen meanwhile.
 */
export function useRecord<Data>(ask: () => Promise<ApiReply<Data>>, asking: Asking = {}) {
  const data = shallowRef<Data>()
  const failure = ref('')
  const state = computed(() => {
    if (data.value === undefined) return failure.value ? 'failed' : 'loading'
    return isEmpty(data.value) ? 'empty' : 'there'
  })

  async function reload() {
    const isLatest = newQuestion()
    failure.value = ''
    const reply = await ask()
    if (!isLatest()) return
    if (reply.code === 0) keepPlace(() => (data.value = reply.data))
    // The same question was answered before: that stays on the screen.
    else if (data.value !== undefined) toastReply(reply)
    else failure.value = reply.data || '加载失败，请稍后重试'
  }

  function forget() {
    newQuestion()
    data.value = undefined
  }

  const { newQuestion, isOpen } = useAsking(asking, { ask: reload, forget })
  if (isOpen()) void reload()
  return { state, data, failure, reload } satisfies Loading<Data>
}

type DataOf<Answer> = Answer extends Promise<ApiReply<infer Data>> ? Data : never

/** Several answers as one: `useRecord(() => together({ bill: reqPayble(order), coupons: reqUseCoupons(order) }))`. */
export async function together<Answers extends Record<string, Promise<ApiReply>>>(answers: Answers) {
  const replies = await Promise.all(
    Object.entries(answers).map(async ([name, answer]) => [name, await answer] as const),
  )
  for (const [, reply] of replies) if (reply.code !== 0) return reply
  const data = Object.fromEntries(replies.map(([name, { data }]) => [name, data]))
  return { code: 0, data: data as { [Name in keyof Answers]: DataOf<Answers[Name]> } } as const
}

/** A part of what is still loading: `list: pick(categories, (all) => all.filter(isDish))`. */
export function pick<Data, Part>(from: Loading<Data>, choose: (data: Data) => Part): Loading<Part> {
  const data = computed(() => from.data.value && choose(from.data.value))
  const state = computed(() => (from.state.value === 'there' && isEmpty(data.value) ? 'empty' : from.state.value))
  return { ...from, data, state }
}

/** An answer as the page needs it: `useRecord(() => adapt(reqDishesList(), (dishes) => dishes.filter(isOnSale)))`. */
export async function adapt<Data, Result>(answer: Promise<ApiReply<Data>>, change: (data: Data) => Result) {
  const reply = await answer
  return reply.code === 0 ? ({ code: 0, data: change(reply.data) } as const) : reply
}
