import dayjs from 'dayjs'
import { dividendKind, ruleMeasure, type DividendKind, type RuleMeasure } from '#contract/codes.ts'
import { paidByPiece } from '#contract/rules/pay-tiers.ts'
import { daysBetween } from '../days.ts'
import type { Period } from '../figures/periods.ts'
import type { ActingShop } from '../shop.ts'
import { earningKindOf } from './dividends.ts'
import { claimsAt, type Rule } from './performance-rules.ts'

/** How far somebody's own work has come, and where it has to. All in hundredths of what their rule counts. */
export interface Progress {
  /** Before discounts, in fen */
  amount: number
  counted: number
  /** On how many orders */
  orders: number
  aim: number
  type: RuleMeasure
}

/**
 * The same meal can earn by several rules, but it is done once: what counts is the closest of them, somebody's own before
 * the kitchen's, and that before the whole store's.
 */
export function progressOf(shop: ActingShop, employee_id: number, kind: DividendKind, period: Period): Progress {
  const { sql, staff, now } = shop
  const time = Math.min(now(), period.to - 1)
  const [rule] = claimsAt(shop, time)
    .filter((claim) => claim.employee_id === employee_id && earningKindOf(claim.rule) === kind)
    .map((claim) => claim.rule)
    .sort((one, other) => one.is_global - other.is_global)
  const done = sql.get<{ type: RuleMeasure; amount: number; counted: number; orders: number }>`
    select type, sum(amount) as amount, sum(counted) as counted, count(distinct order_id) as orders
    from earnings cross join performance_rules on performance_rules.id = rule_id
    where earnings.store_id = ${staff.store_id} and holder_id = ${employee_id} and step in ('earned', 'changed') and not late
      and kind = ${kind}
      and time >= ${period.from} and time < ${period.to}
    group by is_global, type order by is_global, max(time) desc limit 1`
  return {
    amount: 0,
    counted: 0,
    orders: 0,
    ...done,
    aim: rule ? partOf(rule, period) : 0,
    type: done?.type ?? rule?.type ?? (kind === dividendKind.guests ? ruleMeasure.guests : ruleMeasure.amount),
  }
}

/** A rule's target is that of a month: a day has its part of it, in whole dishes or guests. */
function partOf({ type, tiers }: Rule, { from, to }: Period) {
  const aim = Math.min(...tiers.map((tier) => tier.aim))
  const month = dayjs.unix(from)
  const part = Math.min(daysBetween(from, to) / month.daysInMonth(), 1)
  return paidByPiece(type) ? Math.ceil((aim * part) / 100) * 100 : Math.round(aim * part)
}
