/** What decides whether a coupon counts, and how much. */
export interface CouponTerms {
  /** 0 takes an amount off, 1 gives a dish */
  coupon_type: number
  face_amount: number
  use_condition: number
  /** 0 不可叠加, 1 可叠加, 2 强制可叠加 */
  stackable: number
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
  one.stackable === 2 || other.stackable === 2 || (one.stackable === 1 && other.stackable === 1)

/** Why a coupon cannot be used on an order with these dishes; nothing when it can. */
export function whyNot(coupon: CouponTerms, order: { gross: number; free: Portions[] }, now: number) {
  if (coupon.start_time > now) return '未到使用时间'
  if (coupon.end_time && coupon.end_time < now) return '已过期'
  if (order.gross < coupon.use_condition) return '未达到最低消费金额'
  if (coupon.coupon_type === 1 && !order.free.some((portions) => givesDish(coupon, portions)))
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
