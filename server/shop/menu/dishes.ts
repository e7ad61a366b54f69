import { shelf } from '#contract/codes.ts'
import type { Dish } from '#contract/kitchen.ts'
import { toYuan } from '../money.ts'
import type { StaffedShop } from '../shop.ts'

interface DishFilter {
  /** Name, pinyin or initials */
  key?: string
  /** Its category; an empty text for all */
  class_id?: string
  is_product?: number
  is_show?: number
  /** With those off the shelf last; else in the order of the menu */
  newestFirst?: boolean
}

/** What the store sells. */
export const menuOf = (shop: StaffedShop, key = '') => dishesOf(shop, { key, is_show: shelf.on })

/** Whatever the store could sell, on the shelf or off it. */
export function dishesOf({ sql, staff }: StaffedShop, filter: DishFilter): Dish[] {
  const { key = '', class_id, is_product, is_show, newestFirst = false } = filter
  const word = key.trim().toLowerCase()
  const category = Number(class_id) || null
  const rows = sql.all<Dish>`
    select id, name, is_product, type, classification_id, stall_id, selling_price, vip_price, selling_price as price,
      unit, by_weight, minimum, stocks, limited, stock_change, is_show, photo, content, production_method, pinyin, abbr
    from dishes
    where store_id = ${staff.store_id} and removed = 0
      and (${category} is null or classification_id = ${category})
      and is_product = coalesce(${is_product ?? null}, is_product) and is_show = coalesce(${is_show ?? null}, is_show)
      and (${word} = '' or instr(lower(name), ${word}) or instr(pinyin, ${word}) or instr(abbr, ${word}))
    order by iif(${Number(newestFirst)}, is_show, 0), iif(${Number(newestFirst)}, create_time, 0) desc, id`
  return rows.map((dish) => ({
    ...dish,
    selling_price: toYuan(dish.selling_price),
    vip_price: toYuan(dish.vip_price),
    price: toYuan(dish.price),
    ...(dish.is_product && { sn: String(dish.id) }),
  }))
}
