import { refuse } from '../call.ts'
import { placeLines, type Wanted } from './lines.ts'
import type { OrderRow } from './orders.ts'
import { patience } from './reservations.ts'
import type { Shop, StaffedShop } from './shop.ts'
import { giveBack } from './stock.ts'

interface Draft {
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
  for (const draft of draftsOf(shop, order.id)) if (cart && draft.cart === cart) withdraw(shop, draft)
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
export function withdraw(shop: Shop, { id, dish_id, quantity }: Draft) {
  giveBack(shop, dish_id, quantity)
  shop.sql.run`delete from order_lines where id = ${id}`
}

/** Guests who reserved and never came leave the dishes that they had ordered ahead to others. */
export function releaseMissed(shop: Shop) {
  const { sql } = shop
  const latest = shop.now() - patience
  const missed = sql.all<Draft & { draft: number }>`
    select order_lines.id, dish_id, quantity, draft
    from reservations
    cross join orders on orders.id = reservations.order_id
      and start_time is null and settle_time is null and close_time is null
    join order_lines on order_lines.order_id = orders.id and status in (1, 6)
    where appoint_time between ${latest - 24 * 3600} and ${latest}`
  for (const line of missed) {
    if (line.draft) {
      withdraw(shop, line)
    } else {
      giveBack(shop, line.dish_id, line.quantity)
      sql.run`update order_lines set status = 5 where id = ${line.id}`
    }
  }
}

export const dropDrafts = (shop: Shop, order_id: number) =>
  draftsOf(shop, order_id).forEach((draft) => withdraw(shop, draft))
