import type { HeldCoupon } from '#contract/coupons.ts'
import type { CheckoutDiscount, OrderCoupons } from '#contract/payments.ts'

/** "2" the customer's code is scanned, "4" the member's balance pays. */
export type PaymentKind = '2' | '4'

const couponOption = '4'

const waits = ({ requires_auth, authorized }: CheckoutDiscount) => requires_auth && authorized === '0'

function applies(option: CheckoutDiscount, kind: PaymentKind) {
  const { authorized, discounted, limiting } = option
  if (waits(option) || discounted === '3') return false
  const fits = limiting === 1 ? kind !== '4' : limiting === 2 ? kind === '4' : true
  return fits || authorized === '1'
}

/** The discounts that an order gets under this way to pay, and the coupons that it holds. */
export function chooseDiscounts(options: CheckoutDiscount[], { usable, used }: OrderCoupons, kind: PaymentKind) {
  const known = new Set([...usable, ...used].map(({ id }) => id))
  const ofOrder = options.filter(({ type, coupon_id }) => type !== couponOption || known.has(coupon_id))
  return {
    inForce: ofOrder.filter((option) => applies(option, kind)),
    /** Those that a manager has to agree to first. */
    waiting: ofOrder.filter((option) => waits(option) && option.discounted !== '3'),
    coupons: ofOrder.filter(({ type }) => type === couponOption).map(({ coupon_id }) => coupon_id),
  }
}

/** Whether a coupon cannot join the ones that the order already holds. */
export function isBlocked(coupon: HeldCoupon, chosen: number[], { usable, dishes }: OrderCoupons) {
  if (chosen.includes(coupon.id)) return false
  const held = usable.filter(({ id }) => chosen.includes(id))
  const holds = (stackable: number) => held.some((other) => other.stackable === stackable)
  if (holds(0) ? coupon.stackable !== 2 : holds(1) && coupon.stackable === 0) return true
  if (coupon.coupon_type !== 1) return false

  // A dish coupon gives one portion: there have to be some left to give.
  const gifts = held.filter(({ coupon_type }) => coupon_type === 1)
  const { dishes_id, class_id } = coupon
  const ofDish = gifts.filter((other) => other.dishes_id === dishes_id).length
  const ofClass = gifts.filter((other) => !other.dishes_id && other.class_id === class_id).length
  return (
    (dishes_id > 0 && ofDish >= (dishes.dishes_num[dishes_id] ?? 0)) ||
    (class_id > 0 && ofClass >= (dishes.class_num[class_id] ?? 0))
  )
}
