/*
 * Fills both stores with their menus, then gives the kitchen staff their stalls. Stalls and
 * categories have no list of their own: each is inserted when the first dish that names it comes
 * up. The menus therefore go in first, since the tableware and the stalls of the cooks are looked
 * up by name or id among the new rows.
 */
import { departmentType, dishKind } from '#contract/codes.ts'
import { attributes } from '../../shop/menu/attributes.ts'
import { searchKeys } from '../../shop/menu/pinyin.ts'
import type { Shop } from '../../shop/shop.ts'
import { keepJobs } from '../../shop/people/jobs.ts'
import type { Demo } from './index.ts'
import { noodleBarMenu, restaurantMenu, type MenuItem } from './menu.ts'

/**
 * Username to stall. Each name has to occur as a station in the restaurant's menu, or the lookup
 * yields null and the cook ends up without a stall.
 */
const stations = { majun: '凉菜', gaofeng: '海鲜', songyun: '面点' }

/**
 * Rounds because the product of a decimal price can miss the whole number: 19.9 * 100 gives
 * 1989.9999999999998, and 1990 is stored.
 */
const toFen = (yuan: number) => Math.round(yuan * 100)

export function seedDishes(shop: Shop, { restaurant, noodleBar }: Demo) {
  addMenu(shop, restaurant, restaurantMenu)
  addMenu(shop, noodleBar, noodleBarMenu)

  // Every guest has a set of tableware.
  shop.sql.run`update stores set base_id = (select id from dishes where name = '消毒餐具') where id = ${restaurant}`

  // Cooks work at the hot station, unless they have another.
  shop.sql.run`
    update staff set stall_id = (select min(id) from stalls where store_id = staff.store_id)
    where department_id in (select id from departments where type = ${departmentType.kitchen})`
  // Has to follow the update above, which would otherwise put these cooks back at the lowest stall
  // id of their store.
  for (const [username, station] of Object.entries(stations))
    shop.sql.run`
      update staff set stall_id = (select id from stalls where store_id = ${restaurant} and name = ${station})
      where account_id = (select id from accounts where username = ${username})`
  // They have done so all the year.
  keepJobs({ ...shop, now: () => 0 })
}

function addMenu({ sql, now }: Shop, store: number, menu: MenuItem[]) {
  const added = now() - 400 * 24 * 3600
  // Both maps live for one call, so two stores that use the same name get separate rows.
  const stalls = new Map<string, number>()
  const categories = new Map<string, number>()
  for (const dish of menu) {
    if (!stalls.has(dish.station)) {
      const { lastInsertRowid } = sql.run`insert into stalls (store_id, name) values (${store}, ${dish.station})`
      stalls.set(dish.station, lastInsertRowid)
    }
    // The first dish of a category also settles its type. The size is read before the new entry is
    // added, so sort runs 1, 2, 3 in menu order.
    if (!categories.has(dish.category)) {
      const { lastInsertRowid } = sql.run`
        insert into categories (store_id, name, type, sort)
        values (${store}, ${dish.category}, ${dish.is_product}, ${categories.size + 1})`
      categories.set(dish.category, lastInsertRowid)
    }
    const { pinyin, abbr } = searchKeys(dish.name)
    sql.run`
      insert into dishes (store_id, classification_id, stall_id, name, pinyin, abbr, is_product, limited, type,
        selling_price, vip_price, gross_profit, unit, by_weight, minimum, photo, content, production_method, card, create_time)
      values (${store}, ${categories.get(dish.category)!}, ${stalls.get(dish.station)!}, ${dish.name}, ${pinyin}, ${abbr},
        ${dish.is_product}, ${dish.is_product}, ${dish.type}, ${toFen(dish.selling_price)}, ${toFen(dish.vip_price)},
        ${costOf(dish)}, ${dish.unit},
        ${dish.by_weight}, ${dish.minimum}, ${dish.photo}, ${dish.content}, ${dish.production_method},
        ${JSON.stringify({ cook_category: techniqueOf(dish) })}, ${added})`
  }
}

/**
 * An empty method has to be ruled out first, since every string includes the empty one and the
 * first attribute would match. Without a match the id is 0.
 */
const techniqueOf = ({ production_method: method }: MenuItem) =>
  attributes[1].find(({ attr_name }) => method && attr_name.includes(method))?.id ?? 0

/** What the ingredients come to: between a quarter and half of the price. Nobody has estimated the staples. */
const costOf = ({ type, selling_price, name }: MenuItem) =>
  type === dishKind.staple ? null : toFen(selling_price * (0.25 + (name.charCodeAt(0) % 26) / 100))
