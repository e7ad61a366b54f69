import { lineStatus } from '#contract/codes.ts'
import type { AbnormalDishList } from '#contract/dividends.ts'
import { abnormalLines, type AbnormalLine } from '../figures/abnormal.ts'
import type { Period } from '../figures/periods.ts'
import { toYuan } from '../money.ts'
import { pageOf, type Paging } from '../paging.ts'
import { may } from '../people/access.ts'
import { findStaff } from '../people/staff.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

interface Filter {
  /** Whose station it comes from; 0 is all of the kitchen */
  employee_id: number
  /** What somebody was charged with already, in place of what waits */
  allocated: boolean
  type: number
}

const { refunded, returned } = lineStatus

/** To whoever looks at it, a dish came back, whether or not its price went back as well. */
const typeOf = ({ kind }: AbnormalLine) => (kind === refunded ? returned : kind)

const stationOf = ({ sql, staff }: StaffedShop, employee_id: number) =>
  sql.get<{ stall_id: number | null }>`
    select stall_id from staff where account_id = ${employee_id} and store_id = ${staff.store_id}`?.stall_id

/** Until somebody is charged with a dish, it is their whole station's. */
function isTheirs(shop: StaffedShop, employee_id: number) {
  const station = employee_id && stationOf(shop, employee_id)
  return ({ stall_id, charged_id }: AbnormalLine) =>
    !employee_id || charged_id === employee_id || (stall_id !== null && stall_id === station)
}

export function abnormalDishesOf(
  shop: StaffedShop,
  period: Period,
  { employee_id, allocated, type }: Filter,
  paging: Paging,
): AbnormalDishList {
  const rows = abnormalLines(shop, period)
    .filter(isTheirs(shop, employee_id))
    .filter((line) => (line.charged_id !== null) === allocated && (!type || typeOf(line) === type))
  const people = new Map(
    shop.sql.all<{ id: number; name: string; portrait: string }>`select id, name, portrait from accounts`.map(
      (person) => [person.id, person],
    ),
  )
  const whole = { data: rows, lastPage: true, pageCount: 1, thisPage: 1, total: rows.length }
  const list = paging.page ? pageOf(rows, paging) : whole
  return {
    ...list,
    data: list.data.map((line) => ({
      id: line.id,
      dishes_name: line.dishes_name,
      dishes_pic: line.photo,
      price: toYuan(line.sum),
      remark: line.remark,
      log_type: typeOf(line),
      employee_name: people.get(line.charged_id ?? 0)?.name ?? '',
      portrait: people.get(line.charged_id ?? 0)?.portrait ?? '',
      order_time: line.order_time,
    })),
    total_price: toYuan(rows.reduce((all, { sum }) => all + sum, 0)),
  }
}

/** From now on one of the kitchen answers for these dishes, no longer the whole station. */
export function charge(shop: StaffedShop, ids: number[], to: number) {
  const { sql, staff } = shop
  if (!ids.length) refuse('请选择要调拨的菜品')
  if (!to) refuse('请选择负责人')
  if (!findStaff(shop, to, staff.store_id)) refuse('没有找到该员工')
  const anyStation = may(shop, 'abnormal dishes')
  const station = stationOf(shop, staff.id) ?? 0
  for (const id of new Set(ids)) {
    const { changes } = sql.run`
      update abnormal_lines set charged_id = ${to}
      where id = ${id} and charged_id is null and line_id in (
        select order_lines.id from order_lines join orders on orders.id = order_id
        where store_id = ${staff.store_id} and (${Number(anyStation)} or stall_id = ${station}))`
    if (!changes) refuse('所选菜品已调拨或不属于您的档口，请刷新后重试')
  }
}
