import { itemType, type ItemType } from '#contract/codes.ts'
import type { Category } from '#contract/kitchen.ts'
import { nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { isPromised } from './promised.ts'

/** In the order of the menu. `type` 0 for dishes, 1 for finished goods, without it both. */
export const categoriesOf = ({ sql, staff }: StaffedShop, type?: 0 | 1) =>
  sql.all<Category>`
    select id, name, type, store_id, is_show, sort from categories
    where store_id = ${staff.store_id} and removed = 0 and type = coalesce(${type ?? null}, type)
    order by sort, id`

export const findCategory = (shop: StaffedShop, id: number) =>
  categoriesOf(shop).find((category) => category.id === id) ?? refuseGone('品类')

export function saveCategory({ sql, staff }: StaffedShop, category: { id: number; name: string; type: ItemType }) {
  const { id, type } = category
  const name = nameFrom(category.name, '品类名称')
  const twin = sql.get`
    select 1 from categories where store_id = ${staff.store_id} and name = ${name} and id <> ${id} and removed = 0`
  if (twin) refuse('已有同名的品类')
  if (!id) {
    // A new section comes last on the menu.
    sql.run`
      insert into categories (store_id, name, type, sort)
      select ${staff.store_id}, ${name}, ${type}, coalesce(max(sort), 0) + 1
      from categories where store_id = ${staff.store_id}`
    return
  }
  const others = sql.get`
    select 1 from dishes
    where classification_id = ${id} and store_id = ${staff.store_id} and removed = 0 and is_product <> ${type}`
  if (others) refuse(`该品类下还有${type === itemType.product ? '菜品，不能改为成品类' : '成品，不能改为菜品类'}`)
  const { changes } = sql.run`
    update categories set name = ${name}, type = ${type} where id = ${id} and store_id = ${staff.store_id} and removed = 0`
  if (!changes) refuseGone('品类')
}

export function deleteCategory(shop: StaffedShop, id: number) {
  const { sql, staff } = shop
  const { dishes } = sql.get<{ dishes: number }>`
    select count(*) as dishes from dishes
    where classification_id = ${id} and store_id = ${staff.store_id} and removed = 0`!
  if (dishes) refuse(`该品类下还有${dishes}个菜品，不能删除`)
  if (isPromised(shop, { category: id })) refuse('该品类还有优惠券，不能删除')
  // Dishes that are gone, and the orders that had them, still name it.
  const { changes } = sql.run`
    update categories set removed = 1 where id = ${id} and store_id = ${staff.store_id} and removed = 0`
  if (!changes) refuseGone('品类')
}
