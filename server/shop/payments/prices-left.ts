import { paymentScheme } from '#contract/codes.ts'
import type { Shop } from '../shop.ts'
import { discountType } from './discount-rows.ts'

/**
 * What the best offer that wasn't taken back left of the prices that the member's balance pays, in hundredths of a percent;
 * 0 no less than the menu.
 */
export const priceLeft = ({ sql }: Shop, member_id: number) =>
  sql.get<{ rate: number | null }>`
    select min(discount) as rate from orders cross join recharges on order_id = orders.id
    where member_id = ${member_id} and settle_time is not null and discount > 0 and discount < 10000 and not refunded`!
    .rate ?? 0

/** A discount that was bought counts for the meal that the member sits at, one that was taken back no more. */
export function updatePrices(shop: Shop, member_id: number) {
  shop.sql.run`
    update discounts set rate = ${priceLeft(shop, member_id)}
    where type = ${discountType.memberPrices} and order_id in (
      select id from orders
      where member_id = ${member_id} and close_time is null and (settle_time is null or payment_scheme = ${paymentScheme.first}))`
}
