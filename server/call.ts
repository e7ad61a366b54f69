import type { CheckedOf, ReplyOf } from '#contract/index.ts'
import type { Right } from './rights/index.ts'
import { inStore, refuseRight } from './shop/people/access.ts'
import type { CalledShop, StaffedShop } from './shop/shop.ts'

export interface Handler<Checked, Reply> {
  right: Right | 'anyone'
  before?: (body: Checked, shop: never) => Promise<unknown>
  answer: (body: Checked, shop: never, prepared: never) => Reply
}

/** A handler for every call of an area of the contract. */
export type Handlers<Area> = { [Path in keyof Area]: Handler<CheckedOf<Area[Path]>, ReplyOf<Area[Path]>> }

type Answer<Checked, Context, Reply> = (body: Checked, shop: Context) => Reply
type Before<Checked, Context, Prepared> = (body: Checked, shop: Context) => Promise<Prepared>
type AnswerAfter<Checked, Context, Prepared, Reply> = (body: Checked, shop: Context, prepared: Prepared) => Reply

/**
 * Who may call, and what happens then, in one transaction: `allow('front hall', (body, { sql, staff }) => …)`.
 * Work that takes its time, such as hashing, goes ahead of the transaction: `allow('staff', async (body) => …, answer)`.
 */
export function allow<Checked, Reply>(
  right: Right,
  answer: Answer<Checked, StaffedShop, Reply>,
): Handler<Checked, Reply>
export function allow<Checked, Prepared, Reply>(
  right: Right,
  before: Before<Checked, StaffedShop, Prepared>,
  answer: AnswerAfter<Checked, StaffedShop, Prepared, Reply>,
): Handler<Checked, Reply>
export function allow(right: Right, ...steps: unknown[]) {
  return handler(right, steps)
}

/**
 * For pages that set up any of somebody's stores: the work is done in the store that a field of the body names, and what
 * counts are their rights there.
 */
export const allowIn = <Checked extends Record<Field, number>, Reply, Field extends string = 'store_id'>(
  right: Right,
  answer: Answer<Checked, StaffedShop, Reply>,
  field = 'store_id' as Field,
) => allow('staff', (body: Checked, shop) => answer(body, inStore(shop, body[field], right) ?? refuseRight()))

/** The same for the few calls that come before a session. */
export function allowAnyone<Checked, Reply>(answer: Answer<Checked, CalledShop, Reply>): Handler<Checked, Reply>
export function allowAnyone<Checked, Prepared, Reply>(
  before: Before<Checked, CalledShop, Prepared>,
  answer: AnswerAfter<Checked, CalledShop, Prepared, Reply>,
): Handler<Checked, Reply>
export function allowAnyone(...steps: unknown[]) {
  return handler('anyone', steps)
}

const handler = (right: Right | 'anyone', steps: unknown[]) =>
  ({ right, before: steps.at(-2), answer: steps.at(-1) }) as Handler<never, unknown>
