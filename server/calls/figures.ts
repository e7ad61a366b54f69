/*
 * Answers the requests for business figures. Nearly every handler first turns what was asked into
 * a period and then passes it to a function that counts or ranks. Profit and expense need two
 * sources, the sums of the business and the bills booked in the same period, and both must cover
 * the same days to make sense together. Amounts become yuan only at the end.
 */
import { periodKind } from '#contract/codes.ts'
import type { figures } from '#contract/figures.ts'
import { allow, type Handlers } from '../call.ts'
import { bookedIn } from '../shop/books/bills.ts'
import { compare, profitByMonth, resultOf } from '../shop/books/result.ts'
import { returnedDishes } from '../shop/figures/abnormal.ts'
import { business } from '../shop/figures/business.ts'
import { memberStructure } from '../shop/figures/members.ts'
import { periodOf, type Period } from '../shop/figures/periods.ts'
import { income, memberFigures, report, takings } from '../shop/figures/reports.ts'
import { toYuan } from '../shop/money.ts'
import { dishesOnSale, dishRanking, stallRanking } from '../shop/figures/sales.ts'
import type { StaffedShop } from '../shop/shop.ts'

/**
 * Shared by the two manager requests that differ only in how they name their period. Takings are
 * spread first, so the fields written out after them win if a name occurs twice.
 */
function figuresOf(shop: StaffedShop, period: Period) {
  const sums = business(shop, period)
  // Works on the sums already counted and adds the bills booked in that period.
  const { profit, expense } = resultOf(sums, bookedIn(shop, period))
  return {
    data: {
      ...takings(sums),
      profit: toYuan(profit),
      cost: toYuan(expense),
      order_num: sums.orders,
      dishes: dishesOnSale(shop).dishes,
    },
  }
}

/**
 * An income request with an end is read as a range from its day to that end, whatever type it
 * names; without an end its own fields choose the period.
 */
export const figureCalls: Handlers<typeof figures> = {
  'finance/statistics/index/': allow('business figures', (asked, shop) => {
    // Worked out once and used for the sums, the comparison, the bills and the date in the reply,
    // so they all speak of the same days.
    const period = periodOf(shop, asked)
    const sums = business(shop, period)
    // The sums are handed over for the comparison, and grown then gives the change of one figure
    // by its name.
    const { grown } = compare(shop, period, sums)
    const { profit, expense } = resultOf(sums, bookedIn(shop, period))
    // Unlike the shorter reply of figuresOf, this one sets each of profit, cost and orders beside
    // its growth and carries everything dishesOnSale returns.
    return {
      ...takings(sums),
      profit: toYuan(profit),
      profit_grown: grown('profit'),
      cost: toYuan(expense),
      cost_grown: grown('expense'),
      order_num: sums.orders,
      order_num_grown: grown('orders'),
      ...dishesOnSale(shop),
      date: period.date,
    }
  }),
  'manager/statistics/filters/': allow('business figures', ({ start, end }, shop) =>
    figuresOf(shop, periodOf(shop, { type: periodKind.range, day: start, end })),
  ),
  'manager/statistics/income/': allow('business figures', (asked, shop) => figuresOf(shop, periodOf(shop, asked))),
  'manager/statistics/profit/': allow('profit chart', ({ start, end }, shop) =>
    profitByMonth(shop, periodOf(shop, { type: periodKind.range, day: start, end })),
  ),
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
