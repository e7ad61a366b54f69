import type { RuleMeasure, RuleScope } from '#contract/codes.ts'
import type { Tier } from '#contract/rules/pay-tiers.ts'
import { jobsAt, type Job } from '../people/jobs.ts'
import type { ActingShop } from '../shop.ts'

/** What somebody earns on top of their base pay; `payOf` tells how much. */
export interface Rule {
  id: number
  /** For whom it is: one of these is set */
  employee_id: number | null
  department_id: number | null
  stall_id: number | null
  is_global: RuleScope
  type: RuleMeasure
  tiers: Tier[]
  /** Of a station's people: account id to hundredths of a percent */
  shares: Record<number, number>
  /** What it pays for: nobody earns by two rules for the same */
  business: string
}

export type RuleRow = Omit<Rule, 'tiers' | 'shares'> & { tiers: string; shares: string }

export const toRule = ({ tiers, shares, ...row }: RuleRow): Rule => ({
  ...row,
  tiers: JSON.parse(tiers),
  shares: JSON.parse(shares),
})

/** The rules of this store that were, are or will be in force at a moment, or at some time from then `until` another. */
export const rulesInForce = ({ sql, staff }: ActingShop, time: number, until = time) =>
  sql.all<RuleRow>`
    select performance_rules.* from performance_rules join performance_terms on rule_id = performance_rules.id
    where store_id = ${staff.store_id} and start_time <= ${until} and coalesce(end_time > max(${time}, start_time), 1)
    order by performance_rules.id`.map(toRule)

export const rulesById = ({ sql }: ActingShop, ids: number[]) =>
  new Map(
    sql.all<RuleRow>`
      select * from performance_rules where id in (select value from json_each(${JSON.stringify(ids)}))`.map((row) => [
      row.id,
      toRule(row),
    ]),
  )

/** Somebody who earns by a rule. */
export interface Claim {
  rule: Rule
  employee_id: number
}

/**
 * Who earns on what is done at a moment, by the rules and jobs of then: somebody's own rule takes the place of their
 * position's. A station pays those who work there.
 */
export function claimsAt(shop: ActingShop, time: number, people: Job[] = jobsAt(shop, time)): Claim[] {
  const rules = rulesInForce(shop, time)
  const own = new Set(rules.map((rule) => `${rule.employee_id} ${rule.business}`))
  return rules.flatMap((rule) =>
    people
      .filter(({ account_id: id, department_id, stall_id }) => {
        if (rule.stall_id) return rule.stall_id === stall_id && rule.shares[id]
        return rule.employee_id
          ? rule.employee_id === id
          : rule.department_id === department_id && !own.has(`${id} ${rule.business}`)
      })
      .map(({ account_id }) => ({ rule, employee_id: account_id })),
  )
}
