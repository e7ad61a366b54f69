/**
 * What this folder holds, the phone needs an answer from before the shop is asked, and the shop holds to it. Both import it
 * from here; free of zod, and with money in whole fen.
 */
import { validityType, type ValidityType } from '../codes.ts'

/** Members never pay more than others, and the same where a dish has no price for them. */
export const memberPrice = (price: number, vip_price: number) => Math.min(vip_price || price, price)

/** When a coupon can be used: some days after it was granted, for so many days or until a certain one. */
interface CouponDays {
  use_interval: number
  validity_type: ValidityType
  validity: number
  use_end_time: number
}

/** Whether a coupon that is granted now ends before it can be used. Such a one is neither granted nor offered. */
export const isOver = ({ use_interval, validity_type, validity, use_end_time }: CouponDays, now: number) =>
  validity_type === validityType.days
    ? validity > 0 && use_interval > validity
    : use_end_time > 0 && now + use_interval * 86_400 > use_end_time

/** A recharge that pays part of a meal: fixed sums, or hundredths of the bill and of a percent of it. */
interface MealOffer {
  double_recharge: number
  pay_sum: number
  offset_sum: number
  /** What the member's balance pays of the rest */
  balance_pay_sum?: number
  /** Dishes that have no part in it */
  exclude_dishes: readonly number[]
}

/** What is left to pay of a meal, and the dishes that are not paid yet, with what discounts have left of their prices. */
export interface MealBill {
  due: number
  dishes: readonly BilledDish[]
}
interface BilledDish {
  id: number
  amount: number
  /** 0 no percentage is taken of it */
  discountable: number
}

/**
 * What is paid in, what comes off the bill for it, and what is left of the bill to pay along with it. Both count the same
 * dishes: those that are not paid yet and have a part in the offer. Without an `offset` the offer brings this meal nothing.
 */
export function mealRecharge(offer: MealOffer, { due, dishes }: MealBill) {
  const { double_recharge, pay_sum, offset_sum, balance_pay_sum = 0, exclude_dishes } = offer
  const taking = dishes.filter(
    ({ id, discountable }) => !exclude_dishes.includes(id) && (discountable || !double_recharge),
  )
  const bill = Math.min(
    taking.reduce((sum, { amount }) => sum + amount, 0),
    due,
  )
  const recharge = double_recharge ? Math.round((pay_sum * bill) / 100) : pay_sum
  const offset = Math.min(double_recharge ? Math.round((offset_sum * bill) / 10_000) : offset_sum, bill)
  return { recharge, offset, rest: Math.max(due - offset - balance_pay_sum, 0) }
}
