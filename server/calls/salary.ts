/*
 * Answers the calls about pay. Each entry names the right it asks for, then hands fields of the
 * body to the pay code, which does the sums; nothing is worked out or kept here. Months go on as
 * they were sent, except for the wages of the whole staff, where monthOf reads them first.
 */
import { periodKind } from '#contract/codes.ts'
import type { salary } from '#contract/salary.ts'
import { allow, type Handlers } from '../call.ts'
import { periodOf } from '../shop/figures/periods.ts'
import { monthlyPay, monthOf, payDetails, paySummary } from '../shop/pay/summary.ts'
import { staffDividends, staffWages } from '../shop/pay/wages.ts'
import { ensureMay } from '../shop/people/access.ts'

export const salaryCalls: Handlers<typeof salary> = {
  'my/salary/': allow('staff', (asked, shop) => paySummary(shop, asked)),
  'salary/': allow('staff', ({ month }, shop) => monthlyPay(shop, month)),
  'my/list/': allow('staff', (_body, shop) => monthlyPay(shop, '')),
  'salary/list/': allow('staff', ({ month, type }, shop) => payDetails(shop, month, type)),

  'admin/salary/index/': allow('wages', ({ month, type, department }, shop) =>
    staffWages(shop, monthOf(shop, month), type, department),
  ),
  'finance/salary/performance/': allow('staff', ({ start, end, employee_id }, shop) => {
    // Asking about oneself needs no more than 'staff'; any other employee_id also needs 'staff
    // files', and that is settled before a figure is read.
    if (employee_id !== shop.staff.id) ensureMay(shop, 'staff files')
    // A range takes its first day from the field day, so start goes in under that name.
    return staffDividends(shop, periodOf(shop, { type: periodKind.range, day: start, end }), employee_id)
  }),
}
