import { salaryModel } from '#contract/codes.ts'
import type { Stall } from '#contract/kitchen.ts'
import { firstFew, nameFrom } from '../names.ts'
import { endRules } from '../people/ending-rules.ts'
import { basePay } from '../people/salary.ts'
import { staffOf } from '../people/staff.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

export const stationsOf = ({ sql, staff }: StaffedShop) =>
  sql.all<Stall>`
    select id, name, store_id, salary_model from stalls
    where store_id = ${staff.store_id} and removed = 0 order by id`

interface Station {
  id: number
  name: string
  salary_model: 0 | 1
}

/** Tells who keeps a base pay though the station has none any more: what somebody earns is agreed in their file. */
export function saveStation(shop: StaffedShop, { id, salary_model, ...typed }: Station) {
  const { sql, staff, now } = shop
  const name = nameFrom(typed.name, '档口名称')
  if (stationsOf(shop).some((other) => other.name === name && other.id !== id)) refuse('已有同名的档口')
  if (!id) {
    sql.run`insert into stalls (store_id, name, salary_model) values (${staff.store_id}, ${name}, ${salary_model})`
    return ''
  }
  const before = findStation(shop, id)
  sql.run`update stalls set name = ${name}, salary_model = ${salary_model} where id = ${id}`
  if (salary_model === before.salary_model || salary_model === salaryModel.with) return ''
  const cooks = staffOf(shop, { department_type: '', locked: false, stall_id: id, name: '', phone: '' })
  const paid = cooks.filter((cook) => basePay(shop, cook.id, now()))
  return paid.length ? `${firstFew(paid)}仍有底薪，请在员工档案的“岗位权限”中修改` : ''
}

export function deleteStation(shop: StaffedShop, id: number) {
  const { sql } = shop
  findStation(shop, id)
  const dishes = sql.all<{ name: string }>`select name from dishes where stall_id = ${id} and removed = 0 order by id`
  if (dishes.length) refuse(`该档口还有${dishes.length}个菜品（${firstFew(dishes)}），不能删除`)
  const people = sql.all<{ name: string }>`
    select name from staff join accounts on accounts.id = account_id where stall_id = ${id} order by account_id`
  if (people.length) refuse(`该档口还有${people.length}名员工（${firstFew(people)}），不能删除`)
  sql.run`update stalls set removed = 1 where id = ${id}`
  return endRules(shop, { stall_id: id })
}

export const findStation = (shop: StaffedShop, id: number) =>
  stationsOf(shop).find((station) => station.id === id) ?? refuseGone('档口')
