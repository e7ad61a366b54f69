import { validityType, type Shelf, type ValidityType } from '#contract/codes.ts'
import dayjs from 'dayjs'
import { mostDays, type HeldCoupon } from '#contract/coupons.ts'
import { endOfDay } from '../days.ts'
import { toYuan } from '../money.ts'
import type { ActingShop, Shop } from '../shop.ts'
import type { CouponTerms } from './coupon-rules.ts'

export interface HeldRow extends CouponTerms {
  id: number
  coupon_id: number
  coupon_name: string
  dishes_name: string
  status: Shelf
  validity_type: ValidityType
  validity: number
  /** The order that has it: reserved there, or used up on it */
  order_id: number | null
  /** When it was chosen there: what was good then counts for that bill */
  chosen_time: number | null
  used: number
  /** 1 it is good for every meal */
  unlimited: number
  only_in: string
}

/** What a member holds and has not used, or used on this very order. */
export function heldCoupons({ sql, staff }: ActingShop, member_id: number, order_id = 0) {
  // An order that came to nothing gives its coupons back.
  return sql.all<HeldRow>`
    select held_coupons.id, coupon_id, coupon_name, coupon_type, face_amount, use_condition, superposition as stackable,
      coupons.status, validity_type, validity, held_coupons.start_time, held_coupons.end_time, dishes_id, class_id,
      coalesce(dishes.name, categories.name, '') as dishes_name, discounts.order_id,
      discounts.create_time as chosen_time, coalesce(final, 0) as used, unlimited,
      iif(coupons.store_id <> ${staff.store_id} and coalesce(dishes_id, class_id), store_name, '') as only_in
    from held_coupons
    join coupons on coupons.id = coupon_id
    join stores on stores.id = coupons.store_id
    left join dishes on dishes.id = dishes_id
    left join categories on categories.id = class_id
    left join discounts on discounts.held_coupon_id = held_coupons.id
      and (discounts.order_id = ${order_id} or not unlimited)
      and (final or exists (select 1 from orders where orders.id = discounts.order_id and close_time is null))
    where held_coupons.member_id = ${member_id} and (coalesce(final, 0) = 0 or discounts.order_id = ${order_id})
    order by held_coupons.end_time = 0, held_coupons.end_time, held_coupons.id`
}

/** Those that a member can still use, today or later. */
export const goodCoupons = (shop: ActingShop, member_id: number) =>
  heldCoupons(shop, member_id).filter(({ end_time }) => !end_time || end_time >= shop.now())

/** What phones are told of a coupon: yuan, and 0 where it gives no certain dish. */
export const shown = <Row extends Pick<CouponTerms, 'face_amount' | 'use_condition' | 'dishes_id' | 'class_id'>>(
  row: Row,
) => ({
  ...row,
  face_amount: toYuan(row.face_amount),
  use_condition: toYuan(row.use_condition),
  dishes_id: row.dishes_id ?? 0,
  class_id: row.class_id ?? 0,
})

export const toHeld = ({ order_id: _, chosen_time: _chosen, used: _used, unlimited, ...row }: HeldRow): HeldCoupon => ({
  ...shown(row),
  num: unlimited ? 0 : 1,
})

/** That one recharge brings, of all kinds together */
export const mostGiven = 1000

interface Grant {
  coupon_id: number
  member_id: number
  employee_id?: number
  recharge_id?: number
  unlimited?: boolean
}

interface Validity {
  use_interval: number
  validity_type: ValidityType
  validity: number
  use_start_time: number
  use_end_time: number
}

/** Puts a coupon into a member's hands; its days begin to count now. */
export function giveCoupon({ sql, now }: Shop, { coupon_id, member_id, unlimited, ...from }: Grant) {
  const coupon = sql.get<Validity>`
    select use_interval, validity_type, validity, use_start_time, use_end_time from coupons where id = ${coupon_id}`!
  const { start, end } = windowOf(coupon, now())
  sql.run`
    insert into held_coupons
      (coupon_id, member_id, employee_id, recharge_id, unlimited, start_time, end_time, create_time)
    values (${coupon_id}, ${member_id}, ${from.employee_id ?? null}, ${from.recharge_id ?? null},
      ${Number(unlimited ?? false)}, ${start}, ${end}, ${now()})`
}

/** When a coupon that is granted now can be used. Days count whole, the last one too. */
function windowOf({ use_start_time, use_end_time, ...coupon }: Validity, now: number) {
  const today = dayjs.unix(now)
  // Some were issued before their days had a limit.
  const [wait, validity] = [coupon.use_interval, coupon.validity].map((days) => Math.min(days, mostDays)) as [
    number,
    number,
  ]
  const first = wait ? today.startOf('day').add(wait, 'day').unix() : now
  if (coupon.validity_type === validityType.dates)
    return { start: Math.max(first, use_start_time), end: use_end_time && endOfDay(dayjs.unix(use_end_time)) }
  return { start: first, end: validity && endOfDay(today.add(validity, 'day')) }
}
