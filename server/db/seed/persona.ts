import { due, paymentType } from '../../shop/due.ts'
import { orderById } from '../../shop/orders.ts'
import { addPayment, settle } from '../../shop/settlement.ts'
import type { Shop, StaffedShop } from '../../shop/shop.ts'

/** The shop as one of its people works in it, at another time if need be: the seed lives through the past. */
export function personOf(shop: Shop, username: string, store_id: number, now = shop.now): StaffedShop {
  const staff = shop.sql.get<StaffedShop['staff']>`
    select accounts.id, accounts.name, staff.store_id, department_id, stall_id,
      coalesce(type, 0) as department_type, coalesce(level, 0) as level
    from accounts
    join staff on staff.account_id = accounts.id and staff.store_id = ${store_id}
    left join departments on departments.id = department_id
    where username = ${username}`!
  return { ...shop, now, staff, session: '' }
}

/** The guests pay all with their phone, and the order is closed. */
export function pay(waiter: StaffedShop, order_id: number) {
  const order = orderById(waiter, order_id)
  const { due: amount } = due(waiter, order_id)
  if (amount) addPayment(waiter, order, { type: paymentType.scan, amount })
  settle(waiter, order)
}
