/*
 * Ties each path for tables and reservations to the right it needs and the work behind it, both
 * handed to `allow`. The handlers mostly pass the body on to the shop's modules along with the
 * `shop` to act on. Little is shaped here: the map is filtered, an order is cut down to its
 * order_sn, and prices become yuan.
 */
import dayjs from 'dayjs'
import type { tables } from '#contract/tables.ts'
import { allow, type Handlers } from '../call.ts'
import { toYuan } from '../shop/money.ts'
import { checkLock, liftLock } from '../shop/orders/locks.ts'
import { findReservation, toBooked } from '../shop/dining/expected.ts'
import { mealStandards, reserve } from '../shop/dining/reservations.ts'
import { openTable, startReservation } from '../shop/dining/seating.ts'
import { changeTable, clearTable, closeTable, tableMap } from '../shop/dining/tables.ts'
import { areasOf } from '../shop/places/areas.ts'
import { withUnheard } from '../shop/printers/queue.ts'

export const tableCalls: Handlers<typeof tables> = {
  'area/index/': allow('staff', (_body, shop) => areasOf(shop)),

  'table/': allow('table map', ({ status, booking, date, time }, shop) => {
    // A moment is asked for only when booking, date and time all came; with one left out the map
    // gets undefined. The text is read in the server's time zone and becomes seconds, not
    // milliseconds.
    const asked = booking && date && time ? dayjs(`${date} ${time}`).unix() : undefined
    const map = tableMap(shop, asked)
    // Compared with undefined, so that a status of 0 filters too.
    return status === undefined ? map : map.filter((table) => table.status === status)
  }),

  'table/open/': allow('front hall', (body, shop) => ({ order_sn: openTable(shop, body).order_sn })),
  'table/start/': allow('front hall', (body, shop) => ({ order_sn: startReservation(shop, body).order_sn })),
  'table/change/': allow('front hall', ({ id, to, order_sn }, shop) => {
    // The change comes first, as its order id is what `withUnheard` needs.
    const order_id = changeTable(shop, id, to, order_sn)
    return withUnheard(shop, order_id, '换台成功')
  }),
  'table/clear/': allow('front hall', ({ id, order_sn, unserved }, shop) => {
    clearTable(shop, id, order_sn, unserved)
    return ''
  }),
  'table/close': allow('front hall', ({ id, order_sn }, shop) => {
    closeTable(shop, id, order_sn)
    return ''
  }),
  'table/unlock/': allow(
    'front hall',
    ({ id, password }, shop) => checkLock(shop, id, password),
    ({ id }, shop) => {
      liftLock(shop, id)
      return ''
    },
  ),

  'front/dinner/index/': allow('staff', (_body, shop) =>
    mealStandards(shop).map((standard) => ({ ...standard, price: toYuan(standard.price) })),
  ),
  'appointment/view/': allow('front hall', ({ order_sn }, shop) => toBooked(shop, findReservation(shop, order_sn))),
  'appointment/scattered/': allow('front hall', (body, shop) => ({ order_sn: reserve(shop, body, false).order_sn })),
  'appointment/epulary/': allow('front hall', (body, shop) => ({ order_sn: reserve(shop, body, true).order_sn })),
}
