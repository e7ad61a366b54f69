/*
 * Answers what the signed-in member of staff earned in a period, as totals for one period, a month
 * by kinds of earning, or single lines. The period is worked out first, and payIn then gives base,
 * dividends and rewards for the totals, while the detail functions read their own rows for the
 * same staff member and store. Sums stay in hundredths while they are added and become yuan only
 * on the way out. Nothing is written here.
 */
import dayjs from 'dayjs'
import {
  dividendKind,
  earningLabels,
  periodKind,
  rewardKind,
  ruleScopeLabels,
  type DividendKind,
  type EarningKind,
  type PeriodKind,
  type RewardKind,
  type RuleScope,
} from '#contract/codes.ts'
import type { MonthlyPay, PayDetails, PayLine, PaySummary, RewardGroup, RewardLine } from '#contract/salary.ts'
import { periodOf, type KnownPeriod, type Period } from '../figures/periods.ts'
import { toYuan, yuanText } from '../money.ts'
import { isInKitchen } from '../people/staff.ts'
import type { StaffedShop } from '../shop.ts'
import { basePayLines } from './base-pay.ts'
import { countEntries } from './entries.ts'
import { isReward, payIn, totalOf } from './pay.ts'
import { workOf } from './progress.ts'

const { dishes, orders, recharges, guests } = dividendKind
/**
 * The number of ranking is the border that the queries below rely on: kinds under it are listed as
 * dividends, those from it upwards as rewards.
 */
const { ranking, duel, sales, recharge, mentor } = rewardKind

/**
 * '202704' becomes the day 2027-04-01, and periodOf finds the month around it. An empty month is
 * handed on as an empty day instead of being parsed as a date.
 */
export const monthOf = (shop: StaffedShop, month: string) =>
  periodOf(shop, { type: periodKind.month, day: month && dayjs(`${month}01`).format('YYYY-MM-DD') })

/** What I earn in a period, and on what. */
export function paySummary(shop: StaffedShop, asked: { type: PeriodKind; day: string; step: number }): PaySummary {
  const period = periodOf(shop, asked)
  const me = shop.staff.id
  const { base, dividends, rewards, kinds } = payIn(shop, me, period)
  // Sets the business somebody did beside what it brought them. A kind without earnings is missing
  // from kinds and counts as 0.
  const earned = (kind: DividendKind) => ({
    income: toYuan(workOf(shop, me, [kind], period).done),
    dividends: toYuan(kinds[kind] ?? 0),
  })
  // Here stats.bonus is dividends and rewards together, while bar keeps them apart: 300 and 200
  // hundredths give 5 there, but 3 and 2 in bar.
  return {
    day: period.date,
    stats: { base: toYuan(base), bonus: toYuan(dividends + rewards) },
    bar: { bonus: toYuan(dividends), award: toYuan(rewards), base: toYuan(base) },
    order: earned(isInKitchen(shop, shop.staff) ? dishes : orders),
    recharge: earned(recharges),
    flow: earned(guests),
    sales: {
      income: toYuan(countEntries(shop, { holder: me, period, kinds: [sales] }).amount),
      dividends: toYuan(kinds[sales] ?? 0),
    },
  }
}

export function monthlyPay(shop: StaffedShop, month: string): MonthlyPay {
  const period = monthOf(shop, month)
  const pay = payIn(shop, shop.staff.id, period)
  // The year around the asked month, needed only for total below, which is business done in that
  // year and not pay.
  const year = periodOf(shop, { type: periodKind.year, day: period.date })
  // Object keys are strings, so each kind is turned back into a number before it is looked up or
  // compared.
  const items = Object.entries(pay.kinds).map(([kind, sum]) => ({ kind: Number(kind) as EarningKind, sum }))
  // Kinds that came to zero are left out, and a group left empty is dropped from the list; base
  // pay keeps its line even at 0.
  const group = (ofRewards: boolean) =>
    items
      .filter(({ kind, sum }) => sum && isReward(kind) === ofRewards)
      .map(({ kind, sum }) => ({ subject: earningLabels[kind], sum: toYuan(sum) }))
  return {
    month: toYuan(totalOf(pay)),
    total: toYuan(workOf(shop, shop.staff.id, [orders, dishes, recharges], year).done),
    list: [[{ subject: '基础工资', sum: toYuan(pay.base) }], group(false), group(true)].filter(({ length }) => length),
  }
}

/** Line by line: 0 base pay, 1 dividends, 2 rewards. Nothing is deducted here. */
export function payDetails(shop: StaffedShop, month: string, type: 0 | 1 | 2 | 3): PayDetails {
  const period = monthOf(shop, month)
  if (type === 0) return { type, data: baseLines(shop, period) }
  if (type === 1) return { type, data: dividendLines(shop, period) }
  if (type === 2) return { type, data: rewardGroups(shop, period) }
  return { type, data: [] }
}

const baseLines = (shop: StaffedShop, period: KnownPeriod): PayLine[] =>
  basePayLines(shop, shop.staff.id, period).map(({ agreed, from, sum }) => ({
    subject: `固定工资（每月${yuanText(agreed)}）`,
    create_time: from,
    sum: toYuan(sum),
  }))

interface DayOfRule {
  kind: DividendKind
  rule_id: number
  is_global: RuleScope
  /** A station's rule is known by its name. */
  stall_name: string | null
  time: number
  sum: number
}

/** One for each rule and day. */
function dividendLines({ sql, staff }: StaffedShop, { from, to }: Period) {
  // The end of the period is exclusive, so an entry at midnight belongs to one month only. Stalls
  // are joined loosely because a rule for a person or position has none.
  const entries = sql.all<DayOfRule>`
    select kind, rule_id, is_global, stalls.name as stall_name, time, sum
    from earnings
    join performance_rules on performance_rules.id = rule_id
    left join stalls on stalls.id = stall_id
    where earnings.store_id = ${staff.store_id} and holder_id = ${staff.id} and time >= ${from} and time < ${to}
      and kind < ${ranking} order by kind, rule_id, time`
  const days = new Map<string, DayOfRule>()
  for (const entry of entries) {
    const time = dayjs.unix(entry.time).startOf('day').unix()
    const key = `${entry.rule_id} ${time}`
    // Entries of 150 and 250 by one rule on one day become a single 400, dated at the start of
    // that day. The map keeps the order of the query.
    days.set(key, { ...entry, time, sum: entry.sum + (days.get(key)?.sum ?? 0) })
  }
  const groups: Record<string, { sum: number; data: PayLine[] }> = {}
  for (const { kind, is_global, stall_name, time, sum } of days.values()) {
    // A day whose entries cancel out, such as 150 and -150, gets no line, and a label with only
    // such days gets no group.
    if (!sum) continue
    const group = (groups[earningLabels[kind]] ??= { sum: 0, data: [] })
    group.sum += sum
    group.data.push({ subject: stall_name ?? ruleScopeLabels[is_global], create_time: time, sum: toYuan(sum) })
  }
  // Converted only after the last addition: adding yuan as fractions would let rounding errors
  // into the sum.
  for (const group of Object.values(groups)) group.sum = toYuan(group.sum)
  return groups
}

/**
 * The order here is the order of the groups in the answer. A reward kind without a pair here would
 * be read by the query but never shown.
 */
const rewardTypes: [RewardKind, RewardGroup['type']][] = [
  [ranking, 'ranking'],
  [duel, 'pk'],
  [sales, 'sales'],
  [recharge, 'recharge'],
  [mentor, 'mentor'],
]

function rewardGroups({ sql, staff }: StaffedShop, { from, to }: Period): RewardGroup[] {
  // The joins are loose so that a reward without an earning, order or dish still gets its line,
  // with null in those fields. The order is the one behind the earning, or else the one in
  // recharge_id.
  const rewards = sql.all<RewardLine & { kind: EarningKind }>`
    select pay_entries.kind, race_type, ranking, pay_entries.sum as bonus, order_sn, order_lines.name as dishes_name,
      pay_entries.time as create_time
    from pay_entries
    left join earnings on earnings.id = earning_id
    left join orders on orders.id = coalesce(earnings.order_id, recharge_id)
    left join order_lines on order_lines.id = line_id
    where pay_entries.store_id = ${staff.store_id} and pay_entries.holder_id = ${staff.id}
      and pay_entries.time >= ${from} and pay_entries.time < ${to} and pay_entries.kind >= ${ranking}
    order by pay_entries.time desc`
  // Filtering keeps the latest reward first within each group. A kind without rewards yields an
  // empty array, which flatMap drops, and kind itself is taken off the lines.
  return rewardTypes.flatMap(([kind, type]) => {
    const data = rewards.filter((reward) => reward.kind === kind)
    const sum = toYuan(data.reduce((all, { bonus }) => all + bonus, 0))
    return data.length
      ? [{ type, sum, data: data.map(({ kind: _, ...line }) => ({ ...line, bonus: toYuan(line.bonus) })) }]
      : []
  })
}
