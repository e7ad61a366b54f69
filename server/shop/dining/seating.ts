import { lineStatus, orderType, reservationType, type OrderType } from '#contract/codes.ts'
import dayjs from 'dayjs'
import { nextDay } from '../days.ts'
import { tell } from '../listener.ts'
import { placeLines } from '../orders/lines.ts'
import { createOrder, findOrder, keepServer, orderById } from '../orders/orders.ts'
import { takeReserved } from '../orders/portions.ts'
import { billChanged } from '../payments/bill-changed.ts'
import { closeCard } from '../payments/order-member.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { reservationsAt, tablesOf, type Reservation } from './expected.ts'
import { ensureSeats } from './reservations.ts'
import { findEmpty } from './tables.ts'
import { warnOfParties } from './tables-left.ts'

function seat(shop: StaffedShop, order_id: number, table_ids: number[], type: OrderType) {
  const { sql, now, staff } = shop
  for (const id of table_ids) sql.run`update tables set order_id = ${order_id} where id = ${id}`
  sql.run`
    update orders set start_time = ${now()}, type = ${type}, table_id = ${table_ids[0]!}, employee_id = ${staff.id}
    where id = ${order_id}`
  // The code that was shown ahead was for the deposit.
  closeCard(shop, order_id)
}

export function openTable(shop: StaffedShop, { id, number, desc = '' }: { id: number; number: number; desc?: string }) {
  if (!number) refuse('请输入用餐人数')
  const table = findEmpty(shop, id)
  if (reservationsAt(shop, shop.now()).some(({ table_id }) => table_id === id))
    refuse(`${table.name}已有预约，请换一桌`)
  ensureSeats(shop, number, id)
  warnOfParties(shop, '开台', { area_id: table.area_id, tables: [id] })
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

interface Booking extends Pick<Reservation, 'type' | 'table_id' | 'appoint_time' | 'standard_id' | 'standard'> {
  standard_name: string
  standard_sides: string
}

/** The guests who reserved have come. */
export function startReservation(shop: StaffedShop, arrival: Arrival) {
  const { order_sn, num = 0, is_wait = false, remark = '', agreed = false } = arrival
  const { sql, now } = shop
  const order = findOrder(shop, order_sn)
  const reservation = sql.get<Booking>`
    select type, table_id, appoint_time, standard_id, standard, standard_name, standard_sides
    from reservations where order_id = ${order.id}`
  if (!reservation || order.stage === 'cleared') refuseGone('预约', '已结束')
  if (order.stage !== 'reserved') refuse('该预约已开台，请返回桌台')
  const day = dayjs.unix(reservation.appoint_time)
  if (!agreed && reservation.appoint_time >= nextDay(dayjs.unix(now())))
    refuse(`预约日期是${day.format('M月D日')}，请核对`)

  const { id, area_id, name } = findEmpty(shop, reservation.table_id, '还有客人，请先换桌或清台')
  // Guests who come hours early don't take the table from those who are due before them.
  const isBefore = (other: Reservation) => other.table_id === id && other.appoint_time < reservation.appoint_time
  const expected = reservationsAt(shop, now())
  if (expected.some(isBefore)) refuse(`${name}有更早的预约，请换一桌`)
  const tables = [id]
  if (reservation.type === reservationType.banquet) {
    if (!num) refuse('请输入开台数量')
    tables.push(...neighbours(shop, id, area_id, num - 1))
  }
  // What is kept for them at this hour takes nothing from others.
  const own = expected.find(({ order_id }) => order_id === order.id)
  if (!own || tables.length > tablesOf(own)) warnOfParties(shop, '开台', { area_id, tables, own: order.id })
  if (reservation.type === reservationType.table) {
    seat(shop, order.id, [id], orderType.table)
  } else {
    seat(shop, order.id, tables, num > 1 ? orderType.banquet : orderType.table)
    // Banquets are reserved by the table: the guests are counted by the seats.
    sql.run`
      update orders set people = (select sum(people) from tables where order_id = ${order.id}) where id = ${order.id}`
    // What is said as they begin counts for what they ordered ahead, too.
    sql.run`
      update order_lines set remark = trim(remark || ' ' || ${remark}), status = iif(${Number(is_wait)}, ${lineStatus.waiting}, status)
      where order_id = ${order.id} and not ended`
    const { standard_id, standard: price, standard_name: name, standard_sides: sides } = reservation
    const meal = { id: standard_id, num: 1, is_wait, remark: [remark] }
    placeLines(
      shop,
      orderById(shop, order.id),
      tables.map((table_id) => ({ ...meal, agreed: { table_id, name, price, sides } })),
    )
  }
  takeReserved(shop, order.id)
  // Of a dish that was ordered ahead all counts for the day of the meal, also if it was paid or taken back before. It
  // is made by the station that makes it by now.
  sql.run`
    update order_lines set create_time = ${now()},
      status = iif(status <> ${lineStatus.reserved}, status, iif(gift, ${lineStatus.gift}, ${lineStatus.ordered})),
      stall_id = iif(ended, order_lines.stall_id, dishes.stall_id)
    from dishes where dishes.id = dish_id and order_id = ${order.id}`
  billChanged(shop, order.id)
  // What they have paid for ahead is somebody's business from now on.
  if (sql.get`select 1 from sold_lines where order_id = ${order.id}`) {
    keepServer(shop, order.id)
    tell(shop, 'settled', order.id)
  }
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
