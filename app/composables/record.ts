import { computed, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import type { ApiReply } from '#contract/reply.ts'
import { onShow } from '../router/stack.ts'
import { toastReply } from '../utils/toast.ts'

/** How something that a page asked for is doing; `<loaded-view :of>` shows each state. */
export interface Loading<Data = unknown> {
  state: Readonly<Ref<'loading' | 'failed' | 'empty' | 'there'>>
  data: Readonly<Ref<Data | undefined>>
  /** Why it failed, in words for the user */
  failure: Readonly<Ref<string>>
  reload(): Promise<void>
}

interface Options {
  /** What the question depends on. When it changes, the old answer goes at once: it would stand under a wrong header. */
  of?: () => unknown
  /** Asks anew whenever the page comes back to the front, with the old answer on the screen meanwhile. */
  fresh?: boolean
}

/**
 * What a page shows, as the server has it:
 * `const order = useRecord(() => reqOrderDetail({ order_sn }), { fresh: true })`.
 * An answer that was overtaken by a newer question is dropped.
 */
export function useRecord<Data>(ask: () => Promise<ApiReply<Data>>, { of, fresh = false }: Options = {}) {
  const data = shallowRef<Data>()
  const failure = ref('')
  const state = computed(() => {
    if (data.value === undefined) return failure.value ? 'failed' : 'loading'
    return data.value === null || (Array.isArray(data.value) && !data.value.length) ? 'empty' : 'there'
  })
  let question = 0

  async function reload() {
    const asked = ++question
    failure.value = ''
    const reply = await ask()
    if (asked !== question) return
    if (reply.code === 0) data.value = reply.data
    // The same question was answered before: that stays on the screen.
    else if (data.value !== undefined) toastReply(reply)
    else failure.value = reply.data
  }

  if (of)
    watch(of, () => {
      data.value = undefined
      void reload()
    })
  if (fresh) onShow(reload)
  else void reload()
  onScopeDispose(() => question++)
  return { state, data, failure, reload } satisfies Loading<Data>
}
