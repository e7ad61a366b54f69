/*
 * Keeps the rows of served_tables that tie an account to tables, always within the store of the
 * acting staff. serveTables checks the job and leaveTables settles the orders in progress; both
 * then leave the rewriting to allotTables.
 */
import { departmentType } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { findJobHere } from './files.ts'

/** Replaces the tables that somebody serves. Managers may look after some too; only who cooks can't. */
export function serveTables(shop: StaffedShop, id: number, tables: number[]) {
  // An empty list passes even for a kitchen job, so its tables can still be cleared.
  if (findJobHere(shop, id).department_type === departmentType.kitchen && tables.length) refuse('后厨员工不能负责桌台')
  allotTables(shop, id, tables)
}

/** Nobody serves these tables for them any more; the guests who sit there now stay their business. */
export function leaveTables(shop: StaffedShop, id: number) {
  // Orders at this store's tables that have no server_id, but whose meals row names this person,
  // get the id written in before the rows go.
  const { sql, staff } = shop
  sql.run`
    update orders set server_id = ${id}
    where id in (select order_id from tables where store_id = ${staff.store_id}) and server_id is null
      and (select server_id from meals where meals.id = orders.id) = ${id}`
  allotTables(shop, id, [])
}

export function allotTables({ sql, staff }: StaffedShop, id: number, tables: number[]) {
  sql.run`
    delete from served_tables
    where account_id = ${id} and table_id in (select id from tables where store_id = ${staff.store_id})`
  // Ids of removed tables or other stores drop out silently, and repeats count once: [3, 3, 9]
  // with 9 removed leaves one row, for 3.
  sql.run`
    insert into served_tables (table_id, account_id)
    select id, ${id} from tables
    where store_id = ${staff.store_id} and removed = 0 and id in (select value from json_each(${JSON.stringify(tables)}))`
}

export const tablesServedBy = ({ sql, staff }: StaffedShop, id: number) =>
  sql.all<{ id: number; name: string; area_name: string }>`
    select tables.id, tables.name, areas.name as area_name
    from served_tables join tables on tables.id = table_id join areas on areas.id = area_id
    where account_id = ${id} and tables.store_id = ${staff.store_id} order by tables.id`

export const tablesForm = (shop: StaffedShop, id: number) => ({ table: tablesServedBy(shop, id).map(({ id }) => id) })
