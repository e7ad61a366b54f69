/*
 * Works out what a shop's staff earn, as two answers built from plain reads. For wages, the pay of
 * everybody is reckoned once; the month's sum is taken from all of it, and the rows only from one
 * department and, if asked for, one kind. For dividends, one query that adds up earnings by holder
 * serves the two sums and the list of everybody, while a single person's list shows the entries
 * one by one. Sums are added as they are stored and pass through `toYuan` only on their way out.
 */
import { dividendKind, periodKind, rewardKind, type DepartmentType } from '#contract/codes.ts'
import type { StaffDividends, StaffWages } from '#contract/salary.ts'
import { periodOf, type Period } from '../figures/periods.ts'
import { toYuan } from '../money.ts'
import { pageOf } from '../paging.ts'
import type { StaffedShop } from '../shop.ts'
import { basePayIn } from './base-pay.ts'
import { entriesOf } from './entries.ts'
import { earnedBy, payees, payIn, totalOf, type Pay } from './pay.ts'

/** By the kind that is asked for. */
const parts = [
  ({ base }: Pay) => base,
  ({ dividends }: Pay) => dividends,
  ({ rewards }: Pay) => rewards,
  // Nothing is deducted here.
  () => 0,
]

/**
 * Adds first and converts once, so that nothing is lost to converting each part; an empty list
 * counts as 0.
 */
const sumOf = (sums: number[]) => toYuan(sums.reduce((all, sum) => all + sum, 0))

/** The whole store's wages; the rows are of one department and kind. */
export function staffWages(
  shop: StaffedShop,
  month: Period,
  type: number | undefined,
  department: DepartmentType,
): StaffWages {
  // Reckoned for everybody before the department is chosen, since the month's sum below needs them
  // all.
  const people = payees(shop, month).map((person) => ({ ...person, pay: payIn(shop, person.id, month) }))
  // Asked for by its kind alone: `month` has no influence on it.
  const year = periodOf(shop, { type: periodKind.year })
  // `type` is a place in `parts`, so it must be 0 to 3; 0 is a real kind, hence the test for
  // undefined.
  const partOf = type === undefined ? totalOf : parts[type]!
  // Whoever's sum converts to 0 gets no row.
  const rows = people
    .filter((person) => person.department === department)
    .map(({ id, name, pay }) => ({ id, employee_name: name, sum: toYuan(partOf(pay)) }))
    .filter(({ sum }) => sum)
  // `month` and `total` ignore `department` and `type`. The year adds base pay person by person,
  // but what was earned besides in one sum for all of them.
  return {
    month: sumOf(people.map(({ pay }) => totalOf(pay))),
    total: sumOf([...people.map(({ id }) => basePayIn(shop, id, year)), earnedBy(shop, people, year)]),
    data: pageOf(rows, { page: 1, pagesize: 0, nopage: true }),
  }
}

/** Who holds how much of the dividends of a period; or one person alone. */
const dividendsBy = ({ sql, staff }: StaffedShop, { from, to }: Period, employee_id?: number) =>
  sql.all<{ employee_id: number; employee_name: string; sum: number }>`
    with held as materialized (
      select id as employee_id, name as employee_name, (
        select sum(sum) from earnings
        where store_id = ${staff.store_id} and holder_id = accounts.id and time >= ${from} and time < ${to}
          and kind < ${rewardKind.ranking}) as sum
      from accounts where id = coalesce(${employee_id ?? null}, id))
    select * from held where sum <> 0 order by sum desc`

/** Everybody's dividends, or one by one those of a single person; with the sums of this month and this year. */
export function staffDividends(shop: StaffedShop, period: Period, employee_id?: number): StaffDividends {
  // Without `employee_id` the query's coalesce falls back to each account's own id, so everybody
  // counts; with it, at most one row is left to add.
  const total = (type: typeof periodKind.month | typeof periodKind.year) =>
    sumOf(dividendsBy(shop, periodOf(shop, { type }), employee_id).map(({ sum }) => sum))
  // Only the list follows `period`; the two sums don't change with it. A single person's entries
  // are limited to the dividend kinds, and their fields are named one by one so that no others get
  // into the answer.
  return {
    month: total(periodKind.month),
    year: total(periodKind.year),
    list:
      employee_id === undefined
        ? dividendsBy(shop, period).map(({ sum, ...person }) => ({ ...person, dividends: toYuan(sum) }))
        : entriesOf(shop, { holder: employee_id, period, kinds: Object.values(dividendKind) }).map(
            ({ id, rule_type, dishes_name, table, dividends, order_time, employee_name }) => ({
              id,
              rule_type,
              dishes_name,
              table,
              dividends,
              order_time,
              employee_name,
            }),
          ),
  }
}
