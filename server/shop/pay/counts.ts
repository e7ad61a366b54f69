import { ruleScope } from '#contract/codes.ts'
import type { ActingShop } from '../shop.ts'
import type { Claim } from './performance-rules.ts'

interface Counted {
  /** The order that is being counted */
  id: number
  /** YYYYMM */
  month: number
}

/** How far a rule has counted for somebody in a month; `but` leaves out an order that is being counted. */
export const countOf = (
  { sql }: ActingShop,
  { rule, employee_id }: { rule: { id: number }; employee_id: number },
  month: number,
  but = 0,
) =>
  sql.get<{ total: number }>`
    select total from earnings
    where rule_id = ${rule.id} and earner_id = ${employee_id} and month = ${month} and order_id <> ${but}
    order by id desc limit 1`?.total ?? 0

/**
 * From where new business counts. A rule that takes the place of another of the same measure goes on from its count: what
 * was reached before isn't paid again. And what a station, the kitchen or the store does is one count for all who earn on
 * it: whoever joins in begins where the others are.
 */
export function countSoFar(shop: ActingShop, claim: Claim, { id, month }: Counted) {
  const { sql, staff } = shop
  const { rule, employee_id } = claim
  const own = sql.get<{ rule_id: number }>`
    select rules.id as rule_id, (
      select id from earnings
      where rule_id = rules.id and earner_id = ${employee_id} and month = ${month} and part_of is null
      order by id desc limit 1) as latest
    from performance_rules as rules
    where store_id = ${staff.store_id} and is_global = ${rule.is_global} and type = ${rule.type}
      and stall_id is ${rule.stall_id} and latest is not null
    order by latest desc limit 1`?.rule_id
  const isShared = rule.stall_id !== null || rule.is_global !== ruleScope.own
  if (own !== rule.id && isShared) {
    const other = sql.get<{ rule_id: number; employee_id: number }>`
      select rule_id, earner_id as employee_id
      from performance_rules as rules
      join earnings on earnings.id = (
        select id from earnings
        where rule_id = rules.id and month = ${month} and part_of is null and order_id <> ${id}
        order by id desc limit 1)
      where rules.store_id = ${staff.store_id} and rules.type = ${rule.type}
        and place = (select place from performance_rules where id = ${rule.id})
      order by earnings.id desc limit 1`
    if (other) return countOf(shop, { rule: { id: other.rule_id }, employee_id: other.employee_id }, month, id)
  }
  return own ? countOf(shop, { rule: { id: own }, employee_id }, month) : 0
}
