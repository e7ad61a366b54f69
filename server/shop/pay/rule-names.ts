import { ruleScope, type RuleScope } from '#contract/codes.ts'
import type { ActingShop } from '../shop.ts'

const scopes: Record<RuleScope, string> = {
  [ruleScope.own]: '个人业绩',
  [ruleScope.kitchen]: '后厨总业绩',
  [ruleScope.store]: '全店总业绩',
}

/** What people read above the money that a rule brought: a station's is known by its name. */
export const ruleNames = ({ sql, staff }: ActingShop) =>
  new Map(
    sql.all<{ id: number; is_global: RuleScope; stall_name: string | null }>`
      select performance_rules.id, is_global, stalls.name as stall_name
      from performance_rules left join stalls on stalls.id = stall_id
      where performance_rules.store_id = ${staff.store_id}`.map(({ id, is_global, stall_name }) => [
      id,
      stall_name ?? scopes[is_global],
    ]),
  )
