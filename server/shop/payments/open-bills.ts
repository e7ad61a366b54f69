import { orderById } from '../orders/orders.ts'
import type { Shop } from '../shop.ts'
import { due, dueOfPaid } from './due.ts'
import { keepPaid } from './bill-changed.ts'

/**
 * Bills that were open when payments began to keep what they paid for. Until then dishes were marked as
 * paid that nobody had paid yet, and others waited for the kitchen that somebody had: the earliest ones
 * are paid, as far as the money goes.
 */
export function updateOpenBills(shop: Shop) {
  const { sql, now } = shop
  for (const { order_id } of sql.all<{ order_id: number }>`select order_id from open_bills`) {
    const order = orderById(shop, order_id)
    const marked = sql.all<{ id: number }>`
      select id from order_lines where order_id = ${order_id} and vip is not null and hundredths > 0 order by id`
    while (marked.length && dueOfPaid(shop, order_id).due)
      sql.run`update order_lines set vip = null where id = ${marked.pop()!.id}`
    if (marked.length) {
      const round = order.payment_scheme
      keepPaid(shop, order, dueOfPaid(shop, order_id))
      sql.run`
        update order_lines set round = ${round}, create_time = iif(draft, ${now()}, create_time), draft = 0
        where order_id = ${order_id} and vip is not null`
      sql.run`update discounts set round = ${round} where order_id = ${order_id} and final = 1`
    }
    // What coupons took off until today needs no consent that nobody asked for.
    if (!sql.get`select 1 from discounts where order_id = ${order_id} and consent = 1`)
      sql.run`update orders set coupons_agreed = ${due(shop, order_id).worth} where id = ${order_id}`
  }
  sql.run`delete from open_bills`
}
