import { paymentLabels, paymentType } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import { digits } from '../money.ts'
import { due, type Due } from '../payments/due.ts'
import { letGo } from '../payments/ledger.ts'
import type { StaffedShop } from '../shop.ts'
import type { OrderRow } from '../orders/orders.ts'
import { faultOf, guestsBill } from '../printers/printers.ts'
import type { Row } from '../printers/paper.ts'
import { print, sent } from '../printers/queue.ts'
import { heading, placesOf } from './tickets.ts'

const sum = (text: string, fen: number): Row => ({ text, right: digits(fen) })

/** What comes off the total, and what is left of it. Before the guests sit down only their deposit is due. */
function toPay({ discounts, received, due, excess, isMeal }: Due, rounding: number): Row[] {
  const lowered = discounts.filter(({ inForce, sum }) => inForce && sum)
  if (!isMeal || (!lowered.length && !received)) return []
  return [
    ...lowered.map(({ title, sum: off }) => sum(title, -off)),
    ...(rounding ? [sum(paymentLabels[paymentType.rounding], -rounding)] : []),
    ...(received > rounding ? [sum('已收', received - rounding)] : []),
    // Of a deposit that was more than they ate
    excess ? sum('结账后退还', excess) : sum('应收', due),
  ]
}

/** By the kitchen's stations, also what waits for its payment. */
export function printBill(shop: StaffedShop, order: OrderRow) {
  const lines = shop.sql.all<{ name: string; quantity: number; unit: string; amount: number }>`
    select name, sum(quantity) as quantity, iif(by_weight, unit, '') as unit, sum(amount) as amount
    from order_lines where order_id = ${order.id} and not ended
    group by name, price, gift, iif(by_weight, id, 0) order by min(stall_id), min(id)`
  if (!lines.length) refuse('没有可打印的菜品')
  // It is for now: without its printer, each further tap would bring one more bill later.
  const fault = faultOf(shop, shop.staff.store_id, guestsBill)
  if (fault) refuse(`${guestsBill}${fault}，暂时无法打印`)
  const total = lines.reduce((sum, { amount }) => sum + amount, 0)
  const rows = [
    ...heading(shop, order, placesOf(shop, order)),
    ...lines.map(({ name, quantity, unit, amount }) => sum(`${name}  x${quantity}${unit}`, amount)),
    sum('合计', total),
    ...toPay(due(shop, order.id), letGo(shop, order.id)),
  ]
  return sent(guestsBill, print(shop, { order_id: order.id, title: guestsBill, rows }))
}
