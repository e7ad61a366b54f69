import { orderType, paymentScheme, tableStatus, type OrderType } from '#contract/codes.ts'
import type { Table } from '#contract/tables.ts'
import { refuse, refuseGone } from '../refusal.ts'
import { toYuan } from '../money.ts'
import { due } from '../payments/due.ts'
import { endAuthorization } from '../payments/order-coupons.ts'
import { billChanged } from '../payments/bill-changed.ts'
import { depositOf } from '../payments/ledger.ts'
import { closeCard } from '../payments/order-member.ts'
import type { StaffedShop } from '../shop.ts'
import { dropDrafts } from '../orders/drafts.ts'
import { whyClosed } from '../orders/lines.ts'
import { findOrder, orderById, type Stage } from '../orders/orders.ts'
import { bookings } from './expected.ts'
import { ensureSeats, moveReservation } from './reservations.ts'
import { warnOfParties, willHaveLeft } from './tables-left.ts'
import { tellMove } from './tickets.ts'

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
    select order_id, sum(amount) as amount, count(*) filter (where not draft and not ended) as dishes,
      -- Where guests pay first, and owe nothing but what waits for its payment
      iif(payment_scheme = ${paymentScheme.first} and (settle_time is not null
          or max(draft) and not max(not draft and vip is null and hundredths > 0)),
        sum(to_come or draft), 0) as unserved,
      json_group_array(iif(ended, 0, for_table_id)) filter (where for_table_id is not null) as own
    from order_lines join orders on orders.id = order_id
    where order_id in (select order_id from tables where store_id = ${staff.store_id})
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
    // Of several tables each has its own meal, and nothing once that was taken back. The last one
    // stands for all that is left.
    const isShared = own.length > 0 && rows.some((other) => other.order_id === order_id && other.id !== id)
    const dishes = isShared ? own.filter((table) => table === id).length : order.dishes
    // Whoever wants to close a table while a payment waits reads why that takes a moment.
    const mayClose = () => [undefined, paymentWaits].includes(whyKept(shop, order_id!, id))
    const closable = status === tableStatus.inUse && !dishes && mayClose()
    // Nothing was made yet, but a part of it is paid, and goes back to them.
    const hasAhead = !dishes && !closable && !isShared && unserved > 0 && hasPaid(shop, order_id!)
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
      unserved: status === tableStatus.inUse && (dishes || hasAhead) ? unserved : 0,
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

export function findEmpty(shop: StaffedShop, id: number, taken = '已占用，请换一桌') {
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

/**
 * The guests move, and their order with all that hangs on it moves along. Of those who are still to
 * come, `order_sn` names it. Tells its id.
 */
export function changeTable(shop: StaffedShop, from: number, to: number, order_sn = '') {
  const { sql } = shop
  if (!to) refuse('请选择桌台')
  const reserved = order_sn && findOrder(shop, order_sn)
  if (reserved && reserved.stage === 'reserved') {
    moveReservation(shop, reserved.id, to)
    return reserved.id
  }
  const order = orderAt(shop, from, order_sn)
  const closed = whyClosed(shop, order)
  if (closed) refuse(closed)
  const table = findEmpty(shop, to)
  sql.run`update tables set order_id = null where id = ${from}`
  sql.run`update tables set order_id = ${order.id} where id = ${to}`
  const tables = sql.all<{ id: number }>`select id from tables where order_id = ${order.id}`
  ensureSeats(shop, order.people, ...tables.map(({ id }) => id))
  const { area_id } = table
  if (area_id !== findTable(shop, from).area_id)
    warnOfParties(shop, '换桌', { area_id, tables: [to], start_time: order.start_time! })
  sql.run`update orders set table_id = ${to} where id = ${order.id} and table_id = ${from}`
  sql.run`update order_lines set for_table_id = ${to} where order_id = ${order.id} and for_table_id = ${from}`
  tellMove(shop, orderById(shop, order.id), findTable(shop, from).name, table.name)
  // The member who has paid may have left, and others sit down there.
  if (isPaid(shop, order.id)) closeCard(shop, order.id)
  return order.id
}

/** Whether everything that was ordered so far is paid. */
const isPaid = ({ sql }: StaffedShop, order_id: number) =>
  sql.get<{ isPaid: number }>`
    select count(*) > 0 and count(*) = count(vip) as isPaid from order_lines
    where order_id = ${order_id} and hundredths > 0`!.isPaid > 0

/**
 * Where guests pay first they may leave without what they still wait for, or haven't paid for yet: whoever clears their
 * table has agreed to so many dishes, and not to what a colleague has ordered since.
 */
export function clearTable(shop: StaffedShop, id: number, order_sn = '', agreed = 0) {
  const table = findTable(shop, id)
  const status = statusOf(table)
  if (status === tableStatus.empty) refuse(`${table.name}是空台，无需清台`)
  if (status === tableStatus.locked) refuse(`${table.name}已锁台，请先解锁`)
  if (status === tableStatus.inUse) {
    const { unserved } = tableMap(shop).find((other) => other.id === id)!
    if (table.stage !== 'paid' && !unserved) refuse(`${table.name}还未结账，不能清台`)
    if (!agreed) refuse(`${table.name}还有菜未上，不能清台`)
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

/** A deposit that nothing was ordered for goes back. */
const hasPaid = (shop: StaffedShop, order_id: number) => due(shop, order_id).received > depositOf(shop, order_id)

const paymentWaits = '有一笔收款未完成，请稍后关台'

/** Why guests can't just leave a table; nothing where they can. */
function whyKept(shop: StaffedShop, order_id: number, id: number) {
  const { sql, now } = shop
  const { isOneOfSeveral } = sql.get<{ isOneOfSeveral: number }>`
    select exists (select 1 from tables where order_id = ${order_id} and id <> ${id})
      and exists (select 1 from order_lines where order_id = ${order_id} and for_table_id = ${id})
      and not exists (select 1 from order_lines where order_id = ${order_id} and for_table_id = ${id} and not ended)
      as isOneOfSeveral`!
  if (isOneOfSeveral) return
  if (sql.get`select 1 from order_lines where order_id = ${order_id} and draft = 0 and not ended`)
    return '已有菜下单，退菜后才能关台'
  if (hasPaid(shop, order_id)) return '已收过款，请结账后清台'
  // For three minutes: a payment service that says nothing keeps no table, and what still comes in goes back.
  if (sql.get`select 1 from payments where order_id = ${order_id} and status = 0 and create_time > ${now() - 180}`)
    return paymentWaits
}

/** The table is free for the next guests; an order ends when it leaves its last table. */
function leave(shop: StaffedShop, id: number, order_id: number) {
  const { sql, now } = shop
  sql.run`update tables set order_id = null where id = ${id}`
  if (sql.get`select 1 from tables where order_id = ${order_id}`) {
    // The others pay for nothing that these guests go without.
    dropDrafts(shop, order_id, id)
    return billChanged(shop, order_id)
  }
  // Without them all may be paid, which closes the bill; what is left of a deposit goes back once they have gone.
  dropDrafts(shop, order_id)
  billChanged(shop, order_id)
  sql.run`update orders set close_time = ${now()} where id = ${order_id}`
  endAuthorization(shop, order_id)
  billChanged(shop, order_id)
}
