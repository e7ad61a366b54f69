import type { CheckedOf, ReplyOf } from '#contract/index.ts'
import type { Right } from './rights/index.ts'
import { inStore, refuseRight } from './shop/people/access.ts'
import type { CalledShop, StaffedShop } from './shop/shop.ts'

export interface Handler<Checked, Reply> {
  right: Right | 'anyone'
  held?: (named: Checked, shop: never) => object | undefined
  before?: (body: Checked, shop: never) => Promise<unknown>
  answer: (body: Checked, shop: never, prepared: never) => Reply
}

/** A handler for every call of an area of the contract; `{ ...allow('members', …), held: … }` where it saves a record. */
export type Handlers<Area> = {
  [Path in keyof Area]: Handler<CheckedOf<Area[Path]>, ReplyOf<Area[Path]>> & Keeping<Area[Path]>
}

/** Tells the record that the call names, as a form would send all of it; nothing where it adds one. */
type Keeping<C> = C extends { held?: infer Record }
  ? { held: (named: CheckedOf<C>, shop: StaffedShop) => Record | undefined }
  : unknown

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
  field?: Field,
) => allow('staff', there(right, answer, field))

/** Does something in the store that the body names, if they have this right there. */
export const there =
  <Checked extends Record<Field, number>, Reply, Field extends string = 'store_id'>(
    right: Right,
    work: Answer<Checked, StaffedShop, Reply>,
    field = 'store_id' as Field,
  ) =>
  (body: Checked, shop: StaffedShop) =>
    work(body, inStore(shop, body[field], right) ?? refuseRight())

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
