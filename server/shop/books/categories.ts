import type { BillCategory } from '#contract/books.ts'
import { billColors, type BillSide } from '#contract/codes.ts'
import { nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

export const categoriesOf = ({ sql, staff }: StaffedShop, side: BillSide, most: number) =>
  sql.all<BillCategory>`
    select id, name, color, type, bill_type from bill_categories
    where store_id = ${staff.store_id} and bill_type = ${side} and removed = 0 order by id limit ${most}`

/** One that bills can still be booked in. */
export const findCategory = ({ sql, staff }: StaffedShop, id: number | null | undefined) =>
  sql.get<BillCategory>`
    select id, name, color, type, bill_type from bill_categories
    where id = ${id ?? 0} and store_id = ${staff.store_id} and removed = 0`

export const categoryForm = (shop: StaffedShop, id: number) => findCategory(shop, id) ?? refuseGone('分类')

type Wanted = Omit<BillCategory, 'id' | 'color'> & { id?: number | null; color?: string }

/** One that is made anew after it was deleted is the old one again, with its bills. */
export function saveCategory(shop: StaffedShop, { id, color, type, bill_type, ...typed }: Wanted) {
  const { sql, staff } = shop
  const name = nameFrom(typed.name, '分类名称', 4)
  const twin = sql.get<{ id: number; removed: number }>`
    select id, removed from bill_categories
    where store_id = ${staff.store_id} and bill_type = ${bill_type} and name = ${name} and id <> ${id ?? 0}
    order by removed, id desc`
  if (twin && !twin.removed) refuse('已有同名的分类')
  if (color && !billColors.includes(color)) refuse('请选择颜色')
  if (!id) {
    sql.run`
      insert into bill_categories (id, store_id, name, color, type, bill_type)
      values (${twin?.id ?? null}, ${staff.store_id}, ${name}, ${color ?? refuse('请选择颜色')}, ${type}, ${bill_type})
      on conflict do update set color = excluded.color, type = excluded.type, removed = 0`
    return
  }
  // Its bills would change sides with it.
  if (categoryForm(shop, id).bill_type !== bill_type) refuseGone('分类')
  sql.run`
    update bill_categories set name = ${name}, color = coalesce(${color ?? null}, color), type = ${type} where id = ${id}`
}

export function removeCategory(shop: StaffedShop, id: number) {
  categoryForm(shop, id)
  shop.sql.run`update bill_categories set removed = 1 where id = ${id}`
}
