import { orderType } from '#contract/codes.ts'
import type { OrderMember } from '#contract/payments.ts'
import { plainPhone } from '#contract/rules/phone.ts'
import { balanceOf, priceLeft } from '../members/balance.ts'
import { findByPhone, notMember } from '../members/members.ts'
import { toYuan } from '../money.ts'
import type { OrderRow } from '../orders/orders.ts'
import { refuse } from '../refusal.ts'
import type { ActingShop, Shop, StaffedShop } from '../shop.ts'
import { checkCode } from '../sms.ts'
import { discountType, releaseCoupons } from './discount-rows.ts'

/**
 * Whether an order's member has shown the code that was sent to them, and may pay with balance and coupons. A recharge that
 * helps to pay a meal makes it a member's too, but anybody can pay one in for them.
 */
export const isCardOpen = ({ sql }: Shop, order_id: number) =>
  sql.get`select 1 from orders where id = ${order_id} and card_open` !== undefined

/** Others may sit there from now on: balance and coupons take a new code. Prices and what was paid with stay. */
export function closeCard(shop: Shop, order_id: number) {
  shop.sql.run`update orders set card_open = 0 where id = ${order_id}`
  releaseCoupons(shop, order_id)
}

/** The member whose order this is; of a meal that is still open, once they were verified for it. */
export function orderMember(shop: Shop, order_id: number): OrderMember | null {
  const member = shop.sql.get<OrderMember>`
    select members.id, nickname, sex, phone, 0 as balance from orders join members on members.id = member_id
    where orders.id = ${order_id}
      and (settle_time is not null or type = ${orderType.recharge} or card_open)`
  return member ? { ...member, balance: toYuan(balanceOf(shop, member.id).total) } : null
}

/** Makes this the order of the member who holds that phone. */
export function attachMember(shop: StaffedShop, order: OrderRow, phone: string, code: string) {
  const member = findByPhone(shop, phone) ?? refuse(notMember)
  if (order.type === orderType.recharge || order.settle_time || order.close_time) refuse('该订单不能更换会员')
  checkCode(shop, plainPhone(phone), code)
  if (order.member_id !== member.id || !isCardOpen(shop, order.id)) setMember(shop, order, member.id)
}

/**
 * Coupons go with the member. Member prices count once, however many guests show their card; what the member's last offer
 * left of prices holds for this meal.
 */
export function setMember(shop: ActingShop, order: OrderRow, member_id: number) {
  const { sql, staff, now } = shop
  if (
    order.member_id !== member_id &&
    sql.get`select 1 from balance_entries where order_id = ${order.id} and member_id = ${order.member_id}`
  )
    refuse('会员已用余额付款，不能更换会员')
  sql.run`delete from discounts where order_id = ${order.id} and type = ${discountType.coupon} and final = 0`
  sql.run`update orders set member_id = ${member_id}, card_open = 1 where id = ${order.id}`
  sql.run`
    insert into discounts (order_id, type, rate, employee_id, create_time)
    values (${order.id}, ${discountType.memberPrices}, ${priceLeft(shop, member_id)}, ${staff.id}, ${now()})
    on conflict do update set rate = excluded.rate, create_time = excluded.create_time`
}
