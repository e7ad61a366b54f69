import { ruleScope } from '#contract/codes.ts'
import { payOf } from '#contract/rules/pay-tiers.ts'
import type { ActingShop } from '../shop.ts'
import { rulesById, type Claim, type Rule } from './performance-rules.ts'

/**
 * What is counted together in a month (YYYYMM), by the same measure: one person's own business, or what a station, the
 * kitchen or the store does, for all who earn on it. The count goes on whatever rules are in force: what was reached before
 * isn't paid again, and whoever joins in begins where the others are.
 */
export function tallyOf({ store_id, month }: { store_id: number; month: string }, { rule, employee_id }: Claim) {
  const { type, is_global, stall_id } = rule
  const shared = is_global === ruleScope.kitchen ? 'kitchen' : 'store'
  const whose = stall_id ? `station ${stall_id}` : is_global === ruleScope.own ? `employee ${employee_id}` : shared
  return `${store_id} ${month} ${type} ${whose}`
}

/** How far it has come, in hundredths of a yuan, a dish or a guest. */
export const countOf = ({ sql }: ActingShop, tally: string) =>
  sql.get<{ total: number }>`select total from earnings where tally = ${tally} order by id desc limit 1`?.total ?? 0

/** An order, a recharge or one of a station's dishes, and who earned on it. */
export interface Counted {
  counted: number
  /** By account id */
  earners: Record<string, Earned>
}

interface Earned {
  rule: Rule
  /** Their first entry for it; none yet for who joins in now */
  entry?: number
}

/** All that was done from some entry on, in its order, and as it counts now. */
export function countedSince(shop: ActingShop, tally: string, entry: number): Counted[] {
  const done = shop.sql.all<{ counted: number; earners: string }>`
    select sum(counted) / count(distinct earner_id) as counted,
      json_group_object(earner_id, json_array(rule_id, coalesce(part_of, id))) as earners
    -- Parts come after their entry: the index leaves out what was counted earlier that month.
    from earnings where tally = ${tally} and id >= ${entry} and coalesce(part_of, id) >= ${entry}
    group by order_id, line_id order by min(id)`.map(({ counted, earners }) => ({
    counted,
    earners: Object.entries(JSON.parse(earners) as Record<string, [rule: number, entry: number]>),
  }))
  const rules = rulesById(shop, [...new Set(done.flatMap(({ earners }) => earners.map(([, [rule]]) => rule)))])
  return done.map(({ counted, earners }) => ({
    counted,
    earners: Object.fromEntries(earners.map(([id, [rule, entry]]) => [id, { rule: rules.get(rule)!, entry }])),
  }))
}

/** What each has earned by all this, one after the other, if so much was counted before it: account id to fen. */
export function payFor(done: Counted[], before: number) {
  const pay: Record<string, number> = {}
  let total = before
  for (const { counted, earners } of done) {
    for (const [id, { rule }] of Object.entries(earners)) {
      const share = rule.stall_id ? rule.shares[Number(id)] : undefined
      pay[id] = (pay[id] ?? 0) + payOf(rule, total + counted, share) - payOf(rule, total, share)
    }
    total += counted
  }
  return pay
}
