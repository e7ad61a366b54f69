import { activityType } from '#contract/codes.ts'
import type { Activity } from '#contract/activities.ts'
import { mealRecharge, type BilledDish } from '#contract/rules/prices.ts'
import { toFen } from '#app/utils/money.ts'

type Offer = Pick<
  Activity,
  'type' | 'pay_sum' | 'offset_sum' | 'double_recharge' | 'balance_pay_sum' | 'exclude_dishes'
>

/** What an activity asks for and takes off a meal's bill, in fen. */
function mealPart(activity: Offer, bill: number, dishes: readonly BilledDish[]) {
  const [pay_sum, offset_sum, balance_pay_sum] = [activity.pay_sum, activity.offset_sum, activity.balance_pay_sum].map(
    toFen,
  ) as [number, number, number]
  return mealRecharge(
    { ...activity, pay_sum, offset_sum, balance_pay_sum },
    { due: toFen(bill), dishes: dishes.map((dish) => ({ ...dish, amount: toFen(dish.amount) })) },
  )
}

/** What a member pays for an activity, in yuan; with `checkout`, the rest of the meal's bill goes along. */
export function amountOf(activity: Offer, bill = 0, dishes: readonly BilledDish[] = [], checkout = false) {
  const { type, pay_sum, double_recharge } = activity
  if (type === activityType.gift || !(double_recharge || checkout)) return String(pay_sum)
  const { recharge, rest } = mealPart(activity, bill, dishes)
  return ((recharge + (checkout ? rest : 0)) / 100).toFixed(2)
}

/** What it takes off the bill, in yuan. */
export const takenOff = (activity: Offer, bill = 0, dishes: readonly BilledDish[] = []) =>
  (mealPart(activity, bill, dishes).offset / 100).toFixed(2)
