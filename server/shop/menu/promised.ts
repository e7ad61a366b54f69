import { shelf, type Shelf } from '#contract/codes.ts'
import { isOver } from '#contract/rules/prices.ts'
import type { Shop } from '../shop.ts'

type Terms = Parameters<typeof isOver>[0]
type Gift = Terms & { name: string; status: Shelf; held: number }

/** The coupons that give this dish, or one of this category, and are still on offer or in somebody's hands. */
export const couponsFor = ({ sql, now }: Shop, { dish = 0, category = 0 }) =>
  sql.all<Gift>`
    select coupon_name as name, status, use_interval, validity_type, validity, use_end_time, exists (
      select 1 from held_coupons
      where coupon_id = coupons.id and (end_time = 0 or end_time >= ${now()})
        and (unlimited or not exists (select 1 from discounts where held_coupon_id = held_coupons.id and final))) as held
    from coupons where dishes_id = ${dish} or class_id = ${category} order by id`.filter(
    (coupon) => coupon.held || (coupon.status === shelf.on && !isOver(coupon, now())),
  )

/** Which of these dishes, as they are on the shelf, come with a recharge today or later. */
export const giftsOf = ({ sql, now }: Shop, ids: number[]) =>
  sql.all<Terms & { activity: string; dish: string }>`
      select activities.name as activity, dishes.name as dish, use_interval, validity_type, validity, use_end_time
      from dishes
      join coupons on dishes_id = dishes.id and coupons.status = ${shelf.on}
      join activity_coupons on coupon_id = coupons.id
      join activities on activities.id = activity_id and activities.status = ${shelf.on}
      where dishes.id in (select value from json_each(${JSON.stringify(ids)})) and is_show = ${shelf.on}
        and (end_time = 0 or end_time >= ${now()})
      order by activities.id, dishes.id`.filter((coupon) => !isOver(coupon, now()))
