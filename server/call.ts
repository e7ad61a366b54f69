import type { CheckedOf, ReplyOf } from '#contract/index.ts'
import type { Right } from './rights/index.ts'
import { inStore, refuseRight } from './shop/people/access.ts'
import type { CalledShop, StaffedShop } from './shop/shop.ts'

/**
 * What a call brings. `answerCall` in api.ts asks for it in this order:
 *
 * 1. `right` refuses who may not make the call at all.
 * 2. `place`, where the body names a store: the same person at work there, if they have the right there too.
 * 3. `held`: the record that `id` names, as a form would send it. What the phone left out is taken from it, and the whole is
 *    checked. A record that isn't this store's is refused here, so whatever saves one may trust its `id`.
 * 4. `before` does what takes its time, such as hashing, while others go on. The shop may then have changed: 2 and 3 again.
 * 5. `answer` does the work, in one transaction with 2 and 3.
 *
 * A request that is sent again gets its first answer in place of all but 1.
 */
export interface Handler<Checked, Reply> {
  right: Right | 'anyone'
  /** The store in which the work is done, if the body names one */
  place?: (body: Checked, shop: StaffedShop) => StaffedShop
  held?: (named: Partial<Checked>, shop: never) => object | undefined
  before?: (body: Checked, shop: never) => Promise<unknown>
  answer: (body: Checked, shop: never, prepared: never) => Reply
}

/** A handler for every call of an area of the contract; those that save a record are made by `saves`. */
export type Handlers<Area> = {
  [Path in keyof Area]: Handler<CheckedOf<Area[Path]>, ReplyOf<Area[Path]>> & Keeping<Area[Path]>
}
type Keeping<C> = C extends { held?: infer Body } ? Saves<CheckedOf<C>, Omit<Body, 'id' | 'store_id'>> : unknown

interface Saves<Checked, Body> {
  held: (named: Partial<Checked>, shop: StaffedShop) => Body | undefined
}

/**
 * For calls that save a record, or only what was changed of it: `saves(findTag, allow('edit groups', …))`. `find` tells
 * the record that `id` names, as a form would send all of it; a field that is only ever written is undefined.
 */
export const saves = <Checked extends { id?: number | null }, Reply, Body extends object>(
  find: (shop: StaffedShop, id: number) => Body,
  handler: Handler<Checked, Reply>,
): Handler<Checked, Reply> & Saves<Checked, Body> => ({
  ...handler,
  held: (named, shop) => (named.id ? find(handler.place?.(named as Checked, shop) ?? shop, named.id) : undefined),
})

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
export function allowIn<Checked extends Record<Field, number>, Reply, Field extends string = 'store_id'>(
  right: Right,
  answer: Answer<Checked, StaffedShop, Reply>,
  field = 'store_id' as Field,
): Handler<Checked, Reply> {
  const place = (body: Checked, shop: StaffedShop) => inStore(shop, body[field], right) ?? refuseRight()
  return { ...allow('staff', (body: Checked, shop) => answer(body, place(body, shop))), place }
}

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
