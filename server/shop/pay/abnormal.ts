import { lineStatus } from '#contract/codes.ts'
import type { AbnormalDishList, AbnormalDishLog } from '#contract/dividends.ts'
import type { Period } from '../figures/periods.ts'
import { toYuan } from '../money.ts'
import { pageOf, type Paging } from '../paging.ts'
import { may } from '../people/access.ts'
import { findStaff, isInKitchen } from '../people/staff.ts'
import { refuse, refuseChoice } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

interface Filter {
  /** Whose station it comes from; 0 is all of the kitchen */
  employee_id: number
  /** What somebody was charged with already, in place of what waits */
  allocated: boolean
  type: number
}

const { refunded, returned } = lineStatus

export const stationOf = ({ sql, staff }: StaffedShop, employee_id: number) =>
  sql.get<{ stall_id: number | null }>`
    select stall_id from staff where account_id = ${employee_id} and store_id = ${staff.store_id}`?.stall_id

/**
 * A dish that came back is the business of those who were at its station when its guests sat down,
 * wherever they are now.
 */
const madeIt = ({ sql, staff }: StaffedShop, employee_id: number) =>
  sql.part`exists (
    select 1 from jobs
    where account_id = ${employee_id} and jobs.store_id = ${staff.store_id} and jobs.stall_id = abnormal_dishes.stall_id
      and start_time <= counted_time and coalesce(end_time > counted_time, 1))`

/** Until somebody is charged with a dish, it is their whole station's. The latest come first. */
export function abnormalDishesOf(
  shop: StaffedShop,
  { from, to }: Period,
  { employee_id, allocated, type }: Filter,
  paging: Paging,
): AbnormalDishList {
  const { sql, staff } = shop
  // All that wait are told at once, thousands after some years: so the database picks them, and tells
  // no more than is shown.
  const rows = sql.all<AbnormalDishLog>`
    select abnormal_dishes.id, dishes_name, photo as dishes_pic, sum as price, remark, coalesce(charged_id, 0) as employee_id,
      -- To whoever looks at it, a dish came back, whether or not its price went back as well.
      iif(kind = ${refunded}, ${returned}, kind) as log_type,
      coalesce(accounts.name, '') as employee_name, coalesce(portrait, '') as portrait, order_time
    from abnormal_dishes
    join dishes on dishes.id = dish_id
    left join accounts on accounts.id = charged_id
    where abnormal_dishes.store_id = ${staff.store_id} and counted_time >= ${from} and counted_time < ${to}
      and (charged_id is not null) = ${Number(allocated)} and ${type} in (0, log_type)
      and (${employee_id} in (0, charged_id) or ${madeIt(shop, employee_id)})
    order by abnormal_dishes.create_time desc, abnormal_dishes.id desc`
  const sum = rows.reduce((all, { price }) => all + price, 0)
  for (const row of rows) row.price = toYuan(row.price)
  const whole = { data: rows, lastPage: true, pageCount: 1, thisPage: 1, total: rows.length }
  const only_stall = may(shop, 'abnormal dishes') ? undefined : (stationOf(shop, staff.id) ?? 0)
  return { ...(paging.page ? pageOf(rows, paging) : whole), total_price: toYuan(sum), only_stall }
}

/**
 * From now on one of the kitchen answers for these dishes, no longer the whole station. Its people settle that among
 * themselves; whoever looks after such dishes charges anybody, and somebody else than `from` if that was wrong.
 */
export function charge(shop: StaffedShop, ids: number[], to: number, from = 0) {
  const { sql, staff } = shop
  if (!ids.length) refuse('请选择要调拨的菜品')
  if (!to) refuse('请选择负责人')
  const person = findStaff(shop, to, staff.store_id) ?? refuseChoice('员工', '已离职')
  const anyStation = may(shop, 'abnormal dishes')
  if (anyStation && !isInKitchen(shop, person)) refuse(`${person.name}不在后厨，请重选负责人`)
  for (const id of new Set(ids)) {
    const dish = sql.get<{ theirs: 0 | 1 }>`
      select ${madeIt(shop, to)} as theirs from abnormal_dishes
      where id = ${id} and store_id = ${staff.store_id} and coalesce(charged_id, 0) = ${anyStation ? from : 0}
        and (${Number(anyStation)} or ${madeIt(shop, staff.id)})`
    if (!dish) return refuse('所选菜品已调拨或不归您，请重选')
    if (!anyStation && !dish.theirs) refuse(`${person.name}当时不在该档口，请重选负责人`)
    sql.run`update abnormal_lines set charged_id = ${to} where id = ${id}`
  }
}
