import type { StaffedShop } from '../shop.ts'

interface Target {
  employee_id?: number
  department_id?: number
  stall_id?: number
}

/**
 * A position or a station is gone, or somebody left: their performance rules end with that. Those that were in force stay
 * for the months in which people were paid by them; the others go along. Says so where any were.
 */
export function endRules({ sql, staff, now }: StaffedShop, target: Target) {
  const { employee_id = null, department_id = null, stall_id = null } = target
  const time = now()
  const theirs = sql.all<{ id: number; runs: number }>`
    select id, exists (
      select 1 from performance_terms
      where rule_id = performance_rules.id and start_time <= ${time} and coalesce(end_time > ${time}, 1)) as runs
    from performance_rules
    where store_id = ${staff.store_id}
      and (employee_id = ${employee_id} or department_id = ${department_id} or stall_id = ${stall_id})`
  for (const { id } of theirs) {
    sql.run`delete from performance_terms where rule_id = ${id} and start_time > ${time}`
    sql.run`
      update performance_terms set stop_time = ${time}, end_time = ${time}
      where rule_id = ${id} and coalesce(end_time > ${time}, 1)`
    sql.run`
      delete from performance_rules
      where id = ${id} and not exists (select 1 from performance_terms where rule_id = ${id} and end_time > start_time)
        and not exists (select 1 from earnings where rule_id = ${id})`
  }
  return theirs.some(({ runs }) => runs) ? '它的绩效规则也已停用' : ''
}
