import { level as levels, type DepartmentType } from '#contract/codes.ts'
import type { Department } from '#contract/positions.ts'
import { firstFew, nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { grantsOf } from './access.ts'
import { endRules } from './ending-rules.ts'

export const positionsOf = ({ sql, staff }: StaffedShop, type?: DepartmentType) =>
  sql.all<Department>`
    select id, name, type, level from departments
    where store_id = ${staff.store_id} and removed = 0 and type = coalesce(${type ?? null}, type) order by type, id`

export const findPosition = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<Department>`
    select id, name, type, level from departments
    where id = ${id} and store_id = ${staff.store_id} and removed = 0` ?? refuseGone('职位')

interface Position {
  id: number
  name: string
  type: DepartmentType
  level: number
}

export function savePosition(shop: StaffedShop, { id, ...typed }: Position) {
  const { sql, staff } = shop
  const { type, level } = id ? findPosition(shop, id) : typed
  const name = nameFrom(typed.name, '职位名称')
  if (positionsOf(shop, type).some((other) => other.name === name && other.id !== id)) refuse('已有同名的职位')
  if (level > staff.level) refuse('不能修改比自己更高的职位')
  if (id) sql.run`update departments set name = ${name} where id = ${id}`
  else addPosition(shop, { name, type, level })
}

/**
 * What is made again under its old name is the old one, with its level and rights, unless it stood above whoever adds
 * it. A new one begins with what everybody may do, and with what all plain positions of its department have in common;
 * where there is none, as in the back office, with what all positions of the store have.
 */
function addPosition(shop: StaffedShop, { name, type, level }: Omit<Position, 'id'>) {
  const { sql, staff } = shop
  const { changes } = sql.run`
    update departments set removed = 0 where id = (
      select id from departments
      where store_id = ${staff.store_id} and removed = 1 and name = ${name} and type = ${type} and level <= ${staff.level}
      order by level desc, id desc limit 1)`
  if (changes) return
  const shared = sql.all<{ router: string }>`
    with positions as (
      select id, type = ${type} and level = ${levels.staff} as plain from departments
      where store_id = ${staff.store_id} and removed = 0),
    alike as (select id from positions where plain = (select max(plain) from positions))
    select router from grants where department_id in alike
    group by router having count(*) = (select count(*) from alike)`
  const { lastInsertRowid: id } = sql.run`
    insert into departments (store_id, name, type, level, began_as)
    values (${staff.store_id}, ${name}, ${type}, ${level}, ${name})`
  for (const router of new Set([...grantsOf(shop, null), ...shared.map(({ router }) => router)]))
    sql.run`insert into grants values (${id}, ${router})`
}

export function deletePosition(shop: StaffedShop, id: number) {
  const { sql, staff } = shop
  if (findPosition(shop, id).level > staff.level) refuse('不能删除比自己更高的职位')
  const people = sql.all<{ name: string }>`
    select name from staff join accounts on accounts.id = account_id where department_id = ${id} order by account_id`
  if (people.length) refuse(`该职位还有${people.length}名员工（${firstFew(people)}），不能删除`)
  sql.run`update departments set removed = 1 where id = ${id}`
  return endRules(shop, { department_id: id })
}

/** A store without an owner could never be given one again. */
export function ensureOwner({ sql, staff }: StaffedShop) {
  const owner = sql.get`
    select 1 from staff join departments on departments.id = department_id
    where staff.store_id = ${staff.store_id} and level >= ${levels.owner}`
  if (!owner) refuse('至少要保留一位老板')
}
