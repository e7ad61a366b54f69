import { authorizationType, lineStatus } from '#contract/codes.ts'
import { complain } from '../../shop/dining/complaints.ts'
import { placeLines } from '../../shop/orders/lines.ts'
import { findOrder } from '../../shop/orders/orders.ts'
import { openTable } from '../../shop/dining/seating.ts'
import { due } from '../../shop/payments/due.ts'
import { chooseCoupons } from '../../shop/payments/order-coupons.ts'
import { reject } from '../../shop/authorizations/deciding.ts'
import { setMember } from '../../shop/payments/order-member.ts'
import { requestAuthorization } from '../../shop/authorizations/asking.ts'
import type { Shop } from '../../shop/shop.ts'
import { coupons } from './coupons.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

/** What the managers find in their inbox: a request of each kind, and one that was turned down. */
export function seedRequests(shop: Shop, { restaurant }: Demo) {
  const { sql } = shop
  const waiter = personOf(shop, 'fuwuyuan', restaurant)
  const cashier = personOf(shop, 'shouyin', restaurant)

  const paid = sql.get<{ order_id: number; line: number }>`
    select orders.id as order_id, min(order_lines.id) as line
    from tables join orders on orders.id = tables.order_id join order_lines on order_lines.order_id = orders.id
    where tables.store_id = ${restaurant} and settle_time is not null and close_time is null
    group by orders.id order by orders.id limit 1`!
  const sum = due(shop, paid.order_id).received
  const refused = { type: authorizationType.reverseCheckout, order_id: paid.order_id, sum }
  reject(
    personOf(shop, 'jingli', restaurant),
    requestAuthorization(cashier, { ...refused, remark: '补开发票' }),
    '补开发票不用反结账',
  )
  requestAuthorization(cashier, { ...refused, remark: '客人还要加菜' })
  complain(waiter, paid.line, lineStatus.returned, '上错菜')

  const recharge = sql.get<{ order_id: number; amount: number }>`
    select order_id, amount from recharges join orders on orders.id = order_id
    where store_id = ${restaurant} and settle_time is not null order by order_id desc limit 1`!
  requestAuthorization(cashier, {
    type: authorizationType.rechargeRefund,
    order_id: recharge.order_id,
    sum: recharge.amount,
    remark: '客人充错了金额',
  })

  // Guests with a coupon that is worth a manager's look.
  const table = sql.get<{ id: number }>`select id from tables where store_id = ${restaurant} and name = 'V02'`!
  const order = findOrder(waiter, openTable(waiter, { id: table.id, number: 10 }).order_sn)
  const dishes = sql.all<{ id: number }>`
    select id from dishes where store_id = ${restaurant} and is_product = 0 and unit <> '桌' and by_weight = 0
    order by selling_price desc limit 8`
  placeLines(
    waiter,
    order,
    dishes.map(({ id }) => ({ id, num: 2 })),
  )
  setMember(waiter, order, 1)
  const held = sql.get<{ id: number }>`
    select held_coupons.id from held_coupons join coupons on coupons.id = coupon_id
    where member_id = 1 and coupon_name = ${coupons.banquet.name}`!
  chooseCoupons(waiter, { ...order, member_id: 1 }, [held.id])
}
