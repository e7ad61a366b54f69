import type { ActingShop } from '../shop.ts'

const days = 30

/** What a portion of a dish has lately brought to the people who make it, in fen. */
export function dividendPerPortion({ sql, staff, now }: ActingShop) {
  const rows = sql.all<{ dish: number; bonus: number }>`
    with paid as (
      select line_id, sum(sum) as sum
      from orders cross join earnings on earnings.order_id = orders.id
      where orders.store_id = ${staff.store_id} and counted_time >= ${now() - days * 24 * 3600}
        and line_id is not null and month is not null
      group by line_id)
    select dish_id as dish, sum(sum) * 100.0 / sum(hundredths) as bonus
    from paid cross join order_lines on order_lines.id = line_id
    where hundredths > 0 group by dish_id`
  const bonuses = new Map(rows.map(({ dish, bonus }) => [dish, Math.round(bonus)]))
  return (dish: number) => bonuses.get(dish) ?? 0
}
