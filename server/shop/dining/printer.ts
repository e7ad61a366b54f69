import dayjs from 'dayjs'
import { paymentLabels, paymentType } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import { digits } from '../money.ts'
import { due, type Due } from '../payments/due.ts'
import { letGo } from '../payments/ledger.ts'
import type { StaffedShop } from '../shop.ts'
import type { OrderRow } from '../orders/orders.ts'
import { guestsBill, printerFor } from '../printers/printers.ts'
import { print } from './print.ts'
import { ensureHere } from './serving.ts'
import { dishRows, heading, placesOf, ticketLines, writeTickets } from './tickets.ts'

const nothing = '没有可打印的菜品'
const sent = '已送打印'
/** For a printing service, or for a printer that is away */
const queued = '已加入打印队列'

/** What comes off the total, and what is left of it. Before the guests sit down only their deposit is due. */
function toPay({ discounts, received, due, excess, isMeal }: Due, rounding: number) {
  const off = discounts.filter(({ inForce, sum }) => inForce && sum)
  if (!isMeal || (!off.length && !received)) return []
  return [
    ...off.map(({ title, sum }) => `${title} -${digits(sum)}`),
    ...(rounding ? [`${paymentLabels[paymentType.rounding]} -${digits(rounding)}`] : []),
    ...(received > rounding ? [`已收 ${digits(received - rounding)}`] : []),
    // Of a deposit that was more than they ate
    excess ? `结账后退还 ${digits(excess)}` : `应收 ${digits(due)}`,
  ]
}

/** By the kitchen's stations, also what waits for its payment. */
export function printBill(shop: StaffedShop, order: OrderRow) {
  const lines = shop.sql.all<{ name: string; quantity: number; unit: string; amount: number }>`
    select name, sum(quantity) as quantity, iif(by_weight, unit, '') as unit, sum(amount) as amount
    from order_lines where order_id = ${order.id} and not ended
    group by name, price, gift, iif(by_weight, id, 0) order by min(stall_id), min(id)`
  if (!lines.length) refuse(nothing)
  const rows = lines.map(({ name, quantity, unit, amount }) => `${name}  x${quantity}${unit}  ${digits(amount)}`)
  const total = lines.reduce((sum, { amount }) => sum + amount, 0)
  const sums = [`合计 ${digits(total)}`, ...toPay(due(shop, order.id), letGo(shop, order.id))]
  // It is for now: without its printer, each further tap would bring one more bill later.
  const fault = printerFor(shop, shop.staff.store_id, guestsBill)?.fault
  if (fault) refuse(`打印机${fault}，请稍后重试`)
  const head = heading(shop, order, placesOf(shop, order))
  const printer = print(shop, { order_id: order.id, title: guestsBill, rows: [...head, ...rows, ...sums] })
  return `消费单${printer ? sent : queued}`
}

/**
 * Everything once more: one ticket for each station that has something to make, for guests who are here. It says so, since
 * the cooks may have all of it already.
 */
export function printTickets(shop: StaffedShop, order: OrderRow) {
  ensureHere(order)
  const lines = ticketLines(shop, shop.sql.part`order_lines.order_id = ${order.id} and not draft and not ended`)
  if (!lines.length) refuse(nothing)
  const clock = ({ time }: { time: number }) => `${dayjs.unix(time).format('HH:mm')}  `
  const isFirstOrder = new Set(lines.map(clock)).size === 1
  const printers = writeTickets(shop, order, lines, '重打', (lines, places) =>
    dishRows(lines, places, isFirstOrder ? undefined : clock),
  )
  const areOut = printers.every((printer) => printer && !printer.fault)
  return `${printers.length}张区域单${areOut ? sent : queued}`
}
