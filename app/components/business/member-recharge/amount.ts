import type { Activity } from '../../../../contract/activities.ts'

type Terms = Pick<Activity, 'type' | 'pay_sum' | 'offset_sum' | 'double_recharge' | 'balance_pay_sum'>

const fen = (yuan: number) => Math.round(yuan * 100)

/** What a member pays for an activity, in yuan; with `checkout`, the rest of the meal's bill goes along. */
export function amountOf(activity: Terms, bill = 0, checkout = false) {
  const { type, pay_sum, offset_sum, double_recharge, balance_pay_sum } = activity
  if (type === 0 || !(double_recharge || checkout)) return String(pay_sum)
  const recharge = double_recharge ? Math.round((fen(pay_sum) * fen(bill)) / 100) : fen(pay_sum)
  const offset = double_recharge ? Math.round((fen(offset_sum) * fen(bill)) / 10_000) : fen(offset_sum)
  const rest = checkout ? Math.max(fen(bill) - offset - fen(balance_pay_sum), 0) : 0
  return ((recharge + rest) / 100).toFixed(2)
}
