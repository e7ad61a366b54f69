/*
 * Shows staff what they earned and lets them hand shares on. A list request is first reduced to a
 * selection of holder, period, list and kinds; that same selection then feeds both the totals and
 * the page of entries, so the two can't disagree. Handing on, splitting and charging are left to
 * the pay functions, which receive the ids as asked.
 */
import { dividendKind, periodKind, rewardKind, ruleMeasure, type DividendKind } from '#contract/codes.ts'
import type { dividends } from '#contract/dividends.ts'
import { allow, type Handlers } from '../call.ts'
import { between } from '../shop/days.ts'
import { periodOf } from '../shop/figures/periods.ts'
import { toYuan } from '../shop/money.ts'
import { paged } from '../shop/paging.ts'
import { abnormalDishesOf, charge } from '../shop/pay/abnormal.ts'
import { countEntries, entriesOf, type Selection } from '../shop/pay/entries.ts'
import { handOn, split } from '../shop/pay/handing-on.ts'
import { progressOf } from '../shop/pay/progress.ts'
import { ensureMay, may } from '../shop/people/access.ts'

/**
 * A request names one of these three periods by its place in the handler's array: 0 is today, 1
 * this month, 2 last month.
 */
const today = { type: periodKind.day }
const thisMonth = { type: periodKind.month }
const lastMonth = { type: periodKind.month, step: -1 }

const all = Object.values(dividendKind)
/**
 * Keyed by the allocated flag of a request: 0 reads what is still held, 1 what was given away.
 */
const lists = { 0: 'held', 1: 'given' } as const

export const dividendCalls: Handlers<typeof dividends> = {
  'my/dividends/': allow('staff', ({ start, end, period: known, rule_type, allocated, ...paging }, shop) => {
    // A known period wins over start and end, which count only when none is named.
    const period = known === undefined ? between(start, end) : periodOf(shop, [today, thisMonth, lastMonth][known]!)
    // An explicit rule_type comes first. With allocated alone the request is about dishes, and
    // with neither the kind stays undefined, which selects all kinds below.
    const kind: DividendKind | undefined = rule_type ?? (allocated === undefined ? undefined : dividendKind.dishes)
    // Dishes are handed on by their days. Whoever asks for a whole month reads what its pay is made of.
    const list = known === undefined && allocated !== undefined ? lists[allocated] : 'paid'
    const selection: Selection = {
      holder: shop.staff.id,
      period,
      list,
      kinds: kind === undefined ? all : [kind],
      // Where dishes are handed on, only what earned something matters; a target is reached order by order.
      withEmpty: allocated === undefined,
    }
    const { entries, sum, recharges } = countEntries(shop, selection)
    // Progress is measured for one kind at a time, so a request for all kinds shows that of
    // orders.
    const { done, orders, aim, type } = progressOf(shop, shop.staff.id, kind ?? dividendKind.orders, period)
    // The sum includes recharges, so they are taken off to show both parts apart: a sum of 5000
    // with 1200 from recharges gives 3800 for orders.
    return {
      ...paged(paging, entries, (limit, offset) => entriesOf(shop, selection, limit, offset)),
      sum: {
        sum_order: toYuan(done),
        dividends_order: toYuan(sum - recharges),
        dividends_recharge: toYuan(recharges),
      },
      aim: aim / 100,
      by_number: type === ruleMeasure.dishes,
      order_num: orders,
    }
  }),
  'my/reallocate/': allow('staff', ({ id, to }, shop) => {
    handOn(shop, id, to)
    return '调拨成功'
  }),
  'my/dividends/allocate/': allow('staff', ({ id, to }, shop) => {
    split(shop, id, to)
    return '调拨成功'
  }),

  'my/abnormal/': allow('staff', ({ start, end, employee_id, allocated, type, ...paging }, shop) => {
    // Without an employee_id, whoever holds the right gets 0, which stands for no single person,
    // and others get themselves.
    const whose = employee_id ?? (may(shop, 'abnormal dishes') ? 0 : shop.staff.id)
    // Naming a colleague, or 0, needs the right; one's own dishes never do.
    if (whose !== shop.staff.id) ensureMay(shop, 'abnormal dishes')
    const filter = { employee_id: whose, allocated, type }
    return abnormalDishesOf(shop, between(start, end), filter, { ...paging, nopage: false })
  }),
  'my/divide/': allow('staff', ({ id, to, from }, shop) => {
    charge(shop, id, to, from)
    return '调拨成功'
  }),

  'my/sales/': allow('staff', ({ activity_id, ...paging }, shop) => {
    // Only sales rewards of the asker count here, narrowed to the activity asked for.
    const selection = { holder: shop.staff.id, period: between(), kinds: [rewardKind.sales], source: activity_id }
    const { entries, sold, sum } = countEntries(shop, selection)
    return {
      ...paged(paging, entries, (limit, offset) => entriesOf(shop, selection, limit, offset)),
      totalnum: { num: sold / 100, sum: toYuan(sum) },
    }
  }),
}
