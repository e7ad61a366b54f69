import { access } from './access.ts'
import { kitchen } from './kitchen.ts'
import type { Call } from './schema.ts'
import { session } from './session.ts'

export const calls = {
  ...session,
  ...access,
  ...kitchen,
}

export type Calls = typeof calls
export type Path = keyof Calls

/** What the app sends with a call. */
export type BodyOf<C> = C extends Call<infer Input, infer _Checked, infer _Reply> ? Input : never
/** What the handler gets: checked, with numbers as numbers and money in fen. */
export type CheckedOf<C> = C extends Call<infer _Input, infer Checked, infer _Reply> ? Checked : never
export type ReplyOf<C> = C extends Call<infer _Input, infer _Checked, infer Reply> ? Reply : never
