/*
 * Lists, finds, saves and deletes the sections of one store's menu. Both writers run their checks
 * first and write last, so a refusal leaves the table as it was. Deleting only marks a row as
 * removed, and lookups pass over such rows. Queries are bound to the staff member's store, so
 * another store's id ends up as one that is gone.
 */
import { itemType, type ItemType } from '#contract/codes.ts'
import type { Category } from '#contract/kitchen.ts'
import { firstFew, nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { couponsFor } from './promised.ts'

/** In the order of the menu. `type` 0 for dishes, 1 for finished goods, without it both. */
export const categoriesOf = ({ sql, staff }: StaffedShop, type?: 0 | 1) =>
  sql.all<Category>`
    select id, name, type, store_id, is_show, sort from categories
    where store_id = ${staff.store_id} and removed = 0 and type = coalesce(${type ?? null}, type)
    order by sort, id`

export const findCategory = (shop: StaffedShop, id: number) =>
  categoriesOf(shop).find((category) => category.id === id) ?? refuseGone('品类')

const dishesIn = ({ sql, staff }: StaffedShop, category: number) =>
  sql.all<{ name: string; is_product: ItemType }>`
    select name, is_product from dishes
    where classification_id = ${category} and store_id = ${staff.store_id} and removed = 0 order by id`

export function saveCategory(shop: StaffedShop, category: { id: number; name: string; type: ItemType }) {
  const { sql, staff } = shop
  const { id, type } = category
  const name = nameFrom(category.name, '品类名称')
  // Type is left out on purpose: a dish section and a finished goods section can't share a name
  // either. A removed one frees its name.
  const twin = sql.get`
    select 1 from categories where store_id = ${staff.store_id} and name = ${name} and id <> ${id} and removed = 0`
  if (twin) refuse('已有同名的品类')
  // The highest sort includes removed sections: after 1, 2 and a removed 5 comes 6, and a store
  // without any starts at 1.
  if (!id) {
    // A new section comes last on the menu.
    sql.run`
      insert into categories (store_id, name, type, sort)
      select ${staff.store_id}, ${name}, ${type}, coalesce(max(sort), 0) + 1
      from categories where store_id = ${staff.store_id}`
    return
  }
  // Dishes carry their own is_product, which has to agree with their section's type, so one dish
  // of the other kind blocks the change.
  const others = dishesIn(shop, id).filter(({ is_product }) => is_product !== type)
  const [held, wanted] = type === itemType.product ? ['菜品', '成品'] : ['成品', '菜品']
  if (others.length) refuse(`该品类下还有${held}（${firstFew(others)}），不能改为${wanted}类`)
  const { changes } = sql.run`
    update categories set name = ${name}, type = ${type} where id = ${id} and store_id = ${staff.store_id} and removed = 0`
  if (!changes) refuseGone('品类')
}

export function deleteCategory(shop: StaffedShop, id: number) {
  const { sql, staff } = shop
  const dishes = dishesIn(shop, id)
  if (dishes.length) refuse(`该品类下还有${dishes.length}个菜品（${firstFew(dishes)}），不能删除`)
  // Coupons can name a whole category, so one without dishes may still be promised to somebody.
  const coupons = couponsFor(shop, { category: id })
  if (coupons.length) refuse(`该品类还有优惠券（${firstFew(coupons)}），不能删除`)
  // Dishes that are gone, and the orders that had them, still name it.
  const { changes } = sql.run`
    update categories set removed = 1 where id = ${id} and store_id = ${staff.store_id} and removed = 0`
  if (!changes) refuseGone('品类')
}
