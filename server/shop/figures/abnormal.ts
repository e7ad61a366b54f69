/*
 * Reads the dishes of one store that were refunded, returned, exchanged or given away in a period,
 * and shapes them for two answers. Both go through the same query, so they agree on which lines
 * belong to the period and on their order. One files the lines under a label for their kind, the
 * other keeps only what came back and adds who took part.
 */
import { authorizationStatus, lineStatus } from '#contract/codes.ts'
import type { AbnormalRow, ReturnedDishes } from '#contract/figures.ts'
import { toYuan } from '../money.ts'
import type { ActingShop } from '../shop.ts'
import type { Period } from './periods.ts'

interface AbnormalLine {
  /**
   * Has to be a key of `groups`: the lookup there is asserted, so a kind without a label would be
   * filed under "undefined".
   */
  kind: 4 | 5 | 8 | 9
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
  /** Before that, where a manager had to agree */
  asked_time: number
}

/** What came back, was exchanged or given away of the meals of a period, the latest first. */
const abnormalLines = ({ sql, staff }: ActingShop, { from, to }: Period) =>
  sql.all<AbnormalLine>`
    select kind, order_sn, coalesce(tables.name, '') as table_name, dishes_name, num, sum, abnormal_dishes.remark,
      accounts.name as employee_name, coalesce(managers.name, '') as manager_name, order_time,
      abnormal_dishes.create_time, coalesce((
        select max(create_time) from authorizations
        where order_id = abnormal_dishes.order_id and status = ${authorizationStatus.approved}
          and approver_id = abnormal_dishes.approver_id
          and line_id = (select line_id from abnormal_lines where id = abnormal_dishes.id)),
        abnormal_dishes.create_time) as asked_time
    from abnormal_dishes
    join orders on orders.id = abnormal_dishes.order_id
    join accounts on accounts.id = abnormal_dishes.employee_id
    left join accounts as managers on managers.id = approver_id
    left join tables on tables.id = abnormal_dishes.table_id
    where abnormal_dishes.store_id = ${staff.store_id} and abnormal_dishes.counted_time >= ${from} and abnormal_dishes.counted_time < ${to}
      -- Nothing comes back before it was ordered: by the guests of this period, or by those of them who had reserved.
      and abnormal_dishes.create_time >= min(${from}, coalesce((
        select min(reserved.create_time) from reservations cross join orders as reserved on reserved.id = order_id
        where appoint_time >= ${from - 86_400} and appoint_time < ${to + 86_400}), ${from}))
    order by abnormal_dishes.create_time desc, abnormal_dishes.id desc`

const { refunded, returned, exchanged, gift } = lineStatus
/**
 * Two kinds share a label, so refunded and returned dishes end up in one list.
 */
const groups: Record<number, string> = { [refunded]: '退菜', [returned]: '退菜', [exchanged]: '换菜', [gift]: '赠菜' }

export function abnormalDishes(shop: ActingShop, period: Period) {
  const abnormal: Record<string, AbnormalRow[]> = {}
  // A label appears only once a line needs it: without exchanges there is no 换菜 key, and a period
  // without lines gives an empty object.
  for (const { kind, sum, dishes_name, num, remark, table_name, order_time, create_time } of abnormalLines(
    shop,
    period,
  ))
    (abnormal[groups[kind]!] ??= []).push({
      dishes_name,
      num,
      price: toYuan(sum),
      remark,
      table_name,
      order_time,
      create_time,
    })
  return abnormal
}

/**
 * Each line becomes an entry with a single dish, even if several are of one order. The times
 * change names: `create_time` is when the dish was ordered, `update_time` when its return was
 * asked for. Asked at 12:00 and approved at 12:30, it shows 12:00.
 */
export const returnedDishes = (shop: ActingShop, period: Period): ReturnedDishes[] =>
  abnormalLines(shop, period)
    .filter(({ kind }) => kind === refunded || kind === returned)
    .map(({ order_sn, employee_name, manager_name, remark, dishes_name, num, sum, order_time, asked_time }) => ({
      order_sn,
      employee_name,
      manager_name,
      remark,
      sum: toYuan(sum),
      dishes: [{ name: dishes_name, num }],
      create_time: order_time,
      update_time: asked_time,
    }))
