/*
 * Lists, saves and removes the tables of the acting staff's store. Changes to an existing table go
 * through findTable, which refuses one that is removed or belongs elsewhere. Moving a table to
 * another area and deleting it both ask partyThatNeeds first, since either takes it out of its
 * area.
 */
import dayjs from 'dayjs'
import type { SeatedTable } from '#contract/places.ts'
import { guestsOf } from '../dining/expected.ts'
import { partyThatNeeds } from '../dining/tables-left.ts'
import { firstFew, nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { findArea } from './areas.ts'

export function tablesByArea({ sql, staff }: StaffedShop) {
  const tables = sql.all<SeatedTable>`
    select id, name, people, area_id as dining_type, store_id, compartment from tables
    where store_id = ${staff.store_id} and removed = 0 order by id`
  const areas: Record<number, { data: SeatedTable[] }> = {}
  // The first table of an area creates its entry, so an area without tables has no key here.
  for (const table of tables) (areas[table.dining_type] ??= { data: [] }).data.push(table)
  return areas
}

/**
 * `dining_type` carries the area's id, stored as area_id; an id of 0 asks for a new table.
 */
interface TableForm {
  id: number
  name: string
  people?: number
  dining_type: number
  compartment: 0 | 2
}

export function saveTable(shop: StaffedShop, { id, people, dining_type, compartment, ...typed }: TableForm) {
  const { sql, staff } = shop
  const name = nameFrom(typed.name, '桌位名称', 6)
  if (!people) return refuse('请输入桌位容纳人数')
  findArea(shop, dining_type)
  // Names need to differ only within an area, and a table being edited doesn't clash with itself.
  if (sql.get`select 1 from tables where area_id = ${dining_type} and name = ${name} and removed = 0 and id <> ${id}`)
    refuse('该区域已有同名的桌位')
  if (!id) {
    sql.run`
      insert into tables (store_id, area_id, name, people, compartment)
      values (${staff.store_id}, ${dining_type}, ${name}, ${people}, ${compartment})`
    return
  }
  // This lookup has to come before the update, which filters by id alone and would otherwise reach
  // other stores' tables.
  const { dining_type: area_id } = findTable(shop, id)
  const party = dining_type !== area_id && partyThatNeeds(shop, { id, area_id })
  if (party) refuse(`${party}，不能换区域`)
  sql.run`
    update tables set area_id = ${dining_type}, name = ${name}, people = ${people}, compartment = ${compartment}
    where id = ${id}`
}

export const findTable = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<TableForm & { people: number; order_id: number | null }>`
    select id, name, people, area_id as dining_type, compartment, order_id from tables
    where id = ${id} and store_id = ${staff.store_id} and removed = 0` ?? refuseGone('桌位')

export function deleteTable(shop: StaffedShop, id: number) {
  const { sql } = shop
  const { order_id, dining_type: area_id } = findTable(shop, id)
  if (order_id) refuse('该桌位正在使用，不能删除')
  // firstFew reads `name`, so the time of each booking is put in front of the guest's name there.
  const guests = guestsOf(shop, id).map(({ appoint_time, name }) => ({
    name: `${dayjs.unix(appoint_time).format('M月D日HH:mm')}${name}`,
  }))
  if (guests.length) refuse(`该桌位还有预约（${firstFew(guests)}），不能删除`)
  const party = partyThatNeeds(shop, { id, area_id })
  if (party) refuse(`${party}，不能删除`)
  // The row stays, only marked, while its links to the people serving it are deleted.
  sql.run`update tables set removed = 1 where id = ${id}`
  sql.run`delete from served_tables where table_id = ${id}`
}
