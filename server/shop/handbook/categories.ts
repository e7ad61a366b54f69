import type { RulesCategory } from '#contract/handbook.ts'
import { firstFew, nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

export const categoriesOf = ({ sql, staff }: StaffedShop) =>
  sql.all<RulesCategory>`
    select id, name, cover from policy_categories where store_id = ${staff.store_id} order by id`

export function saveCategory(
  shop: StaffedShop,
  { id, name: typed, cover }: { id?: number; name: string; cover: string },
) {
  const { sql, staff } = shop
  const name = nameFrom(typed, '类别名称')
  if (categoriesOf(shop).some((other) => other.name === name && other.id !== id)) refuse('已有同名的类别')
  if (id) findCategory(shop, id)
  if (id) sql.run`update policy_categories set name = ${name}, cover = ${cover} where id = ${id}`
  else sql.run`insert into policy_categories (store_id, name, cover) values (${staff.store_id}, ${name}, ${cover})`
}

export function deleteCategory(shop: StaffedShop, id: number) {
  const { sql } = shop
  findCategory(shop, id)
  const documents = sql.all<{ name: string }>`
    select title as name from policies where category_id = ${id} order by id`
  if (documents.length) refuse(`该类别下还有${documents.length}份制度（${firstFew(documents)}），不能删除`)
  sql.run`delete from policy_categories where id = ${id}`
}

export const findCategory = (shop: StaffedShop, id: number) =>
  categoriesOf(shop).find((category) => category.id === id) ?? refuseGone('类别')
