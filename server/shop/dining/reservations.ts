import { lineStatus, orderType, reservationType } from '#contract/codes.ts'
import { plainPhone } from '#contract/rules/phone.ts'
import dayjs from 'dayjs'
import type { Booked, MealStandard } from '#contract/tables.ts'
import { refuse, refuseChoice, refuseGone } from '../refusal.ts'
import { settings } from '../../settings.ts'
import { nextDay } from '../days.ts'
import { toYuan } from '../money.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { withdrawDraft } from '../orders/drafts.ts'
import { returnPortions } from '../orders/portions.ts'
import { createOrder, type OrderRow } from '../orders/orders.ts'
import { billChanged } from '../payments/bill-changed.ts'
import { due } from '../payments/due.ts'

/** A mobile number has eleven digits: one more or less is a slip, and nobody could be called. */
const callable = /^(1[3-9]\d{9}|(?!1[3-9])\d{5,20})$/
/** Fen: more than any party pays ahead, and less than a phone number typed into the wrong field. */
const mostDeposit = 50_000_00

/** How long a party keeps its table, and how long a reserved table waits for guests who are late. */
const mealTime = settings.mealMinutes * 60
const patience = settings.lateMinutes * 60

export interface Reservation extends Omit<Booked, 'date' | 'time' | 'deposit_due'> {
  order_id: number
  table_id: number
  area_id: number
}

/**
 * Reservations of the store between two times whose guests never sat down, the earliest first. The cross join keeps the
 * database from starting with the orders: there are many, and few reservations.
 */
const unseated = ({ sql, staff }: StaffedShop, from: number, to: number) =>
  sql.all<Reservation>`
    select reservations.order_id, order_sn, reservations.type, reservations.table_id, area_id, appoint_time, reservations.name, phone,
      reservations.people, "desc", book_type, coalesce(standard_id, 0) as standard_id, standard, prepare_number, deposit,
      (select coalesce(sum(amount), 0) from money_received where order_id = orders.id and deposit = 1) as deposit_paid
    from reservations
    cross join orders on orders.id = reservations.order_id and start_time is null and close_time is null
    join tables on tables.id = reservations.table_id
    where orders.store_id = ${staff.store_id} and appoint_time > ${from} and appoint_time < ${to}
    order by appoint_time, reservations.order_id`

/** Those whose guests are expected: the table is kept for them. */
const expected = (shop: StaffedShop, from: number, to: number) =>
  unseated(shop, Math.max(from, shop.now() - patience), to)

/** Those and the ones whose guests are too late: their table was given away, but the deposit they paid is theirs to eat. */
const expectedOrOwed = (shop: StaffedShop, from: number, to: number) =>
  unseated(shop, from, to).filter(
    ({ appoint_time, deposit_paid }) => appoint_time > shop.now() - patience || deposit_paid > 0,
  )

/** Those that a party sitting down at this time would run into. */
export const reservationsAt = (shop: StaffedShop, time: number) => expected(shop, time - mealTime, time + mealTime)

/** Whether a table is still needed for guests who reserved it, on any day. */
export const isReserved = (shop: StaffedShop, id: number) =>
  expectedOrOwed(shop, 0, Infinity).some(({ table_id }) => table_id === id)

/** The reservation that keeps each table, now or at another time, and when others expect it later that day. */
export function bookings(shop: StaffedShop, time?: number) {
  const moment = time ?? shop.now()
  const seated = endOfMeal(moment)
  const midnight = nextDay(dayjs.unix(moment))
  const until = Math.max(seated, midnight)
  // Who is late is found at the hour that they had reserved.
  const all = time === undefined ? expected(shop, 0, until) : expectedOrOwed(shop, time - mealTime, until)
  // Of two the one nearest to the hour that was asked for; as things stand, the one that came first.
  const distance = ({ appoint_time }: Reservation) => Math.abs(appoint_time - (time ?? 0))
  return (table_id: number) => {
    const own = all.filter((reservation) => reservation.table_id === table_id)
    const keeping = own.filter(({ appoint_time }) => appoint_time < seated)
    const [booked] = keeping.sort((one, other) => distance(one) - distance(other))
    return {
      booked: booked ? toBooked(shop, booked) : null,
      next_guests: own.find(({ appoint_time }) => appoint_time >= seated)?.appoint_time ?? 0,
    }
  }
}

export function findReservation(shop: StaffedShop, order_sn: string) {
  const { time } = shop.sql.get<{ time: number }>`
    select appoint_time as time from reservations join orders on id = order_id where order_sn = ${order_sn}` ?? {
    time: 0,
  }
  const then = expectedOrOwed(shop, time - 1, time + 1)
  return then.find((reservation) => reservation.order_sn === order_sn) ?? refuseGone('预约', '已结束')
}

export const toBooked = (
  shop: StaffedShop,
  { order_id, table_id: _table, area_id: _area, ...reservation }: Reservation,
): Booked => {
  const appointed = dayjs.unix(reservation.appoint_time)
  const unpaid = Math.max(reservation.deposit - reservation.deposit_paid, 0)
  return {
    ...reservation,
    date: appointed.format('YYYY-MM-DD'),
    time: appointed.format('HH:mm'),
    standard: toYuan(reservation.standard),
    deposit: toYuan(reservation.deposit),
    deposit_paid: toYuan(reservation.deposit_paid),
    deposit_due: toYuan(unpaid && Math.min(unpaid, due(shop, order_id).due)),
  }
}

const endOfMeal = (start_time: number) => start_time + mealTime

/** Whether those who sit at a table now, or are about to leave it, will have left by a later time. */
export const willHaveLeft = (
  { start_time }: { start_time: number | null },
  leaving: boolean,
  time: number,
  now: number,
) => time > now && (leaving || time >= endOfMeal(start_time ?? 0))

interface ReservationRequest {
  room_id: number
  name: string
  phone: string
  date: string
  time: string
  people: number
  book_type: 0 | 1
  guarantee_deposit: number
  desc: string
  /** Of a banquet */
  standard_id?: number
  standard?: number
  prepare_number?: number
}

export function reserve(shop: StaffedShop, request: ReservationRequest, banquet: boolean) {
  const { sql, now, staff } = shop
  const { room_id, name, phone, people, book_type, guarantee_deposit, desc, prepare_number = 0 } = request
  if (sql.get`select 1 from stores where id = ${staff.store_id} and subscribe_set = 0`) refuse('本店暂不接受预约')
  if (/^(先生|女士)?$/.test(name.trim())) refuse('请输入姓名')
  if (!callable.test(plainPhone(phone))) refuse('请输入正确的联系方式')
  if (!request.date) refuse('请选择预约日期')
  if (!request.time) refuse('请选择预约时间')
  if (!people) refuse(banquet ? '请输入预定桌数' : '请输入预约人数')
  if (guarantee_deposit > mostDeposit) refuse(`押金最多${mostDeposit / 100}元`)
  const appoint_time = dayjs(`${request.date} ${request.time}`).unix()
  if (appoint_time < now()) refuse('预约时间已过，请重新选择')

  const standard = banquet ? mealStandard(shop, request) : undefined
  ensureFree(shop, room_id, appoint_time, banquet ? people + prepare_number : 1)
  if (!banquet) ensureSeats(shop, people, room_id)

  const order = createOrder(shop, { type: orderType.reservation, table_id: room_id, people, desc })
  sql.run`
    insert into reservations
      (order_id, type, table_id, appoint_time, name, phone, people, book_type, standard_id, standard, prepare_number, deposit)
    values (${order.id}, ${Number(banquet)}, ${room_id}, ${appoint_time}, ${name}, ${plainPhone(phone)}, ${people},
      ${book_type}, ${standard?.id ?? null}, ${standard?.price ?? 0}, ${prepare_number}, ${guarantee_deposit})`
  return order
}

/** The chosen set meal, at the price agreed with the guest or at its own. */
function mealStandard(shop: StaffedShop, { standard_id, standard }: ReservationRequest) {
  const standards = mealStandards(shop)
  if (!standards.length) refuse('请先添加规格为“桌”的菜品')
  if (!standard_id) refuse('请选择餐标')
  const { id, price } = standards.find(({ id }) => id === standard_id) ?? refuseChoice('餐标', '已下架')
  return { id, price: standard || price }
}

/** Guests are typed in, and people are paid by their number: a few more than there are seats squeeze in, no crowd. */
export function ensureSeats({ sql }: Shop, guests: number, ...table_ids: number[]) {
  const { names, seats } = sql.get<{ names: string; seats: number }>`
    select group_concat(name, '、') as names, sum(people) as seats from tables
    where id in (select value from json_each(${JSON.stringify(table_ids)}))`!
  if (guests > seats * 2) refuse(`${names}最多坐${seats * 2}人`)
}

interface Place extends Pick<OrderRow, 'start_time' | 'stage'> {
  area_id: number
  locked: number
}

const tablesOf = ({ type, people, prepare_number }: Pick<Reservation, 'type' | 'people' | 'prepare_number'>) =>
  type === reservationType.banquet ? people + prepare_number : 1

/** The table must be free then, and its area must have as many tables left as the party needs. */
function ensureFree(shop: StaffedShop, table_id: number, time: number, needed: number, own = 0) {
  const { sql, staff, now } = shop
  const table =
    sql.get<Place>`
      select area_id, locked, start_time, stage
      from tables left join orders on orders.id = tables.order_id left join order_stages on order_stages.order_id = orders.id
      where tables.id = ${table_id} and tables.store_id = ${staff.store_id} and removed = 0` ?? refuseChoice('桌台')
  if (table.locked) refuse('该桌台已锁台')
  if (table.start_time && !willHaveLeft(table, table.stage === 'leaving', time, now()))
    refuse('该时段仍有客人，请换桌或改时间')

  const others = reservationsAt(shop, time).filter(({ order_id }) => order_id !== own)
  if (others.some((other) => other.table_id === table_id)) refuse('该时段已有预约，请换桌或改时间')
  const { tables } = sql.get<{ tables: number }>`
    select count(*) as tables from tables where area_id = ${table.area_id} and locked = 0 and removed = 0`!
  const taken = others
    .filter(({ area_id }) => area_id === table.area_id)
    .reduce((sum, other) => sum + tablesOf(other), 0)
  if (tables - taken < needed) refuse(`该时段本区只剩${Math.max(tables - taken, 0)}桌`)
}

/** Guests whose table isn't free get another one, and everything else stays as it was reserved. */
export function moveReservation(shop: StaffedShop, order_id: number, to: number) {
  const { sql, now } = shop
  const reservation = sql.get<Pick<Reservation, 'type' | 'people' | 'prepare_number' | 'appoint_time'>>`
    select type, people, prepare_number, appoint_time from reservations where order_id = ${order_id}`!
  const { appoint_time } = reservation
  // Who is due soon may be here already, and sit down at once.
  const times = now() >= appoint_time - mealTime ? [now(), appoint_time] : [appoint_time]
  for (const time of times) ensureFree(shop, to, time, tablesOf(reservation), order_id)
  if (reservation.type === reservationType.table) ensureSeats(shop, reservation.people, to)
  sql.run`update reservations set table_id = ${to} where order_id = ${order_id}`
  sql.run`update orders set table_id = ${to} where id = ${order_id}`
}

interface Missed extends Pick<OrderRow, 'store_id' | 'employee_id'> {
  id: number
  order_id: number
  draft: number
}

/**
 * Guests who reserved and never came leave the dishes that they had ordered ahead to others, but for what they have paid.
 * Asked every minute, the shop looks back for a day; once it starts, for as long as it may have been closed.
 */
export function releaseMissed(shop: Shop, since = shop.now() - patience - 24 * 3600) {
  const { sql } = shop
  const missed = sql.all<Missed>`
    select order_lines.id, orders.id as order_id, store_id, orders.employee_id, draft
    from reservations
    cross join orders on orders.id = reservations.order_id and start_time is null and close_time is null
    join order_lines on order_lines.order_id = orders.id
      and status in (${lineStatus.reserved}, ${lineStatus.waiting}) and vip is null
    where appoint_time between ${since} and ${shop.now() - patience}`
  for (const line of missed) {
    if (line.draft) {
      withdrawDraft(shop, line)
    } else {
      returnPortions(shop, line.id)
      sql.run`update order_lines set status = ${lineStatus.returned} where id = ${line.id}`
    }
  }
  for (const { order_id, store_id, employee_id } of new Map(missed.map((line) => [line.order_id, line])).values())
    billChanged({ ...shop, staff: { id: employee_id, store_id } }, order_id)
}

/** What a banquet can be reserved with: the dishes that are sold by the table, the cheapest first. */
export const mealStandards = ({ sql, staff }: StaffedShop) =>
  sql.all<MealStandard>`
    select id, name, selling_price as price, unit from dishes
    where store_id = ${staff.store_id} and unit = '桌' and is_product = 0 and is_show = 0 and removed = 0
    order by selling_price`
