import { activityType } from '#contract/codes.ts'
import type { Activity } from '#contract/activities.ts'
import { mealRecharge, type BilledDish } from '#contract/rules/prices.ts'
import { toFen } from '#app/utils/money.ts'

type Offer = Pick<
  Activity,
  'type' | 'pay_sum' | 'offset_sum' | 'double_recharge' | 'balance_pay_sum' | 'exclude_dishes'
>

/** What a member pays for an activity, in yuan; with `checkout`, the rest of the meal's bill goes along. */
export function amountOf(activity: Offer, bill = 0, dishes: readonly BilledDish[] = [], checkout = false) {
  const { type, pay_sum, offset_sum, double_recharge, balance_pay_sum } = activity
  if (type === activityType.gift || !(double_recharge || checkout)) return String(pay_sum)
  const [paid, off, balance] = [pay_sum, offset_sum, balance_pay_sum].map(toFen)
  const offer = { ...activity, pay_sum: paid!, offset_sum: off!, balance_pay_sum: balance! }
  const { recharge, rest } = mealRecharge(offer, {
    due: toFen(bill),
    dishes: dishes.map((dish) => ({ ...dish, amount: toFen(dish.amount) })),
  })
  return ((recharge + (checkout ? rest : 0)) / 100).toFixed(2)
}
