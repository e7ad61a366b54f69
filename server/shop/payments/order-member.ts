import { orderType } from '#contract/codes.ts'
import type { OrderMember } from '#contract/payments.ts'
import { balanceOf } from '../members/balance.ts'
import { toYuan } from '../money.ts'
import type { Shop } from '../shop.ts'
import { discountType } from './discount-rows.ts'

/**
 * Whether an order's member has shown the code that was sent to them, and may pay with balance and coupons. A recharge that
 * helps to pay a meal makes it a member's too, but anybody can pay one in for them.
 */
export const isVerified = ({ sql }: Shop, order_id: number) =>
  sql.get`select 1 from discounts where order_id = ${order_id} and type = ${discountType.memberPrices}` !== undefined

/** The member whose order this is; of a meal that is still open, once they were verified for it. */
export function orderMember(shop: Shop, order_id: number): OrderMember | null {
  const member = shop.sql.get<OrderMember>`
    select members.id, nickname, sex, phone, 0 as balance from orders join members on members.id = member_id
    where orders.id = ${order_id}
      and (settle_time is not null or type = ${orderType.recharge} or ${Number(isVerified(shop, order_id))})`
  return member ? { ...member, balance: toYuan(balanceOf(shop, member.id).total) } : null
}
