import dayjs from 'dayjs'
import { lineStatus } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { findLine } from '../orders/lines.ts'
import { orderById, type OrderRow } from '../orders/orders.ts'
import { sent } from '../printers/queue.ts'
import { dishRows, tellKitchen, ticketLines, writeTickets } from './tickets.ts'

const { ordered, making, served, waiting, urged, gift } = lineStatus

/** The kitchen cooks for guests who are here: neither for those of tomorrow, nor for those who have gone. */
export function ensureHere({ stage }: OrderRow) {
  if (stage === 'reserved') refuse('客人还未到店')
  if (stage === 'cleared') refuse('该桌已清台')
}

/** Whoever takes it back so soon has hit the wrong dish: nobody has to make it twice. */
const slip = 60

/** Where the kitchen stands with one line, as a waiter sees it. */
export function setLineStatus(shop: StaffedShop, id: number, status: typeof making | typeof served | typeof urged) {
  const line = findLine(shop, id)
  const order = orderById(shop, line.order_id)
  ensureHere(order)
  if (line.draft) refuse(`${line.name}还未付款`)
  if (status === urged && line.on_table) refuse(`${line.name}已上菜，无需催菜`)
  // What was begun, or once stood on the table, is not forgotten when somebody urges or it is made again.
  const now = shop.now()
  shop.sql.run`
    update order_lines set status = ${status}, begun = max(begun, ${Number(status !== urged)}),
      served_time = iif(${Number(status === served)} and not on_table, ${now}, served_time)
    where id = ${id}`
  // Nobody can hurry with what they believe has to wait.
  if (status !== served && line.status === waiting) tellKitchen(shop, order, '叫起', [line])
  else if (status === urged) tellKitchen(shop, order, '催菜', [line])
  if (status === making && line.on_table && now - line.served_time! > slip) {
    tellKitchen(shop, order, '重做', [line])
    return '已改为制作中，厨房将重做这道菜'
  }
  return { [making]: '已改为制作中', [served]: '已上菜', [urged]: '已催菜' }[status]
}

/** Dishes of a kind: 0 all, 1 hot, 2 cold, 3 staple. Tells how many there were. */
export function callUp(shop: StaffedShop, order: OrderRow, kind: number) {
  ensureHere(order)
  const called = shop.sql.all<{ id: number }>`
    update order_lines set status = iif(gift, ${gift}, ${ordered})
    where order_id = ${order.id} and draft = 0 and status = ${waiting}
      and (${kind} = 0 or dish_id in (select id from dishes where type = ${kind}))
    returning id`
  if (!called.length) refuse('没有待起的菜品')
  tellKitchen(shop, order, '叫起', called)
  return `已叫起${called.length}道菜`
}

/** The guests are not ready for what the kitchen has not begun. */
export function holdBack(shop: StaffedShop, order: OrderRow) {
  ensureHere(order)
  const held = shop.sql.all<{ id: number }>`
    update order_lines set status = ${waiting}
    where order_id = ${order.id} and to_come and status in (${ordered}, ${gift})
    returning id`
  if (!held.length) refuse('没有可等叫的菜品')
  tellKitchen(shop, order, '等叫', held)
  return `${held.length}道菜已设为等叫`
}

export function urge(shop: StaffedShop, order: OrderRow, kind: number) {
  ensureHere(order)
  const late = shop.sql.all<{ id: number }>`
    update order_lines set status = ${urged}
    where order_id = ${order.id} and to_come and status <> ${waiting}
      and (${kind} = 0 or dish_id in (select id from dishes where type = ${kind}))
    returning id`
  if (!late.length) refuse('没有可催的菜品')
  tellKitchen(shop, order, '催菜', late)
  return `已催${late.length}道菜`
}

/**
 * Everything once more: one ticket for each station that has something to make, for guests who are here. It says so, since
 * the cooks may have all of it already.
 */
export function printTickets(shop: StaffedShop, order: OrderRow) {
  ensureHere(order)
  const lines = ticketLines(shop, shop.sql.part`order_lines.order_id = ${order.id} and not draft and not ended`)
  if (!lines.length) refuse('没有可打印的菜品')
  const clock = ({ time }: { time: number }) => `${dayjs.unix(time).format('HH:mm')}  `
  const isFirstOrder = new Set(lines.map(clock)).size === 1
  const areOut = writeTickets(shop, order, lines, '重打', (lines, places) =>
    dishRows(lines, places, isFirstOrder ? undefined : clock),
  )
  return sent(`${areOut.length}张区域单`, ...areOut)
}
