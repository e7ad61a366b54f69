import { shelf, type Shelf } from '#contract/codes.ts'
import { isOver } from '#contract/rules/prices.ts'
import type { Shop } from '../shop.ts'

type Gift = Parameters<typeof isOver>[0] & { status: Shelf; held: number }

/** Whether a coupon gives this dish, or one of this category, that is still on offer or in somebody's hands. */
export function isPromised({ sql, now }: Shop, { dish = 0, category = 0 }) {
  const coupons = sql.all<Gift>`
    select status, use_interval, validity_type, validity, use_end_time, exists (
      select 1 from held_coupons
      where coupon_id = coupons.id and (end_time = 0 or end_time >= ${now()})
        and (unlimited or not exists (select 1 from discounts where held_coupon_id = held_coupons.id and final))) as held
    from coupons where dishes_id = ${dish} or class_id = ${category}`
  return coupons.some((coupon) => coupon.held || (coupon.status === shelf.on && !isOver(coupon, now())))
}
