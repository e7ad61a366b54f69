/*
 * Keeps the coupons that members hold: lists them, adds new ones, and lets a colleague grant from
 * their quota. A row in discounts ties a held coupon to an order, reserving it until `final` is
 * set and using it up from then on; a reservation on a closed order no longer counts. No quota is
 * counted down here: what is left is the quota less the held coupons that carry the colleague's
 * id, so a grant has to be stored with that id.
 */
import { validityType, type Shelf, type ValidityType } from '#contract/codes.ts'
import dayjs from 'dayjs'
import type { CouponQuota, HeldCoupon } from '#contract/coupons.ts'
import { refuse } from '../refusal.ts'
import { toYuan } from '../money.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import type { CouponTerms } from './coupon-rules.ts'

export interface HeldRow extends CouponTerms {
  id: number
  coupon_name: string
  dishes_name: string
  status: Shelf
  validity_type: ValidityType
  validity: number
  /** The order that has it: reserved there, or used up on it */
  order_id: number | null
  /**
   * 1 once the discount is final; 0 while it is only reserved, or when no order has it.
   */
  used: number
}

/** What a member holds and has not used, or used on this very order. */
export function heldCoupons({ sql }: Shop, member_id: number, order_id = 0) {
  // An order that came to nothing gives its coupons back.
  return sql.all<HeldRow>`
    select held_coupons.id, coupon_name, coupon_type, face_amount, use_condition, superposition as stackable,
      coupons.status, validity_type, validity, held_coupons.start_time, held_coupons.end_time, dishes_id, class_id,
      coalesce(dishes.name, categories.name, '') as dishes_name, discounts.order_id, coalesce(final, 0) as used
    from held_coupons
    join coupons on coupons.id = coupon_id
    left join dishes on dishes.id = dishes_id
    left join categories on categories.id = class_id
    left join discounts on discounts.held_coupon_id = held_coupons.id
      and (final or exists (select 1 from orders where orders.id = discounts.order_id and close_time is null))
    where held_coupons.member_id = ${member_id} and (coalesce(final, 0) = 0 or discounts.order_id = ${order_id})
    order by held_coupons.end_time = 0, held_coupons.end_time, held_coupons.id`
}

/** What phones are told of a coupon: yuan, and 0 where it gives no certain dish. */
const shown = <Row extends Pick<CouponTerms, 'face_amount' | 'use_condition' | 'dishes_id' | 'class_id'>>(
  row: Row,
) => ({
  ...row,
  face_amount: toYuan(row.face_amount),
  use_condition: toYuan(row.use_condition),
  dishes_id: row.dishes_id ?? 0,
  class_id: row.class_id ?? 0,
})

/**
 * Drops the order and the used flag, which phones don't get. Each row is a single coupon, hence
 * `num` 1.
 */
export const toHeld = ({ order_id: _, used: _used, ...row }: HeldRow): HeldCoupon => ({ ...shown(row), num: 1 })

interface Grant {
  coupon_id: number
  member_id: number
  /**
   * Whoever is named here has one less of their quota left.
   */
  employee_id?: number
  recharge_id?: number
}

interface Validity {
  use_interval: number
  validity_type: ValidityType
  validity: number
  use_start_time: number
  use_end_time: number
}

/** Puts a coupon into a member's hands; its days begin to count now. */
export function giveCoupon({ sql, now }: Shop, { coupon_id, member_id, employee_id, recharge_id }: Grant) {
  const { use_interval, validity_type, validity, use_start_time, use_end_time } = sql.get<Validity>`
    select use_interval, validity_type, validity, use_start_time, use_end_time from coupons where id = ${coupon_id}`!
  // With use_interval 2 and validity 3, a coupon given on the 1st at 10:00 starts on the 3rd at
  // 10:00 and ends on the 6th at 10:00.
  const first = dayjs.unix(now()).add(use_interval, 'day')
  // An end of 0 means that it doesn't expire: `whyNot` skips the check, and `heldCoupons` lists
  // these last.
  const days = validity ? first.add(validity, 'day').unix() : 0
  // Fixed dates are taken as they stand, without the waiting days. Either way the result is copied
  // into the held row, which is what later checks read.
  const [start, end] = validity_type === validityType.dates ? [use_start_time, use_end_time] : [first.unix(), days]
  sql.run`
    insert into held_coupons (coupon_id, member_id, employee_id, recharge_id, start_time, end_time, create_time)
    values (${coupon_id}, ${member_id}, ${employee_id ?? null}, ${recharge_id ?? null}, ${start}, ${end}, ${now()})`
}

type QuotaRow = Omit<CouponQuota, 'dishes_id' | 'class_id'> & { dishes_id: number | null; class_id: number | null }

/** What this person may still grant to members. */
export function quotasOf({ sql, staff }: StaffedShop, name = ''): CouponQuota[] {
  // `remain_num` is what no quota covers: a set of 100 with quotas of 10 and 20 leaves 70. `num`
  // is this person's own rest: a quota of 10 with 4 granted leaves 6. Used-up quotas and coupons
  // off the shelf stay in the list, so whoever grants has to check both.
  const rows = sql.all<QuotaRow>`
    select coupons.id, coupon_name, coupon_type, face_amount, use_condition, superposition, set_size, use_interval,
      validity_type, validity, use_start_time, use_end_time, coupons.status, dishes_id, class_id, share,
      coalesce(dishes.name, categories.name, '') as dishes_name,
      set_size - (select sum(num) from coupon_quotas where coupon_id = coupons.id) as remain_num,
      num - (select count(*) from held_coupons where coupon_id = coupons.id and employee_id = ${staff.id}) as num
    from coupon_quotas
    join coupons on coupons.id = coupon_quotas.coupon_id
    left join dishes on dishes.id = dishes_id
    left join categories on categories.id = class_id
    where coupon_quotas.employee_id = ${staff.id} and coupons.store_id = ${staff.store_id}
      and instr(coupon_name, ${name.trim()})
    order by coupons.id desc`
  return rows.map(shown)
}

export function grantCoupon(shop: StaffedShop, coupon_id: number, member_id: number) {
  const quota = quotasOf(shop).find(({ id }) => id === coupon_id)
  // No quota and a used-up one get the same answer.
  if (!quota || quota.num <= 0) refuse('您可发放的数量不足')
  if (quota.status) refuse('该优惠券已下架')
  // Any member of the chain will do; their store isn't compared.
  if (!shop.sql.get`select 1 from members where id = ${member_id}`) refuse('没有找到该会员')
  giveCoupon(shop, { coupon_id, member_id, employee_id: shop.staff.id })
}
