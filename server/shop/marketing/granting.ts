import { shelf } from '#contract/codes.ts'
import type { CouponQuota } from '#contract/coupons.ts'
import { isOver } from '#contract/rules/prices.ts'
import { giveCoupon } from '../members/held-coupons.ts'
import type { Listener } from '../listener.ts'
import { may, noRight } from '../people/access.ts'
import { findStaff } from '../people/staff.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { couponsCalled, findCoupon, toCoupon, type CouponRow } from './coupons.ts'

/** Whether colleagues get a part of it. All others are granted by whoever may issue coupons. */
const hasQuotas = ({ share, set_size }: CouponRow) => !share && set_size > 0

/** Shares out what is left of a coupon, all of it. */
export function shareOut(shop: StaffedShop, id: number, parts: Record<string, number>) {
  const { sql, staff } = shop
  const coupon = findCoupon(shop, id)
  if (coupon.status === shelf.off) refuse('该优惠券已下架')
  if (!hasQuotas(coupon)) refuse('该优惠券无需分配，可直接发放')
  const sum = Object.values(parts).reduce((sum, num) => sum + num, 0)
  if (!coupon.remain_num) refuse('这张券已全部分完')
  if (sum !== coupon.remain_num) refuse(`剩余${coupon.remain_num}张须一次分完`)
  for (const [employee_id, num] of Object.entries(parts)) {
    if (!findStaff(shop, Number(employee_id), staff.store_id)) refuse('部分员工已离职，请返回重选')
    if (num)
      sql.run`
        insert into coupon_quotas (coupon_id, employee_id, num) values (${id}, ${Number(employee_id)}, ${num})
        on conflict do update set num = num + excluded.num`
  }
}

/** How many of a coupon this person still has to hand out: nothing at all where it isn't theirs to grant. */
function leftFor(shop: StaffedShop, coupon: CouponRow) {
  const { sql, staff } = shop
  if (hasQuotas(coupon))
    return sql.get<{ num: number }>`
      select num - (select count(*) from held_coupons where coupon_id = ${coupon.id} and employee_id = ${staff.id}) as num
      from coupon_quotas where coupon_id = ${coupon.id} and employee_id = ${staff.id}`?.num
  // Of what nobody has a quota, all that is left is theirs who may issue coupons.
  if (may(shop, 'grant coupons')) return coupon.set_size ? coupon.remain_num : 1
}

/** What this person may hand out, and how many of it they still have. */
export const quotasOf = (shop: StaffedShop, name: string) =>
  couponsCalled(shop, name)
    .filter((coupon) => !isOver(coupon, shop.now()))
    .flatMap((coupon): CouponQuota[] => {
      const num = leftFor(shop, coupon)
      return num === undefined ? [] : [toCoupon({ ...coupon, num })]
    })

/** Why this person can't grant a coupon. */
export function whyNotGranted(shop: StaffedShop, coupon: CouponRow) {
  if (coupon.status === shelf.off) return '该优惠券已下架'
  if (isOver(coupon, shop.now())) return '该优惠券已过期'
  if (!hasQuotas(coupon) && !may(shop, 'grant coupons')) return noRight
  if ((leftFor(shop, coupon) ?? 0) <= 0) return hasQuotas(coupon) ? '您名下的这张券已发完' : '该优惠券已发完'
}

/** A coupon goes from somebody's quota, or from the store's own stock, into a member's hands. */
export function grantCoupon(shop: StaffedShop, id: number, member_id: number) {
  const { sql, staff } = shop
  const coupon = findCoupon(shop, id)
  const reason = whyNotGranted(shop, coupon)
  if (reason) refuse(reason)
  if (!sql.get`select 1 from members where id = ${member_id}`) refuseGone('会员', '不在本店')

  const { granted } = sql.get<{ granted: number }>`
    select count(*) as granted from held_coupons
    where coupon_id = ${id} and member_id = ${member_id} and recharge_id is null`!
  if (coupon.peo && granted >= coupon.peo) refuse(`该优惠券每人限领${coupon.peo}张`)
  giveCoupon(shop, { coupon_id: id, member_id, employee_id: staff.id })
}

/** What somebody who leaves has not granted goes back to the store. */
export const quotas: Listener = {
  left: ({ sql, staff }, account_id) =>
    sql.run`
      update coupon_quotas set num = (
        select count(*) from held_coupons where coupon_id = coupon_quotas.coupon_id and employee_id = ${account_id})
      where employee_id = ${account_id} and coupon_id in (select id from coupons where store_id = ${staff.store_id})`,
}
