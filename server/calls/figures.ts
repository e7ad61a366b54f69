import { periodKind } from '#contract/codes.ts'
import type { figures } from '#contract/figures.ts'
import { allow, type Handlers } from '../call.ts'
import { returnedDishes } from '../shop/figures/abnormal.ts'
import { business, orderCount } from '../shop/figures/business.ts'
import { memberStructure } from '../shop/figures/members.ts'
import { growth, periodBefore, periodOf } from '../shop/figures/periods.ts'
import { income, memberFigures, report, takings } from '../shop/figures/reports.ts'
import { dishesOnSale, dishRanking, stallRanking } from '../shop/figures/sales.ts'

/** Nobody keeps books yet. */
const booked = { profit: '-', cost: '-' } as const

export const figureCalls: Handlers<typeof figures> = {
  'finance/statistics/index/': allow('business figures', (asked, shop) => {
    const period = periodOf(shop, asked)
    const sums = business(shop, period)
    return {
      ...takings(sums),
      ...booked,
      profit_grown: '-',
      cost_grown: '-',
      order_num: sums.orders,
      order_num_grown: growth(sums.orders, orderCount(shop, periodBefore(shop, period))),
      ...dishesOnSale(shop),
      date: period.date,
    }
  }),
  'manager/statistics/filters/': allow('business figures', ({ start, end }, shop) => {
    const sums = business(shop, periodOf(shop, { type: periodKind.range, day: start, end }))
    return { data: { ...takings(sums), ...booked, order_num: sums.orders, dishes: dishesOnSale(shop).dishes } }
  }),
  'manager/statistics/users/': allow('business figures', (_, shop) => memberStructure(shop)),

  'finance/statistics/income/': allow('business figures', ({ end, get, ...asked }, shop) =>
    income(shop, periodOf(shop, end ? { type: periodKind.range, day: asked.day, end } : asked), get),
  ),
  'finance/statistics/member/': allow('business figures', ({ get, ...asked }, shop) =>
    memberFigures(shop, periodOf(shop, asked), get),
  ),
  'finance/statistics/table/': allow('business figures', (asked, shop) => report(shop, periodOf(shop, asked))),
  'finance/statistics/sales/': allow('business figures', (asked, shop) => dishRanking(shop, periodOf(shop, asked))),
  'finance/statistics/stalls/': allow('business figures', (asked, shop) => stallRanking(shop, periodOf(shop, asked))),
  'finance/statistics/refund/': allow('business figures', (asked, shop) => returnedDishes(shop, periodOf(shop, asked))),
}
