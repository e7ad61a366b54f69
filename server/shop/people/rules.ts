import { refuse } from '../refusal.ts'
import type { Shop } from '../shop.ts'

/**
 * The performance rules of a position or a station that is to go. Those that were in force stay, since people were paid
 * by them, and so does what they are for; the others go along.
 */
export function dropRules({ sql, now }: Shop, name: string, target: { department_id?: number; stall_id?: number }) {
  const { department_id = null, stall_id = null } = target
  sql.run`
    delete from performance_rules
    where (department_id = ${department_id} or stall_id = ${stall_id}) and id not in (
      select rule_id from performance_terms where start_time <= ${now()} and coalesce(end_time > start_time, 1))`
  const { rules } = sql.get<{ rules: number }>`
    select count(*) as rules from performance_rules where department_id = ${department_id} or stall_id = ${stall_id}`!
  if (rules) refuse(`该${name}有${rules}条生效过的绩效规则，不能删除`)
}
