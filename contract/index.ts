import * as areas from './areas.ts'
import type { Call } from './schema.ts'
import { joinAreas } from './join-areas.ts'

export const calls = joinAreas(areas)

export type Calls = typeof calls
export type Path = keyof Calls

/** What the app sends with a call. */
export type BodyOf<C> = C extends Call<infer Input, infer _Checked, infer _Reply> ? Input : never
/** What the handler gets: checked, with numbers as numbers and money in fen. */
export type CheckedOf<C> = C extends Call<infer _Input, infer Checked, infer _Reply> ? Checked : never
export type ReplyOf<C> = C extends Call<infer _Input, infer _Checked, infer Reply> ? Reply : never
