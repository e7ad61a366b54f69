import dayjs from 'dayjs'
import { dividendKind, ruleMeasure, type DividendKind, type RuleMeasure } from '#contract/codes.ts'
import { paidByPiece } from '#contract/rules/pay-tiers.ts'
import { daysBetween } from '../days.ts'
import type { Period } from '../figures/periods.ts'
import type { ActingShop } from '../shop.ts'
import { countOf, tallyOf } from './counts.ts'
import { earningKindOf } from './dividends.ts'
import { claimsAt, type Claim, type Rule } from './performance-rules.ts'

/** What somebody's own work came to in a period: in fen before discounts, for guests in hundredths of one. */
interface Work {
  done: number
  /** On how many orders */
  orders: number
}

/**
 * The work behind somebody's dividends, in the month that has these. Several rules can count the same meal, but it was
 * made and served once: of each order stands there what one of them counted, the one that counted most.
 */
export const workOf = ({ sql, staff }: ActingShop, employee_id: number, kinds: DividendKind[], { from, to }: Period) =>
  sql.get<Work>`
    select coalesce(sum(done), 0) as done, count(*) filter (where done > 0) as orders from (
      select done, max(abs(done)) from (
        select order_id, sum(iif(kind = ${dividendKind.guests}, counted, amount)) as done from earnings
        where store_id = ${staff.store_id} and holder_id = ${employee_id} and step in ('earned', 'changed')
          and time >= ${from} and time < ${to} and kind in (select value from json_each(${JSON.stringify(kinds)}))
        group by order_id, rule_id)
      group by order_id)`!

/** How far somebody's work has come, and where it has to. In hundredths of what their rule counts. */
export interface Progress extends Work {
  aim: number
  type: RuleMeasure
}

/**
 * Beside a target stands what counts towards it. Of several rules it is the closest one's: somebody's own before the
 * kitchen's, and that before the whole store's.
 */
export function progressOf(shop: ActingShop, employee_id: number, kind: DividendKind, period: Period): Progress {
  const time = Math.min(shop.now(), period.to - 1)
  const [claim] = claimsAt(shop, time)
    .filter((claim) => claim.employee_id === employee_id && earningKindOf(claim.rule) === kind)
    .sort((one, other) => one.rule.is_global - other.rule.is_global)
  const work = workOf(shop, employee_id, [kind], period)
  if (!claim) return { ...work, aim: 0, type: kind === dividendKind.guests ? ruleMeasure.guests : ruleMeasure.amount }
  const { rule } = claim
  return { ...work, done: countedFor(shop, claim, period), aim: partOf(rule, period), type: rule.type }
}

/**
 * What a rule has counted, also when others were in its place: in a month all that its tiers go by, on
 * some days one's own.
 */
function countedFor(shop: ActingShop, claim: Claim, { from, to }: Period) {
  const { sql, staff } = shop
  const { rule, employee_id } = claim
  const month = dayjs.unix(from).startOf('month')
  if (from === month.unix() && to === month.add(1, 'month').unix())
    return countOf(shop, tallyOf({ store_id: staff.store_id, month: month.format('YYYYMM') }, claim))
  return sql.get<{ counted: number }>`
    select coalesce(sum(counted), 0) as counted
    from earnings cross join performance_rules on performance_rules.id = rule_id
    where earnings.store_id = ${staff.store_id} and holder_id = ${employee_id} and step in ('earned', 'changed')
      and time >= ${from} and time < ${to}
      and type = ${rule.type} and is_global = ${rule.is_global} and stall_id is ${rule.stall_id}`!.counted
}

/** A rule's target is that of a month: a day has its part of it, in whole dishes or guests. */
function partOf({ type, tiers }: Rule, { from, to }: Period) {
  const aim = Math.min(...tiers.map((tier) => tier.aim))
  const month = dayjs.unix(from)
  const part = Math.min(daysBetween(from, to) / month.daysInMonth(), 1)
  return paidByPiece[type] ? Math.ceil((aim * part) / 100) * 100 : Math.round(aim * part)
}
