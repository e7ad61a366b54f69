import { dividendKind } from '#contract/codes.ts'
import type { ActingShop } from '../shop.ts'

const days = 30

/** What a portion of these dishes has lately brought to the people who make them, in fen. */
export function dividendPerPortion({ sql, staff, now }: ActingShop, dishes: number[]) {
  const rows = sql.all<{ dish: number; bonus: number }>`
    with sold as materialized (
      select dish_id, hundredths, (
        select sum(sum) from earnings
        where order_id = orders.id and line_id = order_lines.id and kind = ${dividendKind.dishes}) as sum
      from orders cross join order_lines on order_id = orders.id
      where store_id = ${staff.store_id} and counted_time >= ${now() - days * 24 * 3600}
        and +dish_id in (select value from json_each(${JSON.stringify(dishes)})) and hundredths > 0)
    select dish_id as dish, sum(sum) * 100.0 / sum(hundredths) as bonus from sold where sum is not null group by dish_id`
  const bonuses = new Map(rows.map(({ dish, bonus }) => [dish, Math.round(bonus)]))
  return (dish: number) => bonuses.get(dish) ?? 0
}
