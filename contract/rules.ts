/**
 * Rules about money that the phone needs an answer from before the shop is asked, and that the shop holds to. Both import
 * them from here; free of zod, and in whole fen.
 */

/** Members never pay more than others, and the same where a dish has no price for them. */
export const memberPrice = (price: number, vip_price: number) => Math.min(vip_price || price, price)

/** A recharge that pays part of a meal: fixed sums, or hundredths of the bill and of a percent of it. */
interface MealOffer {
  double_recharge: number
  pay_sum: number
  offset_sum: number
  /** What the member's balance pays of the rest */
  balance_pay_sum?: number
}

/** What is paid in, what comes off the bill for it, and what is left of the bill to pay along with it. */
export function mealRecharge({ double_recharge, pay_sum, offset_sum, balance_pay_sum = 0 }: MealOffer, bill: number) {
  const recharge = double_recharge ? Math.round((pay_sum * bill) / 100) : pay_sum
  const offset = Math.min(double_recharge ? Math.round((offset_sum * bill) / 10_000) : offset_sum, bill)
  return { recharge, offset, rest: Math.max(bill - offset - balance_pay_sum, 0) }
}
