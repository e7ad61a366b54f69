import { pointsType, type DepartmentType } from '#contract/codes.ts'
import type { PersonPoints, PointsRecord, StaffPointsRow } from '#contract/points.ts'
import { between } from '../days.ts'
import { refuse, refuseChoice } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { ensureMay, may } from '../people/access.ts'
import { findEmployeeToChange } from '../people/files.ts'
import { findStaff, staffOf } from '../people/staff.ts'
import { pointsRules } from './points-rules.ts'

export interface Days {
  start?: string
  end?: string
}

export const toPoints = (hundredths: number) => hundredths / 100

/** What people gained in a period, and all they have. */
function sums({ sql, staff }: StaffedShop, { start, end }: Days) {
  const { from, to } = between(start, end)
  const rows = sql.all<{ person: number; month: number; total: number }>`
    select employee_id as person, sum(points) as total,
      coalesce(sum(points) filter (where time >= ${from} and time < ${to}), 0) as month
    from points_entries where store_id = ${staff.store_id} group by employee_id`
  return new Map(rows.map(({ person, month, total }) => [person, { month: toPoints(month), total: toPoints(total) }]))
}
const nothing = { month: 0, total: 0 }

export function staffPoints(shop: StaffedShop, days: Days, department_type?: DepartmentType): StaffPointsRow[] {
  const points = sums(shop, days)
  const seesPhones = may(shop, 'staff files')
  const everybody = { locked: false, stall_id: 0, name: '', phone: '' }
  return staffOf(shop, { ...everybody, department_type: String(department_type ?? '') }).map(
    ({ id, name, phone, portrait }) => {
      const { month, total } = points.get(id) ?? nothing
      return { id, employee_id: id, name, phone: seesPhones ? phone : '', portrait, points: month, total }
    },
  )
}

export const pointsOf = (shop: StaffedShop, employee_id: number, days: Days = {}): PersonPoints['points'] =>
  sums(shop, days).get(employee_id) ?? nothing

/** Whoever keeps the points sees everybody's, all others their own. */
export function ensureMayRead(shop: StaffedShop, employee_id: number) {
  if (employee_id !== shop.staff.id) ensureMay(shop, 'edit points', '只能查看自己的积分')
}

interface Entry extends Omit<PointsRecord, 'pic' | 'month'> {
  pic: string
  month: string | null
}

/** The changes of somebody's points, the latest first. `advanced` 1 leaves only B scores, 0 only A scores. */
export function pointsHistory({ sql, staff }: StaffedShop, employee_id: number, days: Days, advanced?: 0 | 1) {
  const { from, to } = between(days.start, days.end)
  return sql.all<Entry>`
    select points_entries.id, item, points_entries.create_time, rules, points, month, pic, remark, name as manager_name
    from points_entries join accounts on accounts.id = manager_id
    where store_id = ${staff.store_id} and employee_id = ${employee_id}
      and time >= ${from} and time < ${to}
      and advanced = coalesce(${advanced ?? null}, advanced)
    order by time desc, points_entries.id desc`.map(({ pic, month, points, ...entry }): PointsRecord => ({
    ...entry,
    points: toPoints(points),
    pic: JSON.parse(pic) as string[],
    ...(month && { month }),
  }))
}

interface Change {
  employee_id: number
  rules: number
  content?: string
  points: number
  jointly_id?: number
  remark: string
  pic: string[]
}

/**
 * Gives or takes points by a rule; a superior who is responsible loses their share. Tells where nobody
 * was named for it.
 */
export function changePoints(shop: StaffedShop, { employee_id, points, jointly_id, ...change }: Change) {
  const { sql, staff, now } = shop
  ensureColleague(shop, employee_id)
  const rule = pointsRules(shop).find(({ id }) => id === change.rules) ?? refuseChoice('制度')
  if (rule.content !== (change.content ?? rule.content)) refuse('该制度已修改，请核对后提交')
  const [least, most] = [Math.abs(rule.points), Math.abs(rule.points_float || rule.points)]
  const deducts = rule.type === pointsType.deduct
  if (deducts === points > 0 || Math.abs(points) < least || Math.abs(points) > most) {
    const range = least === most ? `固定${toPoints(most)}分` : `请填${toPoints(least)}到${toPoints(most)}分`
    refuse(`${deducts ? '扣除' : '添加'}分值${range}`)
  }
  if (change.remark.length > 200) refuse('说明最多200个字')
  if (change.pic.length > 9) refuse('照片最多9张')

  const enter = (person: number, item: string, points: number) =>
    sql.run`
      insert into points_entries
        (store_id, employee_id, item, rules, points, advanced, remark, pic, manager_id, create_time, time)
      values (${staff.store_id}, ${person}, ${item}, ${rule.content}, ${points}, ${rule.advanced},
        ${change.remark.trim()}, ${JSON.stringify(change.pic)}, ${staff.id}, ${now()}, ${now()})`
  enter(employee_id, deducts ? '扣分' : '加分', points)
  if (!deducts || !rule.jointly) return ''
  if (!jointly_id) return '未选上级责任人，上级未扣分'
  if (jointly_id === employee_id) refuse('责任上级不能是本人')
  if (!findStaff(shop, jointly_id, staff.store_id)) refuseChoice('责任上级', '已离职')
  findEmployeeToChange(shop, jointly_id, '不能给上级评分')
  enter(jointly_id, '连带扣分', Math.round((points * rule.jointly) / 100))
  return ''
}

/** Nobody judges themselves, or who stands above them. */
export function ensureColleague(shop: StaffedShop, employee_id: number) {
  if (employee_id === shop.staff.id) refuse('不能给自己评分')
  findEmployeeToChange(shop, employee_id, '不能给上级评分')
}
