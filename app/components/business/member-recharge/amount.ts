import { activityType } from '#contract/codes.ts'
import type { Activity } from '#contract/activities.ts'
import type { UnpaidDish } from '#contract/payments.ts'
import { mealRecharge } from '#contract/rules/prices.ts'
import { toFen } from '#app/utils/money.ts'

type Offer = Pick<
  Activity,
  'type' | 'pay_sum' | 'offset_sum' | 'double_recharge' | 'balance_pay_sum' | 'exclude_dishes'
>

/** What an activity asks for and takes off a meal's bill, in fen. */
function mealPart(activity: Offer, bill: number, dishes: readonly UnpaidDish[]) {
  const { double_recharge, pay_sum, offset_sum, balance_pay_sum, exclude_dishes } = activity
  return mealRecharge(
    {
      double_recharge,
      pay_sum: toFen(pay_sum),
      offset_sum: toFen(offset_sum),
      balance_pay_sum: toFen(balance_pay_sum),
      exclude_dishes,
    },
    {
      due: toFen(bill),
      dishes: dishes.map(({ id, amount, discountable }) => ({ id, amount: toFen(amount), discountable })),
    },
  )
}

/** What a member pays for an activity, in yuan; with `checkout`, the rest of the meal's bill goes along. */
export function amountOf(activity: Offer, bill = 0, dishes: readonly UnpaidDish[] = [], checkout = false) {
  const { type, pay_sum, double_recharge } = activity
  if (type !== activityType.meal || !(double_recharge || checkout)) return String(pay_sum)
  const { recharge, rest } = mealPart(activity, bill, dishes)
  return ((recharge + (checkout ? rest : 0)) / 100).toFixed(2)
}

/** What it takes off the bill, in yuan. */
export const takenOff = (activity: Offer, bill = 0, dishes: readonly UnpaidDish[] = []) =>
  (mealPart(activity, bill, dishes).offset / 100).toFixed(2)
