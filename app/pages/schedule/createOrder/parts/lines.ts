import type { BodyOf, Calls } from '../../../../../contract/index.ts'
import type { Dish } from '../../../../../contract/kitchen.ts'
import { read, remove, write } from '../../../../bridge/storage.ts'

/** A dish of the cart, with what the kitchen is to know about it. */
export interface Line extends Dish {
  list_num: number
  remark: string
  /** "等叫": made when the table calls for it */
  waits: boolean
}

/** What the menu hands over. */
interface Handover {
  order_sn: string
  dishesList: (Dish & { list_num: number })[]
}

const keptUnder = (order: string) => `old_unpay_list_${order}`

/** The lines of this order's cart; remarks made before the waiter went back for more dishes are still there. */
export function handedOver(order: string): Line[] {
  const { order_sn, dishesList } = read<Handover>('currentOrder') ?? { dishesList: [] }
  const remarks = new Map(read<Line[]>(keptUnder(order))?.map(({ id, remark }) => [id, remark]))
  if (order_sn !== order) return []
  return dishesList.map((dish) => ({ ...dish, remark: remarks.get(dish.id) ?? '', waits: false }))
}

export const keepLines = (order: string, lines: Line[]) => write(keptUnder(order), lines)
export const forgetLines = (order: string) => remove(keptUnder(order))

/**
 * Yuan, rounded to whole fen line by line, as the bill will be. Weights count in hundredths:
 * as fractions, some products fall just short of the half fen that they are.
 */
export const amountOf = (price: number, quantity: number) =>
  Math.round((Math.round(price * 100) * Math.round(quantity * 100)) / 100) / 100

export const totalOf = (lines: Line[], price: 'price' | 'vip_price') =>
  lines.reduce((fen, line) => fen + Math.round(amountOf(line[price], line.list_num) * 100), 0) / 100

/** The lines as the server takes them. */
export const toBody = (lines: Line[]): BodyOf<Calls['order/order/']>['dishes'] =>
  lines.map((line) => ({
    id: line.id,
    num: line.list_num,
    type: 'sn' in line ? 1 : 0,
    is_wait: line.waits ? 1 : 0,
    remark: line.remark ? [line.remark] : [],
  }))
