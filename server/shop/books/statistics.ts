/*
 * Builds the bookkeeping statistics of one month, year or range. The asked dates become a period,
 * for which guests' payments and booked bills are read; totals, rows and averages are derived from
 * these two, and the growth ratios from a comparison with an earlier period. Amounts are added up
 * as they are stored and converted only for the answer.
 */
import dayjs from 'dayjs'
import type { BillStatistics, CategorySum } from '#contract/books.ts'
import {
  billSide,
  bookPeriod,
  costKind,
  periodKind,
  type BillSide,
  type BookPeriod,
  type CostKind,
} from '#contract/codes.ts'
import { business } from '../figures/business.ts'
import { periodOf, type KnownPeriod } from '../figures/periods.ts'
import { daysBetween, nextDay } from '../days.ts'
import { digits, toYuan } from '../money.ts'
import type { ActingShop } from '../shop.ts'
import { bookedIn, type Booked } from './bills.ts'
import { compare, resultOf } from './result.ts'

interface Asked {
  date: BookPeriod
  start: string
  end: string
  /** 1 compares a month with the same one of the year before. */
  aim?: 0 | 1
}

/**
 * Indexed by the asked `date` code, so the order here has to follow the values of `BookPeriod`.
 */
const kinds = [periodKind.month, periodKind.year, periodKind.range] as const
const { income: comes, expense: goes } = billSide
const { fixed, variable } = costKind

export function billStatistics(shop: ActingShop, { date, start, end, aim }: Asked): BillStatistics {
  const period = periodOf(shop, { type: kinds[date], day: start, end })
  const [sums, booked] = [business(shop, period), bookedIn(shop, period)]
  // `now.income` is receipts plus booked income; taking `sums.receipts` off it again further down
  // leaves the booked part alone for `bill`.
  const now = resultOf(sums, booked)
  // Twelve steps back from a month is the same month a year earlier. In all other cases the period
  // just before is taken, even if `aim` is 1 for a year or a range.
  const { grown, categoryGrown } = compare(shop, period, sums, date === bookPeriod.month && aim === 1 ? 12 : 1)

  const compared = (name: keyof typeof now) => ({ total: digits(now[name]), ratio: grown(name, 2) })
  const rows = (side: BillSide, kind: CostKind) =>
    of(booked, side, kind).map(({ category_id, name: category_name, sum }): CategorySum => {
      return { category_id, category_name, ratio: categoryGrown(category_id, 2), sum: digits(sum) }
    })
  const sumOf = (kind: CostKind) => toYuan(of(booked, goes, kind).reduce((total, { sum }) => total + sum, 0))
  const countOf = (side: BillSide) => of(booked, side).reduce((total, { count }) => total + count, 0)
  // A month looked at on its 10th is divided by 10, not by its full length. The count is at least
  // 1, which keeps the averages from dividing by zero.
  const days = daysBegun(shop, period)
  return {
    list: {
      [comes]: [rows(comes, fixed), rows(comes, variable)],
      [goes]: [rows(goes, fixed), rows(goes, variable)],
    },
    average_in: digits(Math.round(now.income / days)),
    average_out: digits(Math.round(now.expense / days)),
    count_in: countOf(comes),
    count_out: countOf(goes),
    out: [sumOf(fixed), sumOf(variable)],
    diff: { in: compared('income'), out: compared('expense'), profit: compared('profit') },
    income: {
      balance: toYuan(sums.balance),
      wechat: toYuan(sums.wechat),
      alipay: toYuan(sums.alipay),
      // No page takes cash.
      saobei: toYuan(sums.saobei),
      cash: 0,
      other: 0,
      bill: toYuan(now.income - sums.receipts),
      sum: toYuan(now.income),
    },
  }
}

const of = (booked: Booked[], side: BillSide, kind?: CostKind) =>
  booked.filter(({ bill_type, type }) => bill_type === side && (kind === undefined || type === kind))

/** Of a period that still runs, those up to today. */
const daysBegun = ({ now }: ActingShop, { from, to }: KnownPeriod) =>
  Math.max(1, daysBetween(from, Math.min(to, nextDay(dayjs.unix(now())))))
