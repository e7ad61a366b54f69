import dayjs from 'dayjs'
import type { CheckedOf, Calls } from '#contract/index.ts'
import type { OrderList, OrderListRow } from '#contract/orders.ts'
import { toYuan } from '../money.ts'
import { pageOf } from '../paging.ts'
import { discountType } from '../payments/discounts.ts'
import { due } from '../payments/due.ts'
import { orderType, paymentType } from '#contract/codes.ts'
import type { StaffedShop } from '../shop.ts'

type Asked = CheckedOf<Calls['order/']>

/** The store's orders of some days, the latest first, and what they came to together. */
export function orderList(shop: StaffedShop, asked: Asked): OrderList {
  const ids = matching(shop, asked)
  const page = pageOf(ids, asked)
  return { ...page, data: page.data.map((id) => toRow(shop, id)), statistics: statisticsOf(shop, ids) }
}

function periodOf({ time, start, end }: Asked, now: number) {
  if (time === 3) return [start ? dayjs(start).unix() : 0, end ? dayjs(end).endOf('day').unix() : now] as const
  const unit = time === 0 ? 'day' : 'month'
  const day = dayjs.unix(now).subtract(time === 2 ? 1 : 0, 'month')
  return [day.startOf(unit).unix(), day.endOf(unit).unix()] as const
}

/** Recharges that nobody paid, and tables that were closed again, are no orders to an owner. */
function matching({ sql, staff, now }: StaffedShop, asked: Asked) {
  const { type, search_key: key } = asked
  const [from, to] = periodOf(asked, now())
  const wanted = asked.search_val.trim().toLowerCase()
  return sql.all<{ id: number }>`
    select orders.id from orders
    left join tables on tables.id = orders.table_id
    left join members on members.id = orders.member_id
    left join reservations on reservations.order_id = orders.id
    where orders.store_id = ${staff.store_id} and orders.create_time between ${from} and ${to}
      and ${type} in (0, orders.type)
      and (settle_time is not null or (close_time is null and orders.type <> ${orderType.recharge}))
      and (${wanted} = ''
        or (${key} = 'area_id' and area_id = cast(${wanted} as integer))
        or (${key} in ('', 'room_id') and instr(lower(tables.name), ${wanted}))
        or (${key} in ('', 'phone') and (instr(members.phone, ${wanted}) or instr(reservations.phone, ${wanted}))))
    order by orders.create_time desc, orders.id desc`.map(({ id }) => id)
}

function toRow(shop: StaffedShop, id: number): OrderListRow {
  const row = shop.sql.get<Omit<OrderListRow, 'merge_sn' | 'amount' | 'vip_amount' | 'is_vip'>>`
    select orders.id, type, order_sn, coalesce(areas.name, '') as area_name, coalesce(tables.name, '') as table_name,
      coalesce(table_id, 0) as room_id, accounts.name as user_name, orders.create_time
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

function statisticsOf({ sql }: StaffedShop, ids: number[]) {
  const orders = JSON.stringify(ids)
  const sums = sql.get<OrderList['statistics']>`
    with chosen as materialized (select value as id from json_each(${orders}))
    select
      (select coalesce(sum(gross), 0) from chosen join order_sums on order_id = id) as sum,
      (select coalesce(sum(amount), 0) from chosen join money_received on order_id = chosen.id) as paid,
      (select coalesce(sum(amount), 0) from chosen join received_and_rounded on order_id = chosen.id
        where type = ${paymentType.rounding}) as rounding,
      (select coalesce(sum(sum), 0) from chosen join discounts on order_id = chosen.id
        where final = 1 and type = ${discountType.coupon}) as coupons`!
  return {
    paid: toYuan(sums.paid),
    sum: toYuan(sums.sum),
    coupons: toYuan(sums.coupons),
    rounding: toYuan(sums.rounding),
  }
}
