import { authorizationStatus, lineStatus, type LineStatus } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import { giveBack, type Portions } from '../menu/stock.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { placeLines, type Placing, type Wanted } from './lines.ts'
import type { OrderRow } from './orders.ts'
import { portionsOf } from './portions.ts'

/**
 * In a store that is paid first, lines wait as drafts for their payment. Sent again, a cart takes the place of what it was
 * before; what stays the same stays as it is, since a code may be shown for it.
 */
export function draftLines(
  shop: StaffedShop,
  order: OrderRow,
  wanted: Wanted[],
  { cart = '', room_id = 0 }: Pick<Placing, 'cart' | 'room_id'> = {},
) {
  if (!order.payment_scheme) refuse('本店用餐后付款，请直接下单')
  // Who thinks better of all that is in a cart leaves nothing of it on the order.
  if (!wanted.length && !cart) refuse('请先选择菜品')
  const added = [...wanted]
  const held: Portions[] = []
  for (const draft of cart ? draftsOf(shop, order.id).filter((draft) => draft.cart === cart) : []) {
    const same = added.findIndex((dish) => isSame(draft, dish))
    if (same < 0) held.push(...remove(shop, draft))
    else added.splice(same, 1)
  }
  if (cart && shop.sql.get`select 1 from order_lines where order_id = ${order.id} and cart = ${cart} and not draft`)
    refuse('这些菜品已经付款，请返回桌台查看')
  const lines = added.length ? placeLines(shop, order, added, { draft: true, cart, room_id, held }) : []
  for (const portions of held) giveBack(shop, portions)
  return lines
}

interface Draft {
  id: number
  dish_id: number
  quantity: number
  cart: string
  name: string
  price: number
  vip_price: number
  remark: string
  status: LineStatus
  for_table_id: number | null
}

const draftsOf = ({ sql }: Shop, order_id: number) =>
  sql.all<Draft>`
    select id, dish_id, quantity, cart, name, price, vip_price, remark, status, for_table_id from order_lines
    where order_id = ${order_id} and draft = 1`

const isSame = (draft: Draft, { id, num, is_wait = false, remark = [], seen = draft }: Wanted) =>
  id === draft.dish_id &&
  num === draft.quantity &&
  is_wait === (draft.status === lineStatus.waiting) &&
  remark.join('') === draft.remark &&
  seen.name === draft.name &&
  seen.price === draft.price &&
  seen.vip_price === draft.vip_price

/** Tells what it had taken from the stock. Who was asked to give it away needs to answer no more. */
function remove(shop: Shop, { id }: Pick<Draft, 'id'>) {
  const { sql, now } = shop
  const portions = portionsOf(shop, id)
  sql.run`
    update authorizations set status = ${authorizationStatus.failed}, decided_time = ${now()}, line_id = null
    where line_id = ${id}`
  sql.run`delete from order_lines where id = ${id}`
  return portions
}

/** A draft was never ordered: nothing of it remains. */
export const withdrawDraft = (shop: Shop, draft: Pick<Draft, 'id'>) =>
  remove(shop, draft).forEach((portions) => giveBack(shop, portions))

/** All of an order, or of one of its tables */
export const dropDrafts = (shop: Shop, order_id: number, table_id?: number) =>
  draftsOf(shop, order_id)
    .filter(({ for_table_id }) => !table_id || for_table_id === table_id)
    .forEach((draft) => withdrawDraft(shop, draft))
