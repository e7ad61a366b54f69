import { lineStatus } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { findLine } from '../orders/lines.ts'
import { orderById, type OrderRow } from '../orders/orders.ts'

const { ordered, making, served, waiting, urged, gift } = lineStatus

/** The kitchen cooks for guests who are here: neither for those of tomorrow, nor for those who have gone. */
export function ensureHere({ stage }: OrderRow) {
  if (stage === 'reserved') refuse('客人还未到店')
  if (stage === 'cleared') refuse('该桌已清台')
}

/** Where the kitchen stands with one line, as a waiter sees it. */
export function setLineStatus(shop: StaffedShop, id: number, status: typeof making | typeof served | typeof urged) {
  const line = findLine(shop, id)
  ensureHere(orderById(shop, line.order_id))
  if (line.draft) refuse(`${line.name}还未付款`)
  if (status === urged && line.status === served) refuse(`${line.name}已上菜，无需催菜`)
  // What was begun, or once stood on the table, is not forgotten when somebody urges or it is made again.
  shop.sql.run`
    update order_lines set status = ${status}, begun = max(begun, ${Number(status !== urged)}),
      served_time = coalesce(served_time, ${status === served ? shop.now() : null})
    where id = ${id}`
  return { [making]: '已改为制作中', [served]: '已上菜', [urged]: '已催菜' }[status]
}

/** Dishes of a kind: 0 all, 1 hot, 2 cold, 3 staple. Tells how many there were. */
export function callUp({ sql }: StaffedShop, order: OrderRow, kind: number) {
  ensureHere(order)
  const { changes } = sql.run`
    update order_lines set status = iif(gift, ${gift}, ${ordered})
    where order_id = ${order.id} and draft = 0 and status = ${waiting}
      and (${kind} = 0 or dish_id in (select id from dishes where type = ${kind}))`
  return changes ? `已叫起${changes}道菜` : refuse('没有待起的菜品')
}

/** The guests are not ready for what the kitchen has not begun. */
export function holdBack({ sql }: StaffedShop, order: OrderRow) {
  ensureHere(order)
  const { changes } = sql.run`
    update order_lines set status = ${waiting} where order_id = ${order.id} and draft = 0 and status = ${ordered}`
  return changes ? `${changes}道菜已设为等叫` : refuse('没有可等叫的菜品')
}

export function urge({ sql }: StaffedShop, order: OrderRow, kind: number) {
  ensureHere(order)
  const { changes } = sql.run`
    update order_lines set status = ${urged}
    where order_id = ${order.id} and to_come and status <> ${waiting}
      and (${kind} = 0 or dish_id in (select id from dishes where type = ${kind}))`
  return changes ? `已催${changes}道菜` : refuse('没有可催的菜品')
}
