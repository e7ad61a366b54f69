import type { ChainGroup } from '#contract/stores.ts'
import { firstFew, nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

export const groupsOf = ({ sql }: StaffedShop) =>
  sql.all<ChainGroup>`select id, group_name from store_groups order by id`

export const findGroup = ({ sql }: StaffedShop, id: number) =>
  sql.get<{ name: string }>`select group_name as name from store_groups where id = ${id}` ?? refuseGone('连锁店')

export function saveGroup({ sql }: StaffedShop, id: number, typed: string) {
  const name = nameFrom(typed, '店铺名称')
  if (sql.get`select 1 from store_groups where group_name = ${name} and id <> ${id}`) refuse('已有同名的连锁店')
  if (!id) sql.run`insert into store_groups (group_name) values (${name})`
  else if (!sql.run`update store_groups set group_name = ${name} where id = ${id}`.changes) refuseGone('连锁店')
}

export function deleteGroup({ sql }: StaffedShop, id: number) {
  const stores = sql.all<{ name: string }>`select store_name as name from stores where group_id = ${id} order by id`
  if (stores.length) refuse(`该连锁下还有门店（${firstFew(stores)}），不能删除`)
  if (!sql.run`delete from store_groups where id = ${id}`.changes) refuseGone('连锁店')
}
