import { lineStatus } from '#contract/codes.ts'
import type { AbnormalRow, ReturnedDishes } from '#contract/figures.ts'
import { toYuan } from '../money.ts'
import type { ActingShop } from '../shop.ts'
import type { Period } from './periods.ts'

export interface AbnormalLine {
  id: number
  kind: 4 | 5 | 8 | 9
  /** Whose dish it was, and who was charged with it */
  stall_id: number | null
  charged_id: number | null
  photo: string
  order_sn: string
  table_name: string
  dishes_name: string
  num: number
  /** What it would have cost */
  sum: number
  remark: string
  employee_name: string
  manager_name: string
  order_time: number
  create_time: number
}

/** What came back, was exchanged or given away of the meals of a period, the latest first. */
export const abnormalLines = ({ sql, staff }: ActingShop, { from, to }: Period) =>
  sql.all<AbnormalLine>`
    select abnormal_lines.id, kind, order_lines.stall_id, charged_id, photo, order_sn, coalesce(tables.name, '') as table_name, order_lines.name as dishes_name, quantity as num,
      cast(round(price * round(quantity * 100) / 100) as integer) as sum, abnormal_lines.remark,
      accounts.name as employee_name, coalesce(managers.name, '') as manager_name,
      order_lines.create_time as order_time, abnormal_lines.create_time
    from abnormal_lines
    cross join order_lines on order_lines.id = line_id
    cross join meals on meals.id = order_lines.order_id
    join orders on orders.id = meals.id
    join dishes on dishes.id = dish_id
    join accounts on accounts.id = abnormal_lines.employee_id
    left join accounts as managers on managers.id = approver_id
    left join tables on tables.id = meals.table_id
    where abnormal_lines.create_time >= ${from}
      and meals.store_id = ${staff.store_id} and meals.counted_time >= ${from} and meals.counted_time < ${to}
    order by abnormal_lines.create_time desc, abnormal_lines.id desc`

const { refunded, returned, exchanged, gift } = lineStatus
const groups: Record<number, string> = { [refunded]: '退菜', [returned]: '退菜', [exchanged]: '换菜', [gift]: '赠菜' }

export function abnormalDishes(shop: ActingShop, period: Period) {
  const abnormal: Record<string, AbnormalRow[]> = {}
  for (const { kind, sum, dishes_name, num, remark, table_name, order_time, create_time } of abnormalLines(
    shop,
    period,
  ))
    (abnormal[groups[kind]!] ??= []).push({
      ...{ dishes_name, num, price: toYuan(sum), remark, table_name, order_time, create_time },
    })
  return abnormal
}

export const returnedDishes = (shop: ActingShop, period: Period): ReturnedDishes[] =>
  abnormalLines(shop, period)
    .filter(({ kind }) => kind === refunded || kind === returned)
    .map(({ order_sn, employee_name, manager_name, remark, dishes_name, num, sum, order_time, create_time }) => ({
      ...{ order_sn, employee_name, manager_name, remark, sum: toYuan(sum) },
      dishes: [{ name: dishes_name, num }],
      create_time: order_time,
      update_time: create_time,
    }))
