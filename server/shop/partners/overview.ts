/*
 * Answers what one employee has earned and reached in a month, with a colleague's figures shown
 * only as far as the viewer's rights go. partnerOverview leaves out what may not be seen, while
 * targetView refuses outright.
 */
import type { EmployeeOverview, Target } from '#contract/partners.ts'
import { toYuan } from '../money.ts'
import { payIn } from '../pay/pay.ts'
import { monthOf } from '../pay/summary.ts'
import { ensureMay, may } from '../people/access.ts'
import { pointsOf } from '../points/ledger.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { targetOf } from './targets.ts'

/** Everybody sees their own figures; those of others are for who may see them elsewhere, too. */
export function partnerOverview(shop: StaffedShop, employee_id: number, month: string): EmployeeOverview {
  const isMe = employee_id === shop.staff.id
  const { base, dividends, rewards } = payIn(shop, employee_id, monthOf(shop, month))
  // Spreading false adds nothing, so a withheld figure has no key at all, while a month without a
  // target still gives 0.
  return {
    ...((isMe || may(shop, 'edit points')) && { point: pointsOf(shop, employee_id).total }),
    ...((isMe || may(shop, 'manager')) && { target: targetOf(shop, employee_id, month)?.finished.sum_ratio ?? 0 }),
    ...((isMe || may(shop, 'wages')) && { salary: [toYuan(base), toYuan(dividends), toYuan(rewards)] }),
  }
}

export function targetView(shop: StaffedShop, employee_id: number, month: string): Target {
  if (employee_id !== shop.staff.id) ensureMay(shop, 'manager', '只能查看自己的目标')
  return targetOf(shop, employee_id, month) ?? refuse('该月还没有目标')
}
