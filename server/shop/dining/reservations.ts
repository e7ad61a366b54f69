import { lineStatus, orderType, reservationType } from '#contract/codes.ts'
import { plainPhone } from '#contract/rules/phone.ts'
import dayjs from 'dayjs'
import type { MealStandard } from '#contract/tables.ts'
import { refuse, refuseChoice } from '../refusal.ts'
import { dayBefore, nextDay } from '../days.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { withdrawDraft } from '../orders/drafts.ts'
import { returnPortions } from '../orders/portions.ts'
import { createOrder, type OrderRow } from '../orders/orders.ts'
import { billChanged } from '../payments/bill-changed.ts'
import { depositOf } from '../payments/ledger.ts'
import { endOfMeal, mealTime, patience, reservationsAt, tablesOf, type Reservation } from './expected.ts'
import { tablesAt, willHaveLeft } from './tables-left.ts'

/** A mobile number has eleven digits: one more or less is a slip, and nobody could be called. */
const callable = /^(1[3-9]\d{9}|(?!1[3-9])\d{5,20})$/
/** Fen: more than any party pays ahead, and less than a phone number typed into the wrong field. */
const mostDeposit = 50_000_00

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
      (order_id, type, table_id, appoint_time, name, phone, people, book_type, prepare_number, deposit,
        standard_id, standard, standard_name, standard_sides)
    values (${order.id}, ${Number(banquet)}, ${room_id}, ${appoint_time}, ${name}, ${plainPhone(phone)}, ${people},
      ${book_type}, ${prepare_number}, ${guarantee_deposit}, ${standard?.id ?? null}, ${standard?.price ?? 0},
      ${standard?.name ?? ''}, coalesce((select sides from side_dishes where dish_id = ${standard?.id ?? null}), '[]'))`
  return order
}

/** The chosen set meal, at the price agreed with the guest or at its own. */
function mealStandard(shop: StaffedShop, { standard_id, standard }: ReservationRequest) {
  const standards = mealStandards(shop)
  if (!standards.length) refuse('请先添加规格为“桌”的菜品')
  if (!standard_id) refuse('请选择餐标')
  const { id, name, price } = standards.find(({ id }) => id === standard_id) ?? refuseChoice('餐标', '已下架')
  return { id, name, price: standard || price }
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

const taken = '该时段已有预约，请换桌或改时间'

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
  if (others.some((other) => other.table_id === table_id)) refuse(taken)
  const { tables, reserved } = tablesAt(shop, table.area_id, time, { own, until: endOfMeal(time), moves: own > 0 })
  if (tables - reserved < needed) refuse(`该时段本区只剩${Math.max(tables - reserved, 0)}桌`)
  // Parties that eat at the same time still find theirs without this one.
  const isNeeded = ({ area_id, appoint_time }: Reservation) => {
    const left = tablesAt(shop, area_id, appoint_time, { own, without: [table_id], moves: own > 0 })
    return area_id === table.area_id && left.tables < left.reserved
  }
  if (others.some(isNeeded)) refuse(taken)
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

interface Missed extends Pick<OrderRow, 'store_id' | 'employee_id' | 'create_time'> {
  id: number
  order_id: number
  draft: number
  appoint_time: number
}

/**
 * Guests who paid a deposit may come at any hour of that day; what is ordered for them later waits as
 * long as for others.
 */
const isAwaited = (shop: Shop, { order_id, appoint_time, create_time }: Missed) =>
  depositOf(shop, order_id) > 0 &&
  (shop.now() < nextDay(dayjs.unix(appoint_time)) || shop.now() < create_time + patience)

/**
 * Guests who reserved and never came leave the dishes that they had ordered ahead to others, but for what they have paid.
 * Asked every minute, the shop looks back for a month; once it starts, for as long as it may have been closed.
 */
export function releaseMissed(shop: Shop, since = dayBefore(shop.now(), 30)) {
  const { sql } = shop
  const missed = sql.all<Missed>`
      select order_lines.id, orders.id as order_id, store_id, orders.employee_id, draft, appoint_time, order_lines.create_time
      from reservations
      cross join orders on orders.id = reservations.order_id and start_time is null and close_time is null
      join order_lines on order_lines.order_id = orders.id
        and status in (${lineStatus.reserved}, ${lineStatus.waiting}) and vip is null
      where appoint_time between ${since} and ${shop.now() - patience}`.filter((line) => !isAwaited(shop, line))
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
