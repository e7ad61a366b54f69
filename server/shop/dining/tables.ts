import {
  lineStatus,
  orderType,
  reservationType,
  tableStatus,
  type OrderType,
  type ReservationType,
} from '#contract/codes.ts'
import type { Table } from '#contract/tables.ts'
import dayjs from 'dayjs'
import { refuse, refuseGone } from '../refusal.ts'
import { nextDay } from '../days.ts'
import { toYuan } from '../money.ts'
import { due } from '../payments/due.ts'
import { endAuthorization } from '../payments/order-coupons.ts'
import { billChanged } from '../payments/bill-changed.ts'
import { depositOf } from '../payments/ledger.ts'
import { closeCard } from '../payments/order-member.ts'
import type { StaffedShop } from '../shop.ts'
import { dropDrafts } from '../orders/drafts.ts'
import { placeLines, whyClosed } from '../orders/lines.ts'
import { createOrder, findOrder, orderById, type Stage } from '../orders/orders.ts'
import {
  bookings,
  ensureSeats,
  moveReservation,
  reservationsAt,
  willHaveLeft,
  type Reservation,
} from './reservations.ts'

interface TableRow {
  id: number
  name: string
  people: number
  area_id: number
  locked: number
  order_id: number | null
  order_sn: string | null
  type: OrderType | null
  start_time: number | null
  stage: Stage | null
}

export function statusOf({ locked, order_id, stage }: Pick<TableRow, 'locked' | 'order_id' | 'stage'>) {
  if (locked) return tableStatus.locked
  if (!order_id) return tableStatus.empty
  return stage === 'leaving' ? tableStatus.toClear : tableStatus.inUse
}

/** All tables of the store as they stand, or as they will be at a later time. */
export function tableMap(shop: StaffedShop, time?: number): Table[] {
  const { sql, staff, now } = shop
  const rows = sql.all<TableRow & { area_name: string }>`
    select tables.id, tables.name, tables.people, area_id, areas.name as area_name, locked,
      tables.order_id, order_sn, type, start_time, stage
    from tables join areas on areas.id = area_id
    left join orders on orders.id = tables.order_id left join order_stages on order_stages.order_id = tables.order_id
    where tables.store_id = ${staff.store_id} and tables.removed = 0 order by tables.id`
  const sums = sql.all<{ order_id: number; amount: number; dishes: number; unserved: number; own: string }>`
    select order_id, sum(amount) as amount, count(*) filter (where not ended) as dishes,
      count(*) filter (where not ended and not on_table) as unserved,
      json_group_array(iif(ended, 0, for_table_id)) filter (where for_table_id is not null) as own
    from order_lines
    where draft = 0 and order_id in (select order_id from tables where store_id = ${staff.store_id})
    group by order_id`
  const ordered = new Map(
    sums.map(({ order_id, own, ...sum }) => [order_id, { ...sum, own: JSON.parse(own) as number[] }]),
  )
  const bookingOf = bookings(shop, time)

  return rows.map((row) => {
    const booking = bookingOf(row.id)
    let status = statusOf(row)
    // At its hour a table belongs to whoever reserved it, even if others still sit there.
    if (row.order_id && time && (booking.booked || willHaveLeft(row, status === tableStatus.toClear, time, now()))) {
      row.order_id = row.order_sn = null
      status = statusOf(row)
    }
    const { id, name, people, area_name, order_id } = row
    const order_sn = row.order_sn ?? ''
    const nothing = { amount: 0, dishes: 0, unserved: 0, own: [] }
    const { amount, own, unserved, ...order } = ordered.get(order_id ?? 0) ?? nothing
    // Of several tables each has its own meal, and nothing once that was taken back.
    const dishes = own.length ? own.filter((table) => table === id).length : order.dishes
    const closable = status === tableStatus.inUse && !dishes && !whyKept(shop, order_id!, id)
    return {
      id,
      name,
      people,
      area_name,
      status,
      amount: toYuan(amount),
      dishes,
      closable,
      deposit: closable ? toYuan(depositOf(shop, order_id!)) : 0,
      unserved: dishes && status === tableStatus.inUse && row.stage === 'paid' ? unserved : 0,
      order_sn,
      merge_sn: row.type === orderType.banquet ? order_sn : '',
      booked: booking.booked,
      next_guests: booking.next_guests,
    }
  })
}

const findTable = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<TableRow>`
    select tables.id, tables.name, tables.people, area_id, locked,
      tables.order_id, order_sn, type, start_time, stage
    from tables
    left join orders on orders.id = tables.order_id left join order_stages on order_stages.order_id = tables.order_id
    where tables.id = ${id} and tables.store_id = ${staff.store_id} and removed = 0` ?? refuseGone('桌台')

function findEmpty(shop: StaffedShop, id: number, taken = '已占用，请换一桌') {
  const table = findTable(shop, id)
  if (table.locked) refuse(`${table.name}已锁台`)
  if (table.order_id) refuse(table.name + taken)
  return table
}

/** The order of a table that guests sit at; with `order_sn` only if they are still those that the phone shows. */
export function orderAt(shop: StaffedShop, table_id: number, order_sn = '') {
  const { order_id, name } = findTable(shop, table_id)
  const order = order_id ? orderById(shop, order_id) : refuse(`${name}没有订单`)
  if (order_sn && order.order_sn !== order_sn) refuse('客人已换桌或离店，请返回重选')
  return order
}

function seat(shop: StaffedShop, order_id: number, table_ids: number[], type: OrderType) {
  const { sql, now } = shop
  for (const id of table_ids) sql.run`update tables set order_id = ${order_id} where id = ${id}`
  sql.run`
    update orders set start_time = ${now()}, type = ${type}, table_id = ${table_ids[0]!} where id = ${order_id}`
  // The code that was shown ahead was for the deposit.
  closeCard(shop, order_id)
}

export function openTable(shop: StaffedShop, { id, number, desc = '' }: { id: number; number: number; desc?: string }) {
  if (!number) refuse('请输入用餐人数')
  const table = findEmpty(shop, id)
  if (reservationsAt(shop, shop.now()).some(({ table_id }) => table_id === id))
    refuse(`${table.name}已有预约，请换一桌`)
  ensureSeats(shop, number, id)
  const order = createOrder(shop, { type: orderType.table, people: number, desc })
  seat(shop, order.id, [id], orderType.table)
  return order
}

interface Arrival {
  order_sn: string
  /** Of a banquet: how many tables to open, and whether its dishes wait for a call */
  num?: number
  is_wait?: boolean
  remark?: string
  /** Days before they were expected */
  agreed?: boolean
}

/** The guests who reserved have come. */
export function startReservation(shop: StaffedShop, arrival: Arrival) {
  const { order_sn, num = 0, is_wait = false, remark = '', agreed = false } = arrival
  const { sql } = shop
  const order = findOrder(shop, order_sn)
  const reservation = sql.get<{
    type: ReservationType
    table_id: number
    appoint_time: number
    standard_id: number
    standard: number
  }>`select type, table_id, appoint_time, standard_id, standard from reservations where order_id = ${order.id}`
  if (!reservation || order.stage === 'cleared') refuseGone('预约', '已结束')
  if (order.stage !== 'reserved') refuse('该预约已开台，请返回桌台')
  const day = dayjs.unix(reservation.appoint_time)
  if (!agreed && reservation.appoint_time >= nextDay(dayjs.unix(shop.now())))
    refuse(`预约日期是${day.format('M月D日')}，请核对`)

  const { id, area_id, name } = findEmpty(shop, reservation.table_id, '还有客人，请先换桌或清台')
  // Guests who come hours early don't take the table from those who are due before them.
  const isBefore = (other: Reservation) => other.table_id === id && other.appoint_time < reservation.appoint_time
  if (reservationsAt(shop, shop.now()).some(isBefore)) refuse(`${name}有更早的预约，请换一桌`)
  if (reservation.type === reservationType.table) {
    seat(shop, order.id, [id], orderType.table)
  } else {
    if (!num) refuse('请输入开台数量')
    const tables = [id, ...neighbours(shop, id, area_id, num - 1)]
    seat(shop, order.id, tables, num > 1 ? orderType.banquet : orderType.table)
    // Banquets are reserved by the table: the guests are counted by the seats.
    sql.run`
      update orders set people = (select sum(people) from tables where order_id = ${order.id}) where id = ${order.id}`
    const { standard_id, standard } = reservation
    const meal = { id: standard_id, num: 1, is_wait, remark: [remark], price: standard }
    placeLines(
      shop,
      orderById(shop, order.id),
      tables.map((table_id) => ({ ...meal, table_id })),
    )
  }
  sql.run`
    update order_lines set status = iif(gift, ${lineStatus.gift}, ${lineStatus.ordered})
    where order_id = ${order.id} and status = ${lineStatus.reserved}`
  billChanged(shop, order.id)
  return order
}

/** The nearest other tables of the area that nobody sits at or has reserved. */
function neighbours(shop: StaffedShop, id: number, area_id: number, count: number) {
  const reserved = new Set(reservationsAt(shop, shop.now()).map(({ table_id }) => table_id))
  const free = shop.sql.all<{ id: number }>`
      select id from tables where area_id = ${area_id} and id <> ${id} and locked = 0 and removed = 0 and order_id is null
      order by abs(id - ${id}), id`.filter((table) => !reserved.has(table.id))
  if (free.length < count) refuse(`本区只剩${free.length + 1}张空桌`)
  return free.slice(0, count).map((table) => table.id)
}

/** The guests move, and their order with all that hangs on it moves along. Of those who are still to come it names the order. */
export function changeTable(shop: StaffedShop, from: number, to: number, order_sn = '') {
  const { sql } = shop
  if (!to) refuse('请选择桌台')
  const reserved = order_sn && findOrder(shop, order_sn)
  if (reserved && reserved.stage === 'reserved') return moveReservation(shop, reserved.id, to)
  const order = orderAt(shop, from, order_sn)
  const closed = whyClosed(shop, order)
  if (closed) refuse(closed)
  findEmpty(shop, to)
  sql.run`update tables set order_id = null where id = ${from}`
  sql.run`update tables set order_id = ${order.id} where id = ${to}`
  const tables = sql.all<{ id: number }>`select id from tables where order_id = ${order.id}`
  ensureSeats(shop, order.people, ...tables.map(({ id }) => id))
  sql.run`update orders set table_id = ${to} where id = ${order.id} and table_id = ${from}`
  sql.run`update order_lines set for_table_id = ${to} where order_id = ${order.id} and for_table_id = ${from}`
  // The member who has paid may have left, and others sit down there.
  if (isPaid(shop, order.id)) closeCard(shop, order.id)
}

/** Whether everything that was ordered so far is paid. */
const isPaid = ({ sql }: StaffedShop, order_id: number) =>
  sql.get<{ isPaid: number }>`
    select count(*) > 0 and count(*) = count(vip) as isPaid from order_lines
    where order_id = ${order_id} and hundredths > 0`!.isPaid > 0

/**
 * Where guests pay first they may leave without what they still wait for: whoever clears their table has agreed to so many
 * dishes, and not to what a colleague has ordered since.
 */
export function clearTable(shop: StaffedShop, id: number, order_sn = '', agreed = 0) {
  const table = findTable(shop, id)
  const status = statusOf(table)
  if (status === tableStatus.empty) refuse(`${table.name}是空台，无需清台`)
  if (status === tableStatus.locked) refuse(`${table.name}已锁台，请先解锁`)
  if (status === tableStatus.inUse) {
    if (table.stage !== 'paid') refuse(`${table.name}还未结账，不能清台`)
    if (!agreed) refuse(`${table.name}还有菜未上，不能清台`)
    const { unserved } = tableMap(shop).find((other) => other.id === id)!
    if (unserved > agreed) refuse(`${table.name}现有${unserved}道菜未上，请重新确认`)
  }
  leave(shop, id, orderAt(shop, id, order_sn).id)
}

/** For guests who leave before anything was ordered or paid. Of several tables the others go on, with their guests. */
export function closeTable(shop: StaffedShop, id: number, order_sn = '') {
  const order = orderAt(shop, id, order_sn)
  if (findTable(shop, id).locked) refuse('该桌台已锁台')
  const kept = whyKept(shop, order.id, id)
  if (kept) refuse(kept)
  leave(shop, id, order.id)
  shop.sql.run`
    update orders set (people, table_id) = (
      select sum(people), iif(max(id = orders.table_id), orders.table_id, min(id)) from tables where order_id = orders.id)
    where id = ${order.id} and settle_time is null and close_time is null`
}

/** Why guests can't just leave a table; nothing where they can. */
function whyKept(shop: StaffedShop, order_id: number, id: number) {
  const { sql } = shop
  const { isOneOfSeveral } = sql.get<{ isOneOfSeveral: number }>`
    select exists (select 1 from tables where order_id = ${order_id} and id <> ${id})
      and exists (select 1 from order_lines where order_id = ${order_id} and for_table_id = ${id})
      and not exists (select 1 from order_lines where order_id = ${order_id} and for_table_id = ${id} and not ended)
      as isOneOfSeveral`!
  if (isOneOfSeveral) return
  if (sql.get`select 1 from order_lines where order_id = ${order_id} and draft = 0 and not ended`)
    return '已有菜下单，退菜后才能关台'
  // A deposit that nothing was ordered for goes back.
  if (due(shop, order_id).received > depositOf(shop, order_id)) return '已收过款，请结账后清台'
  if (sql.get`select 1 from payments where order_id = ${order_id} and status = 0`) return '有一笔收款未完成，请稍后关台'
}

/** The table is free for the next guests; an order ends when it leaves its last table. */
function leave(shop: StaffedShop, id: number, order_id: number) {
  const { sql, now } = shop
  sql.run`update tables set order_id = null where id = ${id}`
  if (sql.get`select 1 from tables where order_id = ${order_id}`) return
  dropDrafts(shop, order_id)
  sql.run`update orders set close_time = ${now()} where id = ${order_id}`
  endAuthorization(shop, order_id)
  billChanged(shop, order_id)
}
