import { toValue } from 'vue'
import type { Loading } from '#app/composables/record.ts'

/** What a field holds. The types of its row have been checked against it where the row was written. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Held = any

/** Something to choose: a text, a name with its value, or a record of the server with its id. */
type One<Value> =
  | (Value & string)
  | { name: string; value: Value; permission?: string | number }
  | { name: string; id: Value }
  | { title: string; id: Value }

/** What there is to choose: a list, one that the page is still loading, or the labels of codes. */
export type Choices<Value> =
  | readonly One<Value>[]
  | Loading<readonly One<Value>[]>
  | (number & Value extends never
      ? never
      : Readonly<Record<number & Value, string>> & { length?: never; state?: never })

export interface Choice {
  name: string
  value: unknown
}

const isLoading = (given: object): given is Loading<readonly One<unknown>[]> => 'reload' in given

/** All three, whichever way they were given, as one list. */
export function choicesOf(given: Choices<Held> = []): Choice[] {
  const list = isLoading(given) ? (toValue(given.data) ?? []) : given
  if (!Array.isArray(list)) return Object.entries(list).map(([code, name]) => ({ name, value: Number(code) }))
  return list.map((one) =>
    typeof one === 'string'
      ? { name: one, value: one }
      : { ...one, name: one.name ?? one.title, value: one.value ?? one.id },
  )
}

/** Why there is nothing to choose yet, and a way to try again. */
export function troubleOf(given: Choices<Held> = []) {
  if (!isLoading(given)) return
  const state = toValue(given.state)
  if (state === 'loading') return { text: '加载中' }
  if (state === 'failed') return { text: '加载失败，点击重试', retry: given.reload }
}

/** Codes come as numbers from one call and as texts from another. */
export const isSame = (one: unknown, other: unknown) => one != null && String(one) === String(other)
