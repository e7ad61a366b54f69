import { reservationType } from '#contract/codes.ts'
import dayjs from 'dayjs'
import type { Booked } from '#contract/tables.ts'
import { refuseGone } from '../refusal.ts'
import { settings } from '../../settings.ts'
import { dayBefore, nextDay } from '../days.ts'
import { toYuan } from '../money.ts'
import type { StaffedShop } from '../shop.ts'
import { due } from '../payments/due.ts'

/** How long a party keeps its table, and how long a reserved table waits for guests who are late. */
export const mealTime = settings.mealMinutes * 60
export const patience = settings.lateMinutes * 60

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
      reservations.people, "desc", book_type, coalesce(standard_id, 0) as standard_id, standard_name, standard, prepare_number, deposit,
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

/** How many tables it needs. */
export const tablesOf = ({ type, people, prepare_number }: Pick<Reservation, 'type' | 'people' | 'prepare_number'>) =>
  type === reservationType.banquet ? people + prepare_number : 1

/** Those that a party sitting down at this time would run into. */
export const reservationsAt = (shop: StaffedShop, time: number) => expected(shop, time - mealTime, time + mealTime)

/** Those who are still to come, on any day. */
export const reservationsFrom = (shop: StaffedShop, time: number) => expected(shop, time - patience, Infinity)

/** Guests for whom a table is still needed. Who never came for their deposit within a month has given it up. */
export const guestsOf = (shop: StaffedShop, id: number) =>
  expectedOrOwed(shop, dayBefore(shop.now(), 30), Infinity).filter(({ table_id }) => table_id === id)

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

export const endOfMeal = (start_time: number) => start_time + mealTime
