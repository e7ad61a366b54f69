import dayjs from 'dayjs'
import { departmentType, periodKind, type DepartmentType } from '#contract/codes.ts'
import type { Target } from '#contract/partners.ts'
import { businessBy } from '../figures/business.ts'
import { periodOf } from '../figures/periods.ts'
import { salesOfStations } from '../figures/sales.ts'
import { toYuan } from '../money.ts'
import { jobsWithin, type Stint } from '../people/jobs.ts'
import { findEmployeeToChange } from '../people/files.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

interface Wanted {
  target_sum?: number
  target_num?: number
}

/**
 * What somebody has reached in a month: a cook's are the dishes that their station made while they worked
 * there, all others' the tables they served.
 */
function reached(shop: StaffedShop, employee_id: number, month: string) {
  const period = periodOf(shop, { type: periodKind.month, day: `${month.slice(0, 4)}-${month.slice(4)}-01` })
  const { type, stints } = shop.sql.get<{ type: DepartmentType | ''; stints: string }>`
    select coalesce(type, '') as type, stints from ${jobsWithin(shop, period)}
    left join departments on departments.id = department_id where account_id = ${employee_id}` ?? {
    type: '',
    stints: '',
  }
  if (type === departmentType.kitchen) {
    const { sum, num } = salesOfStations(shop)(JSON.parse(stints) as Stint[])
    return { type, sum, num: Math.round(num) }
  }
  const { flow = 0, guests = 0 } = businessBy(shop, period, { by: 'person' }).get(employee_id) ?? {}
  return { type, sum: flow, num: guests }
}

export function targetOf(shop: StaffedShop, employee_id: number, month: string): Target | undefined {
  const { sql, staff } = shop
  const target = sql.get<Omit<Target, 'finished' | 'department_type'>>`
    select id, target_sum, target_num from targets
    where store_id = ${staff.store_id} and employee_id = ${employee_id} and month = ${month}`
  if (!target) return
  const { type, sum, num } = reached(shop, employee_id, month)
  const ratio = (done: number, of: number) => (of ? Math.round((done / of) * 1000) / 10 : 0)
  return {
    ...target,
    target_sum: toYuan(target.target_sum),
    finished: {
      sum: toYuan(sum),
      sum_ratio: ratio(sum, target.target_sum),
      num,
      num_ratio: ratio(num, target.target_num),
    },
    department_type: type,
  }
}

function check({ target_sum = 0, target_num = 0 }: Wanted) {
  if (!target_sum && !target_num) refuse('请输入目标')
  return { target_sum, target_num }
}

const notAbove = '不能修改上级的目标'

/** What a month was to bring stays as it was once that month is over. */
function ensureRuns({ now }: StaffedShop, month: string) {
  if (month < dayjs.unix(now()).format('YYYYMM')) refuse('不能修改以前的目标')
}

/** Sets the targets of several months, this one and later ones. What is left open stays as it was. */
export function setTargets(shop: StaffedShop, employee_id: number, targets: (Wanted & { month: string })[]) {
  const { sql, staff } = shop
  findEmployeeToChange(shop, employee_id, notAbove)
  if (new Set(targets.map(({ month }) => month)).size < targets.length) refuse('同一个月只能有一条目标')
  for (const { month, ...wanted } of targets) {
    if (!/^\d{4}(0[1-9]|1[0-2])$/.test(month)) refuse('请选择日期')
    ensureRuns(shop, month)
    if (wanted.target_sum === undefined && wanted.target_num === undefined) refuse('请输入目标')
    const held = sql.get<Required<Wanted>>`
      select target_sum, target_num from targets
      where store_id = ${staff.store_id} and employee_id = ${employee_id} and month = ${month}`
    const { target_sum, target_num } = check({
      target_sum: wanted.target_sum ?? held?.target_sum,
      target_num: wanted.target_num ?? held?.target_num,
    })
    sql.run`
      insert into targets (store_id, employee_id, month, target_sum, target_num)
      values (${staff.store_id}, ${employee_id}, ${month}, ${target_sum}, ${target_num})
      on conflict do update set target_sum = excluded.target_sum, target_num = excluded.target_num`
  }
}

export function findTarget({ sql, staff }: StaffedShop, id: number) {
  const target =
    sql.get<{ employee_id: number; month: string; target_sum: number; target_num: number }>`
      select employee_id, month, target_sum, target_num from targets where id = ${id} and store_id = ${staff.store_id}` ??
    refuseGone('目标')
  return { ...target, target_sum: toYuan(target.target_sum) }
}

export function changeTarget(shop: StaffedShop, id: number, wanted: Wanted) {
  const { sql } = shop
  const { target_sum, target_num } = check(wanted)
  const { employee_id, month } = findTarget(shop, id)
  findEmployeeToChange(shop, employee_id, notAbove)
  ensureRuns(shop, month)
  sql.run`update targets set target_sum = ${target_sum}, target_num = ${target_num} where id = ${id}`
}
