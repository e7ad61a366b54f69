import type { BodyOf, Calls } from '#contract/index.ts'
import type { Dish } from '#contract/kitchen.ts'
import { memberPrice } from '#contract/rules/prices.ts'
import { read, write } from '#app/bridge/storage.ts'
import { notesKey } from '#app/store/carts.ts'
import { sumOf, toFen } from '#app/utils/money.ts'

/** A dish of the cart, with what the kitchen is to know about it. */
export interface Line extends Dish {
  list_num: number
  remark: string
  /** "等叫": made when the table calls for it */
  waits: boolean
}

export const longestRemark = 30

/** Adds a remark to every dish that has room for it, and names the others. */
export function remarkAll(lines: Line[], remark: string) {
  const full = lines.filter((line) => (line.remark + remark).length > longestRemark)
  for (const line of lines) if (!full.includes(line)) line.remark += remark
  return full.map(({ name }) => name)
}

/** Dishes of this order's cart; what was noted before the waiter went back for more is still there. */
export function withNotes(order: string, dishes: (Dish & { list_num: number })[]): Line[] {
  const notes = new Map(read(notesKey(order))?.map((note) => [note.id, note]))
  return dishes.map((dish) => ({
    ...dish,
    vip_price: memberPrice(dish.price, dish.vip_price),
    remark: notes.get(dish.id)?.remark ?? '',
    waits: notes.get(dish.id)?.waits ?? false,
  }))
}

export function handedOver(order: string) {
  const { order_sn, dishesList } = read('currentOrder') ?? { dishesList: [] }
  return order_sn === order ? withNotes(order, dishesList) : []
}

export const keepNotes = (order: string, lines: Line[]) =>
  write(
    notesKey(order),
    lines.map(({ id, remark, waits }) => ({ id, remark, waits })),
  )

/** In yuan, rounded to whole fen line by line, as the bill will be. */
export const amountOf = (price: number, quantity: number) => Math.round((toFen(price) * toFen(quantity)) / 100) / 100

export const totalOf = (lines: Line[], price: 'price' | 'vip_price') =>
  sumOf(lines.map((line) => amountOf(line[price], line.list_num)))

/** The lines as the server takes them. */
export const toBody = (lines: Line[]): BodyOf<Calls['order/order/']>['dishes'] =>
  lines.map((line) => ({
    id: line.id,
    num: line.list_num,
    type: 'sn' in line ? 1 : 0,
    is_wait: line.waits ? 1 : 0,
    remark: line.remark ? [line.remark] : [],
    seen: {
      name: line.name,
      price: line.price,
      vip_price: line.vip_price,
      unit: line.unit,
      by_weight: line.by_weight ? 1 : 0,
    },
  }))
