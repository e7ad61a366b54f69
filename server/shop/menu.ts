/*
 * Reads the dishes of the staff member's store whose is_show is 0, narrowed by a search text, and
 * turns their prices from fen into yuan.
 */
import type { Dish } from '../../contract/kitchen.ts'
import { toYuan } from './money.ts'
import type { StaffedShop } from './shop.ts'

/** What the store sells, found by name, pinyin or initials. */
export function menuOf({ sql, staff }: StaffedShop, search = ''): Dish[] {
  // Lowered here because the query lowers only the name; pinyin and abbr are compared as stored,
  // so capitals in those would never match.
  const key = search.trim().toLowerCase()
  const rows = sql.all<Dish>`
    select id, name, is_product, type, classification_id, stall_id, selling_price, vip_price, selling_price as price,
      unit, by_weight, minimum, stocks, is_show, photo, content, production_method, pinyin, abbr
    from dishes
    where store_id = ${staff.store_id} and is_show = 0
      and (${key} = '' or instr(lower(name), ${key}) or instr(pinyin, ${key}) or instr(abbr, ${key}))
    order by id`
  // Spreading a 0 adds nothing, so sn appears only where is_product is set.
  return rows.map((dish) => ({
    ...dish,
    selling_price: toYuan(dish.selling_price),
    vip_price: toYuan(dish.vip_price),
    price: toYuan(dish.price),
    ...(dish.is_product && { sn: String(dish.id) }),
  }))
}
