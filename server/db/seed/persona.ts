import { orderById } from '../../shop/orders/orders.ts'
import { due } from '../../shop/payments/due.ts'
import { paymentType } from '#contract/codes.ts'
import { addPayment } from '../../shop/payments/ledger.ts'
import { settle } from '../../shop/payments/settlement.ts'
import { findStaff } from '../../shop/people/staff.ts'
import type { Shop, StaffedShop } from '../../shop/shop.ts'

/** The shop as one of its people works in it, at another time if need be: the seed lives through the past. */
export function personOf(shop: Shop, username: string, store_id: number, now = shop.now): StaffedShop {
  const { id } = shop.sql.get<{ id: number }>`select id from accounts where username = ${username}`!
  return { ...shop, now, staff: findStaff(shop, id, store_id)!, session: '' }
}

/** What people pay with, as often as in other shops */
const wallets = ['wechat', 'alipay', 'wechat', 'wechat', 'alipay', 'saobei'] as const

/** The guests pay all with their phone, and the order is closed. */
export function pay(waiter: StaffedShop, order_id: number) {
  const order = orderById(waiter, order_id)
  const { due: amount } = due(waiter, order_id)
  if (amount) addPayment(waiter, order, { type: paymentType.scan, amount, wallet: wallets[order_id % wallets.length] })
  settle(waiter, order)
}
