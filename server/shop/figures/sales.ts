import { lineStatus, periodKind, type LineStatus } from '#contract/codes.ts'
import type { DishSales, StallSales } from '#contract/figures.ts'
import { toYuan } from '../money.ts'
import { paged, type Paging } from '../paging.ts'
import type { Stint } from '../people/jobs.ts'
import type { ActingShop } from '../shop.ts'
import { periodOf, type Period } from './periods.ts'

/** What was charged for, in fen at ordinary prices. Returned, exchanged and given dishes are not in it. */
interface Sales {
  /** Portions; of what is weighed, units with two decimals */
  num: number
  sum: number
  /**
   * Of those of them that have an estimated cost, and a price: how many there were, what they brought,
   * and what they cost
   */
  costed: { num: number; sum: number; cost: number }
}

/** What sold dishes brought beyond their cost, in per cent. */
export const marginOf = ({ costed: { sum, cost } }: Sales) =>
  sum ? Math.round(((sum - cost) / sum) * 10_000) / 100 : 0

/** By dish, by the station that made it (0 where there was none), or by whose business it is. */
export function salesBy({ sql, staff }: ActingShop, { from, to }: Period, by: 'dish' | 'stall' | 'person') {
  const { sold } = sql.get<{ sold: string }>`
    select totals(
      case ${by} when 'dish' then dish_id when 'stall' then coalesce(stall_id, 0) else server_id end,
      hundredths, amount, iif(cost is null or not amount, 0, hundredths), iif(cost is null, 0, amount),
      iif(amount, coalesce(cost, 0) * hundredths / 100.0, 0)) as sold
    from meals cross join order_lines on order_id = meals.id
    where store_id = ${staff.store_id} and counted_time >= ${from} and counted_time < ${to} and hundredths > 0`!
  const rows = JSON.parse(sold) as [key: number, ...sums: [number, number, number, number, number]][]
  return new Map(
    rows.map(([key, num, sum, portions, brought, cost]): [number, Sales] => [
      key,
      { num: num / 100, sum, costed: { num: portions / 100, sum: brought, cost } },
    ]),
  )
}

/** What people's stations made while they worked there. Those who stayed where they were share one query. */
export function salesOfStations(shop: ActingShop) {
  const known = new Map<string, ReturnType<typeof salesBy>>()
  const madeIn = (period: Period) => {
    const key = `${period.from} ${period.to}`
    if (!known.has(key)) known.set(key, salesBy(shop, period, 'stall'))
    return known.get(key)!
  }
  return (stints: Stint[]) =>
    stints.reduce(
      (all, { stall_id, ...period }) => {
        const made = madeIn(period).get(stall_id)
        return made ? add(all, made) : all
      },
      { num: 0, sum: 0, costed: { num: 0, sum: 0, cost: 0 } },
    )
}

const add = (one: Sales, other: Sales): Sales => ({
  num: one.num + other.num,
  sum: one.sum + other.sum,
  costed: {
    num: one.costed.num + other.costed.num,
    sum: one.costed.sum + other.costed.sum,
    cost: one.costed.cost + other.costed.cost,
  },
})

/** Portions that were sold of these dishes so far. */
export function soldPortions({ sql, staff }: ActingShop, dishes: number[]) {
  const rows = sql.all<{ dish: number; sold: number }>`
    with unsold as materialized (
      select dish_id, hundredths from orders_without_guests as orders cross join order_lines on order_id = orders.id
      where store_id = ${staff.store_id})
    select value as dish, (
      (select coalesce(sum(hundredths), 0) from order_lines where dish_id = value) -
      (select coalesce(sum(hundredths), 0) from unsold where dish_id = value)) / 100.0 as sold
    from json_each(${JSON.stringify(dishes)})`
  const portions = new Map(rows.map(({ dish, sold }) => [dish, sold]))
  return (dish: number) => portions.get(dish) ?? 0
}

/** The most first, and of as many what sold for more */
const ranked = (sales: Map<number, Sales>, by: 'num' | 'sum') =>
  [...sales].sort(([, one], [, other]) => other[by] - one[by] || other.sum - one.sum)

/** How much of each dish was sold */
export function dishRanking(shop: ActingShop, period: Period): DishSales[] {
  const names = namesOf(shop.sql.all`select id, name from dishes where store_id = ${shop.staff.store_id}`)
  return ranked(salesBy(shop, period, 'dish'), 'num').map(([dish, { num, sum }]) => ({
    dishes_name: names.get(dish)!,
    num,
    sum: toYuan(sum),
  }))
}

/** What each station's dishes sold for */
export function stallRanking(shop: ActingShop, period: Period): StallSales[] {
  const names = namesOf(shop.sql.all`select id, name from stalls where store_id = ${shop.staff.store_id}`)
  return ranked(salesBy(shop, period, 'stall'), 'sum').map(([stall, { num, sum }]) => ({
    stall_name: names.get(stall) ?? '其他',
    num,
    sum: toYuan(sum),
  }))
}

const namesOf = (rows: { id: number; name: string }[]) => new Map(rows.map(({ id, name }) => [id, name]))

/** What the menu offers, and what of it is new this month. */
export const dishesOnSale = ({ sql, staff, now }: ActingShop) =>
  sql.get<{ dishes: number; dishes_num: number }>`
    select count(*) as dishes, count(*) filter (where create_time >= ${periodOf({ now }, { type: periodKind.month }).from}) as dishes_num
    from dishes where store_id = ${staff.store_id} and is_show = 0`!

interface SoldLine {
  id: number
  order_sn: string
  table_name: string | null
  create_time: number
  quantity: number
  unit: string
  status: LineStatus
  /** Of one, and of the whole line at both prices */
  price: number
  amount: number
  vip_amount: number
  vip: 0 | 1 | null
  stall_name: string | null
}

/**
 * When a dish was sold, the latest first; with `ended` also what was returned, exchanged, refunded or given away. As in all
 * figures, what guests order after midnight belongs to the day on which they sat down.
 */
export function salesOf(shop: ActingShop, dish: number, { from, to }: Period, paging: Paging, ended = false) {
  const { sql, staff } = shop
  // Nothing is ordered earlier than its guests sit down: so the index leaves out what is older.
  const sold = sql.part`
    dish_id = ${dish} and order_lines.create_time >= ${from} and hundredths >= ${ended ? 0 : 1}
      and meals.store_id = ${staff.store_id} and meals.counted_time >= ${from} and meals.counted_time < ${to}`
  return paged(
    paging,
    sql.get<{ total: number }>`
      select count(*) as total from order_lines cross join meals on meals.id = order_lines.order_id where ${sold}`!
      .total,
    (limit, offset) => sql.all<SoldLine>`
      select order_lines.id, order_sn, tables.name as table_name, order_lines.create_time, quantity, order_lines.unit, price, amount,
        vip_amount, vip, iif(gift and not ended, ${lineStatus.gift}, order_lines.status) as status, stalls.name as stall_name
      from order_lines
      cross join meals on meals.id = order_lines.order_id
      join orders on orders.id = order_lines.order_id
      left join tables on tables.id = orders.table_id
      left join stalls on stalls.id = order_lines.stall_id
      where ${sold}
      order by order_lines.create_time desc, order_lines.id desc limit ${limit} offset ${offset}`,
  )
}
