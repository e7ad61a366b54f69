import dayjs from 'dayjs'
import { nextDay } from '../days.ts'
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
  /** What comes with it, in JSON */
  sides: string
}

type Side = [dish_id: number, quantity: number, name: string]

interface Taking {
  /** Days ago: it is served, whatever is left */
  agreed?: boolean
  /** What an unpaid cart had taken that is sent again. It loses what it uses. */
  held?: Portions[]
}

/**
 * Takes lines from the stock, and what comes with them; tells of which dishes there isn't enough. A side dish that
 * has run out stops nobody who knows of it.
 */
export function takePortions(shop: StaffedShop, order_id: number, lines: number[], { agreed, held = [] }: Taking) {
  const { sql } = shop
  const ids = JSON.stringify(lines)
  const sold = sql.all<Sold>`
    select order_lines.id, dish_id, order_lines.name, quantity, stocks, dishes.unit, order_lines.sides
    from order_lines join dishes on dishes.id = dish_id
    where order_lines.id in (select value from json_each(${ids})) order by order_lines.id`
  const taken = new Map<number, Portions[]>()
  const short: string[] = []
  for (const { id, dish_id, name, quantity, stocks, unit } of sold) {
    const { portions, kept, isShort } = takeUp(shop, dish_id, quantity, held)
    taken.set(id, portions)
    if (isShort && !agreed) short.push(`${name}（剩${inHundredths(Math.max(stocks, 0) + kept)}${unit}）`)
  }
  if (short.length) return short

  const lacking: string[] = []
  for (const { id, name, sides } of sold)
    for (const [dish_id, quantity, side] of JSON.parse(sides) as Side[]) {
      const { portions, isShort } = takeUp(shop, dish_id, quantity, held)
      taken.get(id)!.push(...portions)
      if (isShort) lacking.push(`${name}的配菜${side}`)
    }
  if (lacking.length && !agreed)
    refuseOnce(shop, `${lacking.join('、')}余量不足，确定请再下单`, ['side dishes', order_id, lacking])
  for (const [id, portions] of taken)
    sql.run`update order_lines set portions = ${JSON.stringify(portions)} where id = ${id}`
  return short
}

/** What comes with a dish. However much of it is weighed, it brings its side dishes once. */
export function sidesOf(sides: string, { quantity, by_weight }: { quantity: number; by_weight: number }) {
  if (sides === '[]' || by_weight || quantity === 1) return sides
  const each = JSON.parse(sides) as Side[]
  return JSON.stringify(each.map(([id, portion, name]) => [id, inHundredths(portion * quantity), name]))
}

/**
 * Who comes on a later day eats what is there then: today's guests have their dishes, and only bottles and the like are put
 * aside.
 */
export function takenToday({ sql, now }: Shop, order_id: number, lines: number[]) {
  const isLater = sql.get`
    select 1 from reservations join orders on orders.id = order_id and start_time is null
    where order_id = ${order_id} and appoint_time >= ${nextDay(dayjs.unix(now()))}`
  if (!isLater) return lines
  return sql.all<{ id: number }>`
      select order_lines.id from order_lines join dishes on dishes.id = dish_id and is_product
      where order_lines.id in (select value from json_each(${JSON.stringify(lines)}))`.map(({ id }) => id)
}

/** Now they are here. */
export function takeReserved(shop: StaffedShop, order_id: number) {
  const lines = shop.sql.all<{ id: number }>`
    select id from order_lines where order_id = ${order_id} and not ended and portions = '[]'`
  takePortions(
    shop,
    order_id,
    lines.map(({ id }) => id),
    { agreed: true },
  )
}

const inHundredths = (quantity: number) => Math.round(quantity * 100) / 100

/** What is held of a dish is there, whatever somebody has counted since; only the rest is taken from the stock. */
function takeUp(shop: Shop, dish_id: number, quantity: number, held: Portions[]) {
  const portions: Portions[] = []
  let rest = quantity
  for (const own of held.filter(([id]) => id === dish_id)) {
    const used = Math.min(rest, own[1])
    if (used) portions.push([dish_id, used, own[2]])
    own[1] = inHundredths(own[1] - used)
    rest = inHundredths(rest - used)
  }
  if (!rest) return { portions, kept: quantity, isShort: false }
  const { taken, isShort } = take(shop, dish_id, rest)
  return { portions: [...portions, taken], kept: quantity - rest, isShort }
}

export const portionsOf = ({ sql }: Shop, line_id: number) =>
  JSON.parse(
    sql.get<{ portions: string }>`select portions from order_lines where id = ${line_id}`!.portions,
  ) as Portions[]

/** Of what the kitchen had not begun, everything is there to be ordered again. */
export const returnPortions = (shop: Shop, line_id: number) =>
  portionsOf(shop, line_id).forEach((portions) => giveBack(shop, portions))

/** Of what stood on the table, only bottles and the like are. */
export const returnUnopened = (shop: Shop, line_id: number) =>
  portionsOf(shop, line_id).forEach((portions) => putBack(shop, portions))
