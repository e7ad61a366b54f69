import { access } from './access.ts'
import { activities } from './activities.ts'
import { authorizations } from './authorizations.ts'
import { coupons } from './coupons.ts'
import { kitchen } from './kitchen.ts'
import { members } from './members.ts'
import { orders } from './orders.ts'
import { salary } from './salary.ts'
import { payments } from './payments.ts'
import type { Call } from './schema.ts'
import { session } from './session.ts'
import { staff } from './staff.ts'
import { stock } from './stock.ts'
import { tables } from './tables.ts'

export const calls = {
  ...session,
  ...access,
  ...authorizations,
  ...kitchen,
  ...tables,
  ...orders,
  ...staff,
  ...stock,
  ...salary,
  ...payments,
  ...members,
  ...coupons,
  ...activities,
}

export type Calls = typeof calls
export type Path = keyof Calls

/** What the app sends with a call. */
export type BodyOf<C> = C extends Call<infer Input, infer _Checked, infer _Reply> ? Input : never
/** What the handler gets: checked, with numbers as numbers and money in fen. */
export type CheckedOf<C> = C extends Call<infer _Input, infer Checked, infer _Reply> ? Checked : never
export type ReplyOf<C> = C extends Call<infer _Input, infer _Checked, infer Reply> ? Reply : never
