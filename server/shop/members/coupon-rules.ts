import { couponType, stackable, type CouponType, type Stackable } from '#contract/codes.ts'
/** What decides whether a coupon counts, and how much. */
export interface CouponTerms {
  coupon_type: CouponType
  face_amount: number
  use_condition: number
  stackable: Stackable
  dishes_id: number | null
  class_id: number | null
  start_time: number
  end_time: number
  /** The store whose dish it gives, where another one asks */
  only_in?: string
}

/** One kind of dish in an order that a dish coupon may give. */
export interface Portions {
  dish_id: number
  class_id: number
  /** 0 only a coupon for this very dish gives it */
  discountable: 0 | 1
  /** How many there are; what is weighed counts as one */
  portions: number
  /** What one of them costs in this order */
  portion: number
}

const givesDish = (coupon: CouponTerms, { dish_id, class_id, discountable }: Portions) =>
  coupon.dishes_id
    ? coupon.dishes_id === dish_id
    : discountable === 1 && (!coupon.class_id || coupon.class_id === class_id)

/** Whether two coupons may be used together. */
export const combine = (one: CouponTerms, other: CouponTerms) =>
  [one.stackable, other.stackable].includes(stackable.always) ||
  (one.stackable === stackable.together && other.stackable === stackable.together)

/**
 * Why a coupon cannot be used on an order with these dishes; nothing when it can. The whole bill counts
 * for its threshold.
 */
export function whyNot(coupon: CouponTerms, order: { gross: number; free: Portions[] }, now: number) {
  if (coupon.start_time > now) return '未到使用时间'
  if (coupon.end_time && coupon.end_time < now) return '已过期'
  if (coupon.only_in) return `仅限${coupon.only_in}使用`
  if (order.gross < coupon.use_condition) return '未达到最低消费金额'
  if (coupon.coupon_type === couponType.dish && !order.free.some((portions) => givesDish(coupon, portions)))
    return '订单中没有对应菜品'
}

/** Takes the dish that a coupon gives out of what is left to give: the dearest that fits. */
export function takePortion<Dish extends Portions>(coupon: CouponTerms, left: Dish[]) {
  const [best] = left
    .filter((dish) => dish.portions > 0 && givesDish(coupon, dish))
    .sort((one, other) => other.portion - one.portion)
  if (best) best.portions--
  return best
}
