/*
 * Answers two reports: one coupon with the members who got it, and the members who paid with
 * coupons, with the money behind them. Both take a coupon as used only once its row in discounts
 * is final, so one that is merely reserved on an order still counts as unused. The first has the
 * database cut the page and counts separately; the second loads every matching member before it
 * cuts, since its totals need them all.
 */
import { orderType } from '#contract/codes.ts'
import type { CouponDetail, CouponUse, CouponUses } from '#contract/coupons.ts'
import { between } from '../days.ts'
import { activitiesGiving } from '../members/recharge-offers.ts'
import { withView } from '../members/members.ts'
import { toYuan } from '../money.ts'
import { pageOf, paged, type Paging } from '../paging.ts'
import type { StaffedShop } from '../shop.ts'
import { findCoupon, toCoupon } from './coupons.ts'
import { whyNotGranted } from './granting.ts'

interface Filter extends Paging {
  id: number
  /** 1 those that were used */
  status: 0 | 1
  /** The days on which members got them */
  start_time: string
  end_time: string
}

/** A coupon, and who got it. One that was paid with is used, for good. */
export function couponDetail(shop: StaffedShop, { id, status, start_time, end_time, ...paging }: Filter): CouponDetail {
  const { sql } = shop
  // Has to come first: it refuses a coupon that isn't this store's, and the counts below go by the
  // coupon's id alone.
  const coupon = findCoupon(shop, id)
  const gotIn = ({ from, to }: ReturnType<typeof between>) =>
    sql.part`coupon_id = ${id} and held_coupons.create_time >= ${from} and held_coupons.create_time < ${to}`
  const isUsed = sql.part`exists (select 1 from discounts where held_coupon_id = held_coupons.id and final)`
  const count = (days: ReturnType<typeof between>) =>
    sql.get<{ grant_total: number; used: number }>`
      select count(*) as grant_total, count(*) filter (where ${isUsed}) as used from held_coupons where ${gotIn(days)}`!
  const days = between(start_time, end_time)
  // The count without dates ends up in `num`; the one for the chosen days only sizes the list.
  const [all, { grant_total, used }] = [count(between()), count(days)]
  // The total has to agree with the `isUsed = status` filter, or the last pages would be missing
  // or empty. With 10 got in these days and 4 of them used, status 1 pages through 4 and status 0
  // through 6.
  const page = paged(
    paging,
    status ? used : grant_total - used,
    (limit, offset) => sql.all<{ id: number; create_time: number; phone: string }>`
      select held_coupons.id, held_coupons.create_time, phone
      from held_coupons join members on members.id = member_id
      where ${gotIn(days)} and ${isUsed} = ${status}
      order by held_coupons.create_time desc, held_coupons.id desc limit ${limit} offset ${offset}`,
  )
  const list = {
    ...page,
    data: page.data.map(withView).map(({ id, create_time, phone_view }) => ({ id, create_time, phone_view })),
  }
  return {
    ...toCoupon(coupon),
    ungrantable: whyNotGranted(shop, coupon),
    activities: activitiesGiving(shop, id),
    list,
    num: { ...all, unused: all.grant_total - all.used },
  }
}

/**
 * Who used a coupon of this store, what they paid on those orders, and all that they paid on meals: members use their
 * coupons in each store of the chain. `id` 0 means any coupon.
 */
export function couponUses(
  { sql, staff }: StaffedShop,
  { id, share, ...paging }: Paging & { id: number; share?: 0 | 1 },
): CouponUses {
  // Grouping by member and order first makes the money of an order count once, however many
  // coupons it took: two coupons on an order paid with 5000 give one row with count 2 and paid
  // 5000, where a plain join would add up 10000. Without `share`, the coalesce compares the column
  // with itself, so both kinds pass.
  const rows = sql.all<CouponUse>`
    with uses as (
      select member_id, order_id, count(*) as count,
        (select coalesce(sum(paid), 0) from money_received where order_id = discounts.order_id) as paid
      from coupons
      join held_coupons on coupon_id = coupons.id
      join discounts on held_coupon_id = held_coupons.id and final
      where store_id = ${staff.store_id} and ${id} in (0, coupons.id) and share = coalesce(${share ?? null}, share)
      group by member_id, order_id
    )
    select members.id, portrait, nickname, sum(paid) as sum, sum(count) as count,
      (select coalesce(sum(paid), 0) from orders join money_received on order_id = orders.id
        where member_id = members.id and orders.type <> ${orderType.recharge} and settle_time is not null) as total
    from uses join members on members.id = member_id
    group by members.id order by sum desc, members.id`
  // Adds up all rows, not just the page, and before the change to yuan.
  const sumOf = (field: 'sum' | 'count' | 'total') => rows.reduce((sum, row) => sum + row[field], 0)
  const page = pageOf(rows, paging)
  return {
    ...page,
    data: page.data.map((row) => ({ ...row, sum: toYuan(row.sum), total: toYuan(row.total) })),
    num: { people: rows.length, income: toYuan(sumOf('sum')), count: sumOf('count'), total: toYuan(sumOf('total')) },
  }
}
