import { giveBack, putBack, take, type Portions } from '../menu/stock.ts'
import { refuseOnce } from '../overwriting.ts'
import type { Shop, StaffedShop } from '../shop.ts'

interface Sold {
  id: number
  dish_id: number
  name: string
  quantity: number
  /** What is left of it, in its unit */
  stocks: number
  unit: string
}

interface Side {
  line_id: number
  dish_id: number
  /** Of both dishes */
  name: string
  quantity: number
}

/**
 * Takes lines from the stock, and what comes with them; tells of which dishes there isn't enough. A side dish that has run out
 * stops nobody who knows of it. At `agreed` prices nobody has to be told.
 */
export function takePortions(shop: StaffedShop, order_id: number, lines: number[], agreed: boolean) {
  const { sql } = shop
  const ids = JSON.stringify(lines)
  const sold = sql.all<Sold>`
    select order_lines.id, dish_id, order_lines.name, quantity, stocks, dishes.unit
    from order_lines join dishes on dishes.id = dish_id
    where order_lines.id in (select value from json_each(${ids})) order by order_lines.id`
  const portions = new Map<number, Portions[]>()
  const short: string[] = []
  for (const { id, dish_id, name, quantity, stocks, unit } of sold) {
    const { taken, isShort } = take(shop, dish_id, quantity)
    portions.set(id, [taken])
    if (isShort) short.push(`${name}（剩${stocks}${unit}）`)
  }
  if (short.length) return short

  // However much of it is weighed, a dish brings its side dishes once.
  const sides = sql.all<Side>`
    select order_lines.id as line_id, side.id as dish_id, order_lines.name || '的配菜' || side.name as name,
      round(iif(dishes.by_weight, 1, quantity) * (value ->> 'num'), 2) as quantity
    from order_lines
    join dishes on dishes.id = dish_id and dishes.card ->> 'is_bundle' = 1
    join json_each(dishes.card, '$.extras')
    join dishes as side on side.id = value ->> 'id' and side.removed = 0
    where order_lines.id in (select value from json_each(${ids})) order by order_lines.id`
  const lacking: string[] = []
  for (const { line_id, dish_id, name, quantity } of sides) {
    const { taken, isShort } = take(shop, dish_id, quantity)
    portions.get(line_id)!.push(taken)
    if (isShort) lacking.push(name)
  }
  if (lacking.length && !agreed)
    refuseOnce(shop, `${lacking.join('、')}余量不足，确定请再下单`, ['side dishes', order_id, lacking])
  for (const [id, taken] of portions)
    sql.run`update order_lines set portions = ${JSON.stringify(taken)} where id = ${id}`
  return short
}

const portionsOf = ({ sql }: Shop, line_id: number) =>
  JSON.parse(
    sql.get<{ portions: string }>`select portions from order_lines where id = ${line_id}`!.portions,
  ) as Portions[]

/** Of what the kitchen had not begun, everything is there to be ordered again. */
export const returnPortions = (shop: Shop, line_id: number) =>
  portionsOf(shop, line_id).forEach((portions) => giveBack(shop, portions))

/** Of what stood on the table, only bottles and the like are. */
export const returnUnopened = (shop: Shop, line_id: number) =>
  portionsOf(shop, line_id).forEach((portions) => putBack(shop, portions))
