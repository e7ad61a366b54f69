import { reservationType } from '#contract/codes.ts'
import dayjs from 'dayjs'
import type { OrderRow } from '../orders/orders.ts'
import { refuseOnce } from '../overwriting.ts'
import type { StaffedShop } from '../shop.ts'
import { endOfMeal, reservationsAt, reservationsFrom, tablesOf } from './expected.ts'

/** Whether those who sit at a table now, or are about to leave it, will have left by a later time. */
export const willHaveLeft = (
  { start_time }: { start_time: number | null },
  leaving: boolean,
  time: number,
  now: number,
) => time > now && (leaving || time >= endOfMeal(start_time ?? 0))

interface Asked {
  /** A reservation that asks for itself */
  own?: number
  /** How long it needs its tables: whoever is due before then runs into it */
  until?: number
  /** Tables that others are about to take, or that leave the area */
  without?: number[]
  /** Whoever only changes tables finds as many as before, also where guests stay late. */
  moves?: boolean
}

/**
 * How many tables an area has at an hour beside those that guests still sit at, and for how many others have reserved: a
 * banquet keeps their number, not certain ones. Guests who stay at a reserved table are in the way of that party alone.
 */
export function tablesAt(
  shop: StaffedShop,
  area_id: number,
  time: number,
  { own = 0, until = time, without = [], moves }: Asked = {},
) {
  const around = reservationsAt(shop, time).filter((other) => other.area_id === area_id && other.order_id !== own)
  const others = around.filter(({ appoint_time }) => appoint_time <= until)
  const firsts = new Set(others.map(({ table_id }) => table_id))
  // Nobody sits down there who would still eat when these come.
  const kept = new Set(around.filter((other) => !others.includes(other)).map(({ table_id }) => table_id))
  const free = shop.sql.all<Pick<OrderRow, 'id' | 'start_time' | 'stage'> & { locked: number }>`
      select tables.id, locked, start_time, stage
      from tables left join orders on orders.id = tables.order_id left join order_stages on order_stages.order_id = orders.id
      where area_id = ${area_id} and removed = 0`.filter(({ id, locked, start_time, stage }) => {
    if (without.includes(id) || kept.has(id)) return false
    if (firsts.has(id)) return true
    return !locked && (moves || !start_time || willHaveLeft({ start_time }, stage === 'leaving', time, shop.now()))
  })
  return { tables: free.length, reserved: others.reduce((sum, other) => sum + tablesOf(other) - 1, firsts.size) }
}

interface Seated {
  area_id: number
  tables: number[]
  own?: number
  start_time?: number
}

/** Whoever seats guests at tables that a party needs before they will have left is told so once. */
export function warnOfParties(shop: StaffedShop, act: string, seated: Seated) {
  const { area_id, tables: without, own = 0, start_time = shop.now() } = seated
  const now = shop.now()
  for (const { appoint_time, ...party } of reservationsAt(shop, now)) {
    const time = Math.max(appoint_time, now)
    if (party.area_id !== area_id || party.order_id === own || willHaveLeft({ start_time }, false, time, now)) continue
    const { tables, reserved } = tablesAt(shop, area_id, time, { own, without })
    if (tables >= reserved) continue
    const hour = dayjs.unix(appoint_time).format('HH:mm')
    const message = `${hour}本区预约了${reserved}桌，${act}后只剩${tables}桌，确定请再${act}`
    return refuseOnce(shop, message, [act, without, appoint_time, reserved, tables])
  }
}

/** The party that a table has to stay in its area for: a banquet begins there, or there would be too few. */
export function partyThatNeeds(shop: StaffedShop, { id, area_id }: { id: number; area_id: number }) {
  for (const party of reservationsFrom(shop, shop.now())) {
    if (party.area_id !== area_id) continue
    const { tables, reserved } = tablesAt(shop, area_id, party.appoint_time, { without: [id] })
    if (tables < reserved || (party.table_id === id && party.type === reservationType.banquet))
      return `${dayjs.unix(party.appoint_time).format('M月D日HH:mm')}本区预约了${reserved}桌`
  }
}
