import { couponType } from '#contract/codes.ts'
import type { CodeOf } from '#contract/codes/types.ts'
import type { CouponTerms } from '../members/coupon-rules.ts'
import type { Shop } from '../shop.ts'

export const discountType = { memberPrices: 1, coupon: 4, recharge: 5 } as const
export type DiscountType = CodeOf<typeof discountType>

/** Somebody chose it for this bill: it counts once it was paid with, and goes back if it takes nothing off. */
export const isChosen: Record<DiscountType, boolean> = {
  [discountType.memberPrices]: false,
  [discountType.coupon]: true,
  [discountType.recharge]: false,
}

/**
 * What takes something off an order, as it is kept. Where guests pay first, a member has chicken for 42 and tofu for 26
 * with a coupon for 50, and then a fish. The coupon's row:
 *   step                        final  round  combined  refused   sum
 *   it is chosen                    0      0         0        0     0  18 are asked for
 *   they are paid                   1      1         1        0  5000  it was the first payment's …
 *   the fish is paid for            1      1         1        0  5000  … and takes nothing off the second
 *   the chicken is returned         1      1         1        0  2600  as much as tofu costs: the 18 go back
 *   they move to another table      1      1         1        1  2600  others may sit there: it takes no more than that
 * Where they pay after the meal, all is one round, 0: there the coupon would go on taking off what they order next.
 */
export interface Row extends CouponTerms {
  id: number
  type: DiscountType
  held_coupon_id: number | null
  coupon_name: string | null
  final: number
  round: number
  /** 1 it was paid with beside member prices, and still goes with them if the store has changed that */
  combined: number
  /** As it was granted */
  sum: number
  /** 1 a manager refused that it takes more */
  refused: number
  /** Who chose it, and when */
  employee_id: number
  create_time: number
  /** Of member prices: what an earlier recharge left of the ordinary ones */
  rate: number
  /** Of a recharge: the most that it takes off, and its part of the meal in hundredths of a percent */
  meal_offset: number
  meal_share: number
  /** The dishes that had no part in it */
  exclude_dishes: string
}

/** The coupons on an order go back to their members; those that were paid with take no more. */
export function releaseCoupons({ sql }: Shop, order_id: number) {
  sql.run`delete from discounts where order_id = ${order_id} and type = ${discountType.coupon} and final = 0`
  sql.run`update discounts set refused = 1 where order_id = ${order_id} and type = ${discountType.coupon}`
}

/** In the order in which they take their parts; of each kind what was paid with goes first. */
export const rowsOf = ({ sql }: Shop, order_id: number) =>
  sql.all<Row>`
    select discounts.id, discounts.type, held_coupon_id, final, round, combined, sum, refused, discounts.employee_id, discounts.create_time, rate, meal_offset,
      meal_share, exclude_dishes, coupon_name, coupon_type, face_amount, use_condition, superposition as stackable,
      dishes_id, class_id, held_coupons.start_time, held_coupons.end_time
    from discounts
    left join recharges on recharges.order_id = discounts.recharge_id
    left join held_coupons on held_coupons.id = held_coupon_id
    left join coupons on coupons.id = coupon_id
    where discounts.order_id = ${order_id}
    order by
      case when discounts.type = ${discountType.memberPrices} then 0 when coupon_type = ${couponType.dish} then 1
        when discounts.type = ${discountType.recharge} then 2 else 3 end,
      final desc, dishes_id is null, discounts.id`
