import { lineStatus, orderType, paymentScheme, type LineStatus, type Shelf } from '#contract/codes.ts'
import { memberPrice } from '#contract/rules/prices.ts'
import { refuse, refuseGone } from '../refusal.ts'
import { tell } from '../listener.ts'
import type { Portions } from '../menu/stock.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { lockOf } from './locks.ts'
import { type OrderRow } from './orders.ts'
import { sidesOf, takenToday, takePortions } from './portions.ts'

export interface Line {
  id: number
  order_id: number
  dish_id: number
  name: string
  quantity: number
  status: LineStatus
  gift: number
  draft: number
  /** The kitchen has made a start on it */
  begun: 0 | 1
  /** When it came to the table, also if the kitchen makes it again */
  served_time: number | null
  on_table: 0 | 1
  /** The kitchen still owes it to the guests */
  to_come: 0 | 1
  /** What the guest is charged for it */
  amount: number
  /** Once it is paid: 1 at the member price, 0 at the ordinary one */
  vip: 0 | 1 | null
}

/** A line that can still change: one that was returned, exchanged or refunded has come to its end. */
export function findLine({ sql, staff }: StaffedShop, id: number): Line {
  if (!id) refuse('请选择菜品')
  const { ended, ...line } =
    sql.get<Line & { ended: number }>`
      select order_lines.id, order_id, dish_id, name, quantity, status, gift, draft, begun, served_time, on_table, to_come, amount, vip,
        ended
      from order_lines join orders on orders.id = order_id
      where order_lines.id = ${id} and store_id = ${staff.store_id}` ?? refuseGone('菜品')
  if (ended) refuse(`${line.name}已退换，不能再修改`)
  return line
}

/** What a phone asks for; names and prices are the menu's. */
export interface Wanted {
  id: number
  num: number
  is_wait?: boolean
  remark?: string[]
  /** What was agreed for each table of a banquet, whatever the menu says by now */
  agreed?: Agreed
  /** What its guests were told */
  seen?: { name: string; price: number; vip_price: number; unit?: string; by_weight?: number }
}

interface Agreed {
  table_id?: number
  name: string
  price: number
  /** What comes with it, in JSON */
  sides: string
}

interface MenuDish {
  id: number
  name: string
  unit: string
  selling_price: number
  vip_price: number
  by_weight: number
  discountable: number
  class_id: number
  minimum: number
  stocks: number
  is_show: Shelf
  stall_id: number | null
  gross_profit: number | null
  sides: string
}

export interface Placing {
  draft?: boolean
  cart?: string
  /** Where the waiter stands: of several tables, the one that ordered */
  room_id?: number
  /** What the cart had taken from the stock already */
  held?: Portions[]
}

/** Puts dishes on an order and takes them from the stock: all of them, or none. */
export function placeLines(
  shop: StaffedShop,
  order: OrderRow,
  wanted: Wanted[],
  { draft = false, cart = '', room_id = 0, held }: Placing = {},
) {
  const { sql, staff, now } = shop
  if (!wanted.length) refuse('请先选择菜品')
  const closed = whyClosed(shop, order)
  if (closed) refuse(closed)

  const placed = placedFrom(shop, order, cart, wanted)
  // What was reserved ahead is ordered when the guests sit down.
  const status = order.type === orderType.reservation ? lineStatus.reserved : lineStatus.ordered
  const own =
    order.type === orderType.banquet
      ? sql.get<{ id: number }>`select id from tables where id = ${room_id} and order_id = ${order.id}`
      : undefined
  const lines = wanted.flatMap(({ id, num: chosen, is_wait, remark = [], agreed, seen }) => {
    const num = Math.round((chosen - (placed.get(id) ?? 0)) * 100) / 100
    if (num <= 0) return []
    const dish = orderable(shop, id, chosen, agreed !== undefined)
    if (seen && !isAs(seen, dish)) refuse(outdated)
    const { name, sides } = agreed ?? dish
    return sql.run`
      insert into order_lines
        (order_id, dish_id, name, quantity, unit, by_weight, discountable, class_id, price, vip_price, cost, stall_id, status,
          draft, cart, remark, employee_id, create_time, for_table_id, sides)
      values (${order.id}, ${id}, ${name}, ${num}, ${dish.unit}, ${dish.by_weight}, ${dish.discountable}, ${dish.class_id},
        ${agreed?.price ?? dish.selling_price}, ${agreed?.price ?? memberPrice(dish.selling_price, dish.vip_price)}, ${dish.gross_profit},
        ${dish.stall_id}, ${is_wait ? lineStatus.waiting : status}, ${Number(draft)}, ${cart}, ${remark.join('')}, ${staff.id},
        ${now()}, ${agreed?.table_id ?? own?.id ?? null}, ${sidesOf(sides, { ...dish, quantity: num })})`
      .lastInsertRowid
  })
  const agreed = wanted.every((dish) => dish.agreed)
  const short = takePortions(shop, order.id, takenToday(shop, order.id, lines), { agreed, held })
  if (short.length) refuse(`余量不足：${short.join('、')}`)
  // Where guests pay first, their table is in use again until that is paid.
  if (order.payment_scheme) sql.run`update orders set settle_time = null where id = ${order.id}`
  tell(shop, 'ordered', order.id)
  return lines
}

/**
 * What an order has of a cart already: the phone that sends it again never heard so. More of it may follow; a remark or a
 * smaller number comes too late for what the kitchen has, and whoever sent it has to know.
 */
function placedFrom({ sql }: Shop, order: OrderRow, cart: string, wanted: Wanted[]) {
  const placed = new Map<number, number>()
  if (!cart) return placed
  const lines = sql.all<Pick<Line, 'dish_id' | 'quantity' | 'status'> & { remark: string; ended: number }>`
    select dish_id, quantity, status, remark, ended from order_lines where order_id = ${order.id} and cart = ${cart} and draft = 0`
  for (const { dish_id, quantity, status, remark, ended } of lines) {
    const sum = (placed.get(dish_id) ?? 0) + quantity
    placed.set(dish_id, sum)
    const { num = 0, remark: notes = [], is_wait = false } = wanted.find(({ id }) => id === dish_id) ?? {}
    const isHeld = status === lineStatus.waiting
    if (num < sum || notes.join('') !== remark || (!ended && is_wait !== isHeld))
      refuse('上次已下单成功，刚改的没有提交，请返回核对')
  }
  return placed
}

/**
 * Why an order takes no more dishes, and its guests don't move; nothing where they can. Who pays first
 * may go on after that.
 */
export function whyClosed(shop: Shop, order: OrderRow) {
  if (order.stage === 'cleared' || order.type === orderType.recharge) return '该桌已清台'
  if (order.settle_time && order.payment_scheme === paymentScheme.after) return '该订单已结账，请先清台再开台'
  if (lockOf(shop, order)) return '该桌台已锁台，请先解锁'
}

const outdated = '菜单已更新，请重新选择菜品'

/** The same price for a pound and for a piece isn't the same. */
const isAs = ({ name, price, vip_price, unit, by_weight }: NonNullable<Wanted['seen']>, dish: MenuDish) =>
  name === dish.name &&
  price === dish.selling_price &&
  vip_price === memberPrice(dish.selling_price, dish.vip_price) &&
  (unit ?? dish.unit) === dish.unit &&
  (by_weight ?? dish.by_weight) === dish.by_weight

/** What was agreed on earlier is served, also when the menu no longer offers it. */
function orderable({ sql, staff }: StaffedShop, id: number, num: number, agreed: boolean) {
  const dish =
    sql.get<MenuDish>`
      select id, dishes.name, unit, selling_price, vip_price, by_weight, discountable, classification_id as class_id, minimum, stocks,
        is_show, stall_id, gross_profit, sides
      from dishes join side_dishes on dish_id = id
      where id = ${id} and store_id = ${staff.store_id}` ?? refuse(outdated)
  if (dish.is_show && !agreed) refuse(`${dish.name}已下架`)
  if (dish.by_weight) return dish
  if (!Number.isInteger(num)) refuse(`${dish.name}只能按整${dish.unit}下单`)
  if (num < dish.minimum && !agreed) refuse(`${dish.name}至少点${dish.minimum}${dish.unit}`)
  return dish
}
