import { lineStatus } from '#contract/codes.ts'
import { setLineStatus } from '../../shop/dining/serving.ts'
import { openTable } from '../../shop/dining/seating.ts'
import { clearTable } from '../../shop/dining/tables.ts'
import { grantCoupon } from '../../shop/marketing/granting.ts'
import { placeLines } from '../../shop/orders/lines.ts'
import { findOrder, orderById } from '../../shop/orders/orders.ts'
import { chooseCoupons, orderCoupons } from '../../shop/payments/order-coupons.ts'
import { setMember } from '../../shop/payments/order-member.ts'
import type { Shop } from '../../shop/shop.ts'
import { coupons } from './coupons.ts'
import type { Demo } from './index.ts'
import { pay, personOf } from './persona.ts'

/** The guests who have paid and still sit at their table: what that earns goes by what was sold before. */
export function seedPaidTable(shop: Shop, { restaurant }: Demo) {
  const waiter = personOf(shop, 'fuwuyuan', restaurant, () => shop.now() - 20 * 60)
  const { order_id } = shop.sql.get<{ order_id: number }>`
    select order_id from tables where store_id = ${restaurant} and name = 'A03'`!
  pay(waiter, order_id)
}

/** Members who came with a coupon today, by their ids. */
const withCoupon = [
  [5, coupons.evening],
  [25, coupons.coldDish],
  [29, coupons.nextVisit],
  [33, coupons.newcomer],
  [9, coupons.friends],
] as const
const meal = { 松鼠桂鱼: 1, 砂锅红烧肉: 1, 蒜香拍黄瓜: 1, 五常米饭: 3 }

export function seedCouponGuests(shop: Shop, { restaurant }: Demo) {
  const { sql } = shop
  const ago = (minutes: number) => () => shop.now() - minutes * 60
  const waiter = personOf(shop, 'huangli', restaurant, ago(60))
  const friends = sql.get<{ id: number }>`select id from coupons where coupon_name = ${coupons.friends.name}`!
  grantCoupon(personOf(shop, 'dianzhang', restaurant, ago(24 * 60)), friends.id, 9)
  const dishes = Object.entries(meal).map(([name, num]) => ({
    id: sql.get<{ id: number }>`select id from dishes where store_id = ${restaurant} and name = ${name}`!.id,
    num,
  }))
  for (const [member, { name }] of withCoupon) {
    // Where nobody has eaten for a while
    const table = sql.get<{ id: number }>`
      select id from tables where store_id = ${restaurant} and order_id is null and locked = 0 and compartment = 0
      order by (select max(id) from orders where table_id = tables.id) limit 1`!
    const order = findOrder(waiter, openTable(waiter, { id: table.id, number: 3 }).order_sn)
    for (const line of placeLines(waiter, order, dishes)) setLineStatus(waiter, line, lineStatus.served)
    setMember(waiter, order, member)
    const { usable } = orderCoupons(waiter, orderById(waiter, order.id))
    chooseCoupons(waiter, orderById(waiter, order.id), [usable.find(({ coupon_name }) => coupon_name === name)!.id])
    pay({ ...waiter, now: ago(10) }, order.id)
    clearTable({ ...waiter, now: ago(5) }, table.id)
  }
}
