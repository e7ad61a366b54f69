import { discountLimit, paymentType } from '#contract/codes.ts'
import type { CheckoutDiscount, OrderCoupons } from '#contract/payments.ts'

/** The customer's code is scanned, or the member's balance pays. */
export const paymentKind = { scan: `${paymentType.scan}`, balance: `${paymentType.balance}` } as const
export type PaymentKind = (typeof paymentKind)[keyof typeof paymentKind]

const couponOption = '4'
const never = '3'

/** Whether an option is for this way to pay. What was granted already is for every way. */
function fits({ authorized, limiting }: CheckoutDiscount, kind: PaymentKind) {
  if (authorized === '1' || limiting === discountLimit.none) return true
  return (limiting === discountLimit.balance) === (kind === paymentKind.balance)
}

const waits = ({ requires_auth, authorized }: CheckoutDiscount) => requires_auth && authorized === '0'

/** The discounts that an order gets under this way to pay, and the coupons that it holds. */
export function chooseDiscounts(options: CheckoutDiscount[], { usable, used }: OrderCoupons, kind: PaymentKind) {
  const known = new Set([...usable, ...used].map(({ id }) => id))
  const ofOrder = options.filter(({ type, coupon_id }) => type !== couponOption || known.has(coupon_id))
  const open = ofOrder.filter(({ discounted }) => discounted !== never)
  return {
    inForce: open.filter((option) => !waits(option) && fits(option, kind)),
    /** Those that a manager has to agree to first. */
    waiting: open.filter(waits),
    /** Those that don't count; each says why. */
    idle: options.filter((option) => option.discounted === never && fits(option, kind)),
    coupons: ofOrder.filter(({ type }) => type === couponOption).map(({ coupon_id }) => coupon_id),
  }
}
