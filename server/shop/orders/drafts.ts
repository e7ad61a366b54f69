import { refuse } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { placeLines, type Wanted } from './lines.ts'
import type { OrderRow } from './orders.ts'
import { returnPortions } from './portions.ts'

export interface Draft {
  id: number
  dish_id: number
  quantity: number
}

/**
 * In a store that is paid first, lines wait as drafts for their payment. Sent again, a cart takes the place of
 * what it was before.
 */
export function draftLines(shop: StaffedShop, order: OrderRow, wanted: Wanted[], cart = '') {
  const { sql } = shop
  if (!order.payment_scheme) refuse('本店用餐后付款，请直接下单')
  for (const draft of draftsOf(shop, order.id)) if (cart && draft.cart === cart) withdrawDraft(shop, draft)
  if (cart && sql.get`select 1 from order_lines where order_id = ${order.id} and cart = ${cart}`)
    refuse('这些菜品已经付款，请返回桌台查看')

  const lines = placeLines(shop, order, wanted, { draft: true, cart })
  // The table is in use again until they are paid.
  sql.run`update orders set settle_time = null where id = ${order.id}`
  return lines
}

const draftsOf = ({ sql }: Shop, order_id: number) =>
  sql.all<Draft & { cart: string }>`
    select id, dish_id, quantity, cart from order_lines where order_id = ${order_id} and draft = 1`

/** A draft was never ordered: nothing of it remains. */
export function withdrawDraft(shop: Shop, { id }: Pick<Draft, 'id'>) {
  returnPortions(shop, id)
  shop.sql.run`delete from order_lines where id = ${id}`
}

export const dropDrafts = (shop: Shop, order_id: number) =>
  draftsOf(shop, order_id).forEach((draft) => withdrawDraft(shop, draft))
