import { orderType, paymentType, periodKind } from '#contract/codes.ts'
import type { Calls, CheckedOf } from '#contract/index.ts'
import type { OrderList, OrderListRow } from '#contract/orders.ts'
import { toYuan } from '../money.ts'
import { pageOf } from '../paging.ts'
import { discountType } from '../payments/discounts.ts'
import { may } from '../people/access.ts'
import { due } from '../payments/due.ts'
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
  const { flow, receipts } = business(shop, period, isSearch(asked) ? ids : undefined)
  return {
    ...page,
    data: page.data.map((id) => toRow(shop, id)),
    statistics: { sum: toYuan(flow), paid: toYuan(receipts), ...leftOff(shop, ids) },
  }
}

function daysOf({ time, start, end }: Asked) {
  if (time === 0) return { type: periodKind.day }
  if (time === 3) return { type: periodKind.range, day: start, end }
  return { type: periodKind.month, step: time === 2 ? -1 : 0 }
}

const isSearch = ({ type, search_val }: Asked) => type !== 0 || search_val.trim() !== ''

/** Recharges that nobody paid, and tables that were closed again, are no orders to an owner. */
function matching(shop: StaffedShop, { from, to }: Period, { type, search_key: key, search_val }: Asked) {
  const { sql, staff } = shop
  const wanted = search_val.trim().toLowerCase()
  // Whoever may not look a member up doesn't get to guess their number either.
  const knowsGuests = Number(may(shop, 'find members'))
  const { ids } = sql.get<{ ids: string }>`
    select json_group_array(orders.id order by counted_time desc, orders.id desc) as ids from orders
    left join tables on tables.id = orders.table_id
    left join members on members.id = orders.member_id
    left join reservations on reservations.order_id = orders.id
    where orders.store_id = ${staff.store_id} and counted_time >= ${from} and counted_time < ${to}
      and ${type} in (0, orders.type)
      and (settle_time is not null or close_time is null)
      and (${wanted} = ''
        or (${key} = 'area_id' and area_id = cast(${wanted} as integer))
        or (${key} in ('', 'room_id') and instr(lower(tables.name), ${wanted}))
        or (${key} in ('', 'phone') and ${knowsGuests} and (instr(members.phone, ${wanted}) or instr(reservations.phone, ${wanted}))))`!
  return JSON.parse(ids) as number[]
}

function toRow(shop: StaffedShop, id: number): OrderListRow {
  const row = shop.sql.get<Omit<OrderListRow, 'merge_sn' | 'amount' | 'vip_amount' | 'is_vip'>>`
    select orders.id, type, order_sn, coalesce(areas.name, '') as area_name, coalesce(tables.name, '') as table_name,
      coalesce(table_id, 0) as room_id, accounts.name as user_name, counted_time as create_time
    from orders
    join accounts on accounts.id = employee_id
    left join tables on tables.id = table_id
    left join areas on areas.id = area_id
    where orders.id = ${id}`!
  const { gross, discounts } = due(shop, id)
  const ofMembers = discounts.find((discount) => discount.type === discountType.memberPrices && !discount.lapsed)
  return {
    ...row,
    merge_sn: row.type === orderType.banquet ? row.order_sn : '',
    amount: toYuan(gross),
    vip_amount: toYuan(gross - (ofMembers?.sum ?? 0)),
    is_vip: ofMembers ? 1 : 0,
  }
}

/** Of the discounts, what coupons granted, and the fen that were let go at the checkout. */
function leftOff({ sql }: StaffedShop, ids: number[]) {
  const orders = JSON.stringify(ids)
  const { coupons, rounding } = sql.get<{ coupons: number; rounding: number }>`
    with chosen as materialized (select value as id from json_each(${orders}))
    select
      (select coalesce(sum(amount), 0) from chosen cross join received_and_rounded on order_id = chosen.id
        where type = ${paymentType.rounding}) as rounding,
      (select coalesce(sum(sum), 0) from chosen cross join discounts on order_id = chosen.id
        where final = 1 and type = ${discountType.coupon}) as coupons`!
  return { coupons: toYuan(coupons), rounding: toYuan(rounding) }
}
