/*
 * Keeps a shop's points categories and the rules under them. Reads are limited to the store of the
 * signed-in staff, and writes that go by id alone first look the id up through such a read. Rules
 * are stored with positive points; the sign of a deduction is put on when they are read and taken
 * off again for the form.
 */
import { pointsType, type PointsType } from '#contract/codes.ts'
import type { PointsCategory, PointsRule } from '#contract/points.ts'
import { firstFew, nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

export const categoriesOf = ({ sql, staff }: StaffedShop) =>
  sql.all<PointsCategory>`
    select id, name, type from points_categories where store_id = ${staff.store_id} order by type desc, id`

export function saveCategory(shop: StaffedShop, category: { id?: number; name: string; type: PointsType }) {
  const { sql, staff } = shop
  const { id, type } = category
  const name = nameFrom(category.name, '类别名称')
  // A category may keep its own name when it is edited. A new one has no id, so any namesake in
  // the store stops it.
  if (categoriesOf(shop).some((other) => other.name === name && other.id !== id)) refuse('已有同名的类别')
  // The update goes by id alone: without this it would reach another store's category.
  if (id) findCategory(shop, id)
  if (id) sql.run`update points_categories set name = ${name}, type = ${type} where id = ${id}`
  else sql.run`insert into points_categories (store_id, name, type) values (${staff.store_id}, ${name}, ${type})`
}

export function deleteCategory(shop: StaffedShop, id: number) {
  findCategory(shop, id)
  const rules = pointsRules(shop, { category_id: id }).map(({ content }) => ({ name: content }))
  if (rules.length) refuse(`该类别下还有${rules.length}条制度（${firstFew(rules)}），不能删除`)
  shop.sql.run`delete from points_categories where id = ${id}`
}

export const findCategory = (shop: StaffedShop, id: number) =>
  categoriesOf(shop).find((category) => category.id === id) ?? refuseGone('类别')

/** The rules as they are kept: in hundredths, and with the sign of their kind. */
export const pointsRules = (
  { sql, staff }: StaffedShop,
  { category_id, type }: { category_id?: number; type?: PointsType } = {},
) =>
  sql.all<PointsRule>`
    select id, category_id, content, type, jointly, advanced,
      iif(type = ${pointsType.deduct}, -points, points) as points,
      iif(type = ${pointsType.deduct}, -points_float, points_float) as points_float
    from points_rules
    where store_id = ${staff.store_id} and category_id = coalesce(${category_id ?? null}, category_id)
      and type = coalesce(${type ?? null}, type)
    order by id`

interface WrittenRule {
  id?: number
  category_id?: number
  content: string
  type: PointsType
  /**
   * The lowest points, or the only ones when `points_float` is 0
   */
  points?: number
  points_float?: number
  jointly?: number
  advanced: boolean
}

/** A rule as its form would send it: whatever it does, its points are positive. */
export function ruleForm(shop: StaffedShop, id: number) {
  const rule = pointsRules(shop).find((known) => known.id === id) ?? refuseGone('制度')
  // A deduction kept as 250 is read as -250 and comes to the form as 2.5.
  const [points, points_float] = [rule.points, rule.points_float].map((points) => Math.abs(points) / 100)
  return { ...rule, points, points_float }
}

export function saveRule(shop: StaffedShop, rule: WrittenRule) {
  const { sql, staff } = shop
  const { id = null, category_id, type, points = 0, points_float = 0 } = rule
  // Only deductions carry a share for the superior; for other kinds whatever was sent becomes 0.
  const jointly = type === pointsType.deduct ? (rule.jointly ?? 0) : 0
  if (!category_id) return refuse('请选择条款类型')
  findCategory(shop, category_id)
  const content = nameFrom(rule.content, '条款内容', 200)
  if (points < 0 || points_float < 0) refuse('分值不能为负数')
  if (!points && !points_float) refuse('请输入分值')
  // 0 means no range and passes. With 200 as the lowest, 200 is refused and 300 passes.
  if (points_float && points_float <= points) refuse('最高分值应大于最低分值')
  if (jointly > 100) refuse('上级扣除的百分比不能超过100%')
  // Called only for its refusal: the replace below would otherwise overwrite another store's rule
  // with this id, or bring back a deleted one.
  if (id) ruleForm(shop, id)
  // A replace writes the whole row anew, so a column left out here would lose its value on every
  // edit.
  sql.run`
    insert or replace into points_rules
      (id, store_id, category_id, content, type, points, points_float, jointly, advanced)
    values (${id}, ${staff.store_id}, ${category_id}, ${content}, ${type}, ${points}, ${points_float}, ${jointly},
      ${Number(rule.advanced)})`
}

/** What was given by it keeps its words. */
export function deleteRule({ sql, staff }: StaffedShop, id: number) {
  const { changes } = sql.run`delete from points_rules where id = ${id} and store_id = ${staff.store_id}`
  // No row changes when the rule is already deleted or belongs to another store, and both are
  // refused alike.
  if (!changes) refuseGone('制度')
}
