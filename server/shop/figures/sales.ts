import { periodKind } from '#contract/codes.ts'
import type { DishSales, StallSales } from '#contract/figures.ts'
import { toYuan } from '../money.ts'
import type { ActingShop } from '../shop.ts'
import { periodOf, type Period } from './periods.ts'

/** What was charged for, in fen at ordinary prices. Returned, exchanged and given dishes are not in it. */
export interface Sales {
  /** Portions; of what is weighed, units with two decimals */
  num: number
  sum: number
  /** In per cent of what sold dishes brought beyond their estimated cost; those without one are left out. */
  margin: number
}

/** By dish, by the station that made it (0 where there was none), or by whose business it is. */
export function salesBy({ sql, staff }: ActingShop, { from, to }: Period, by: 'dish' | 'stall' | 'person') {
  const { sold } = sql.get<{ sold: string }>`
    select totals(
      case ${by} when 'dish' then dish_id when 'stall' then coalesce(stall_id, 0) else server_id end,
      hundredths, amount, iif(cost is null, 0, amount), coalesce(cost, 0) * hundredths / 100.0) as sold
    from meals cross join order_lines on order_id = meals.id
    where store_id = ${staff.store_id} and counted_time >= ${from} and counted_time < ${to} and hundredths > 0`!
  const rows = JSON.parse(sold) as [key: number, hundredths: number, sum: number, costed: number, cost: number][]
  return new Map(
    rows.map(([key, hundredths, sum, costed, cost]): [number, Sales] => [
      key,
      { num: hundredths / 100, sum, margin: costed ? Math.round(((costed - cost) / costed) * 10_000) / 100 : 0 },
    ]),
  )
}

/** The ranking of dishes and of stations, by what they sold for. */
const ranked = (sales: Map<number, Sales>) => [...sales].sort(([, one], [, other]) => other.sum - one.sum)

export function dishRanking(shop: ActingShop, period: Period): DishSales[] {
  const names = namesOf(shop.sql.all`select id, name from dishes where store_id = ${shop.staff.store_id}`)
  return ranked(salesBy(shop, period, 'dish')).map(([dish, { num, sum }]) => ({
    dishes_name: names.get(dish)!,
    num,
    sum: toYuan(sum),
  }))
}

export function stallRanking(shop: ActingShop, period: Period): StallSales[] {
  const names = namesOf(shop.sql.all`select id, name from stalls where store_id = ${shop.staff.store_id}`)
  return ranked(salesBy(shop, period, 'stall')).map(([stall, { num, sum }]) => ({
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
