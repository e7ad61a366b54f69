import type { Area } from '#contract/tables.ts'
import { firstFew, nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

export const areasOf = ({ sql, staff }: StaffedShop) =>
  sql.all<Area>`select id, name, store_id from areas where store_id = ${staff.store_id} and removed = 0 order by id`

export function saveArea(shop: StaffedShop, id: number, typed: string) {
  const { sql, staff } = shop
  const name = nameFrom(typed, '区域名称')
  if (areasOf(shop).some((other) => other.name === name && other.id !== id)) refuse('已有同名的区域')
  if (id) findArea(shop, id)
  if (id) sql.run`update areas set name = ${name} where id = ${id}`
  else sql.run`insert into areas (store_id, name) values (${staff.store_id}, ${name})`
}

export function deleteArea(shop: StaffedShop, id: number) {
  const { sql } = shop
  findArea(shop, id)
  const tables = sql.all<{ name: string }>`select name from tables where area_id = ${id} and removed = 0 order by id`
  if (tables.length) refuse(`该区域还有${tables.length}张桌台（${firstFew(tables)}），不能删除`)
  sql.run`update areas set removed = 1 where id = ${id}`
}

export const findArea = (shop: StaffedShop, id: number) =>
  areasOf(shop).find((area) => area.id === id) ?? refuseGone('区域')
