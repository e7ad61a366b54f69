import { orderType, periodKind } from '#contract/codes.ts'
import type { Calls, CheckedOf } from '#contract/index.ts'
import type { OrderList, OrderListRow } from '#contract/orders.ts'
import { plainPhone } from '#contract/rules/phone.ts'
import { linesOf } from '../dining/order-view.ts'
import { toYuan } from '../money.ts'
import type { OrderRow } from '../orders/orders.ts'
import { pageOf } from '../paging.ts'
import { ensureMay, may } from '../people/access.ts'
import { pricesNamed } from '../payments/due.ts'
import type { StaffedShop } from '../shop.ts'
import { business } from './business.ts'
import { periodOf, type Period } from './periods.ts'

type Asked = CheckedOf<Calls['order/']>

/**
 * The store's orders of some days, the latest first. Recharges, and reservations whose guests are still expected, are
 * listed; the totals are those of the meals.
 */
export function orderList(shop: StaffedShop, asked: Asked): OrderList {
  const period = periodOf(shop, daysOf(asked))
  const ids = matching(shop, period, asked)
  const page = pageOf(ids, asked)
  const sums = business(shop, period, isSearch(asked) ? ids : undefined)
  return {
    ...page,
    data: page.data.map((id) => toRow(shop, id)),
    statistics: {
      sum: toYuan(sums.flow),
      paid: toYuan(sums.receipts),
      coupons: toYuan(sums.coupons),
      rounding: toYuan(sums.rounding),
    },
  }
}

function daysOf({ time, start, end }: Asked) {
  if (time === 0) return { type: periodKind.day }
  if (time === 3) return { type: periodKind.range, day: start, end }
  return { type: periodKind.month, step: time === 2 ? -1 : 0 }
}

const isSearch = ({ type, search_val }: Asked) => type !== 0 || search_val.trim() !== ''

/** Recharges that nobody paid, and tables that were closed again, are no orders to an owner, unless dishes came back. */
function matching(shop: StaffedShop, { from, to }: Period, { type, search_key: key, search_val }: Asked) {
  const { sql, staff } = shop
  const [wanted, phone] = [search_val.trim().toLowerCase(), plainPhone(search_val)]
  // Whoever may not look a member up doesn't get to guess their number either.
  if (wanted && key === 'phone') ensureMay(shop, 'find members', '您没有查找会员的权限，请找店长开通')
  const knowsGuests = Number(may(shop, 'find members'))
  const { ids } = sql.get<{ ids: string }>`
    select json_group_array(id) as ids from (
      select id from orders
      where store_id = ${staff.store_id} and counted_time >= ${from} and counted_time < ${to}
        and ${type} in (0, type) and (settle_time is not null or close_time is null
          or exists (select 1 from order_lines join abnormal_lines on line_id = order_lines.id where order_id = orders.id))
        and (${wanted} = ''
          or (${key} = 'area_id' and table_id in (select id from tables where area_id = cast(${wanted} as integer)))
          or (${key} in ('', 'room_id') and table_id in (select id from tables where instr(lower(name), ${wanted})))
          or (${key} in ('', 'phone') and ${knowsGuests} and (
            member_id in (select id from members where instr(phone, ${phone}))
            or id in (select order_id from reservations where instr(phone, ${phone})))))
      order by counted_time desc, id desc)`!
  return JSON.parse(ids) as number[]
}

function toRow(shop: StaffedShop, id: number): OrderListRow {
  const { member_id, ...row } = shop.sql.get<
    Omit<OrderListRow, 'merge_sn' | 'amount' | 'vip_amount' | 'is_vip'> & Pick<OrderRow, 'member_id'>
  >`
    select orders.id, member_id, type, order_sn, coalesce(areas.name, '') as area_name, coalesce(tables.name, '') as table_name,
      coalesce(table_id, 0) as room_id, accounts.name as user_name, counted_time as create_time
    from orders
    join accounts on accounts.id = employee_id
    left join tables on tables.id = table_id
    left join areas on areas.id = area_id
    where orders.id = ${id}`!
  const named = pricesNamed(shop, { id, member_id })
  const { gross } = named.bill
  const forMembers = () => linesOf(shop, id, named.unpaid).reduce((sum, { vip_amount }) => sum + vip_amount, 0)
  return {
    ...row,
    merge_sn: row.type === orderType.banquet ? row.order_sn : '',
    amount: toYuan(gross),
    vip_amount: toYuan(named.forMembers ? forMembers() : gross),
    is_vip: named.forMembers ? 1 : 0,
  }
}
