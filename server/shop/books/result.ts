import { periodKind } from '#contract/codes.ts'
import type { ProfitFigures } from '#contract/figures.ts'
import { isOpenAt, orderCount, receiptsIn, type Business } from '../figures/business.ts'
import { growth, partsOf, periodBefore, type KnownPeriod, type Period } from '../figures/periods.ts'
import { toYuan } from '../money.ts'
import type { ActingShop } from '../shop.ts'
import { sumUpBills, bookedIn, bookedUntil, type Booked } from './bills.ts'

/**
 * What a period came to, in fen: all that guests paid or somebody booked as income, less what was booked as expense.
 * Every page that tells a profit reads this.
 */
export function resultOf({ receipts }: Pick<Business, 'receipts'>, booked: Booked[]) {
  const bills = sumUpBills(booked)
  const income = receipts + bills.income
  return { income, expense: bills.expense, profit: income - bills.expense }
}

export const result = (shop: ActingShop, period: Period) =>
  resultOf({ receipts: receiptsIn(shop, period) }, bookedIn(shop, period))

/**
 * What growth is told from, like with like: while a period runs, what it has come to by this hour, and the earlier one by
 * then. `steps` is how many periods lie between them. What began before the shop had opened is not compared.
 */
export function compare(shop: ActingShop, period: KnownPeriod, sums: Business, steps?: number) {
  const before = periodBefore(shop, period, steps)
  const bills = bookedUntil(shop, { from: period.from, to: Math.min(period.to, shop.now()) })
  const billsThen = bookedUntil(shop, before)
  const now = { ...resultOf(sums, bills), orders: sums.orders }
  const then = { ...resultOf({ receipts: receiptsIn(shop, before) }, billsThen), orders: orderCount(shop, before) }
  const grownFrom = isOpenAt(shop, before.from) ? growth : () => 0
  const sumOf = (booked: Booked[], category: number) =>
    booked.reduce((total, { category_id, sum }) => total + (category_id === category ? sum : 0), 0)
  return {
    grown: (name: keyof typeof now, decimals?: number) => grownFrom(now[name], then[name], decimals),
    categoryGrown: (id: number, decimals?: number) => grownFrom(sumOf(bills, id), sumOf(billsThen, id), decimals),
  }
}

export function profitByMonth(shop: ActingShop, period: KnownPeriod): ProfitFigures {
  const months = partsOf(shop, { ...period, kind: periodKind.year }).map((month) => ({
    key: month.key,
    ...result(shop, month),
  }))
  const sumOf = (name: 'income' | 'profit') => toYuan(months.reduce((sum, month) => sum + month[name], 0))
  return {
    bar: Object.fromEntries(
      months.map(({ key, income, profit }) => [key, { total: toYuan(income), profit: toYuan(profit) }]),
    ),
    data: { total: sumOf('income'), profit: sumOf('profit') },
  }
}
