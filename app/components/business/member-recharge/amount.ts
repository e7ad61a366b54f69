import type { Activity } from '#contract/activities.ts'
import { toFen } from '#app/utils/money.ts'

type Terms = Pick<Activity, 'type' | 'pay_sum' | 'offset_sum' | 'double_recharge' | 'balance_pay_sum'>

/** What a member pays for an activity, in yuan; with `checkout`, the rest of the meal's bill goes along. */
export function amountOf(activity: Terms, bill = 0, checkout = false) {
  const { type, pay_sum, offset_sum, double_recharge, balance_pay_sum } = activity
  if (type === 0 || !(double_recharge || checkout)) return String(pay_sum)
  const recharge = double_recharge ? Math.round((toFen(pay_sum) * toFen(bill)) / 100) : toFen(pay_sum)
  const offset = double_recharge ? Math.round((toFen(offset_sum) * toFen(bill)) / 10_000) : toFen(offset_sum)
  const rest = checkout ? Math.max(toFen(bill) - offset - toFen(balance_pay_sum), 0) : 0
  return ((recharge + rest) / 100).toFixed(2)
}
