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
}

/** One kind of dish in an order that a dish coupon may give. */
export interface Portions {
  dish_id: number
  class_id: number
  /** How many there are; what is weighed counts as one */
  count: number
  /** What one of them costs in this order */
  price: number
}

const givesDish = (coupon: CouponTerms, { dish_id, class_id }: Portions) =>
  coupon.dishes_id ? coupon.dishes_id === dish_id : !coupon.class_id || coupon.class_id === class_id

/** Whether two coupons may be used together. */
export const combine = (one: CouponTerms, other: CouponTerms) =>
  [one.stackable, other.stackable].includes(stackable.always) ||
  (one.stackable === stackable.together && other.stackable === stackable.together)

/** Why a coupon cannot be used on an order with these dishes; nothing when it can. */
export function whyNot(coupon: CouponTerms, order: { spent: number; free: Portions[] }, now: number) {
  if (coupon.start_time > now) return '未到使用时间'
  if (coupon.end_time && coupon.end_time < now) return '已过期'
  if (order.spent < coupon.use_condition) return '未达到最低消费金额'
  if (coupon.coupon_type === couponType.dish && !order.free.some((portions) => givesDish(coupon, portions)))
    return '订单中没有对应菜品'
}

/** Takes the dish that a coupon gives out of what is left to give, and says what it costs: the dearest that fits. */
export function takePortion(coupon: CouponTerms, left: Portions[]) {
  const [best] = left
    .filter((portions) => portions.count > 0 && givesDish(coupon, portions))
    .sort((one, other) => other.price - one.price)
  if (!best) return 0
  best.count--
  return best.price
}
