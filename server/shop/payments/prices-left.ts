import { paymentScheme } from '#contract/codes.ts'
import { priceLeft } from '../members/balance.ts'
import type { Shop } from '../shop.ts'
import { discountType } from './discount-rows.ts'

/** A discount that was bought counts for the meal that the member sits at, one that was taken back no more. */
export function updatePrices(shop: Shop, member_id: number) {
  shop.sql.run`
    update discounts set rate = ${priceLeft(shop, member_id)}
    where type = ${discountType.memberPrices} and order_id in (
      select id from orders
      where member_id = ${member_id} and close_time is null and (settle_time is null or payment_scheme = ${paymentScheme.first}))`
}
