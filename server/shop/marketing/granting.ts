import { shelf } from '#contract/codes.ts'
import type { CouponQuota } from '#contract/coupons.ts'
import { isOver } from '#contract/rules/prices.ts'
import type { Part } from '../../db/sql.ts'
import { giveCoupon } from '../members/held-coupons.ts'
import type { Listener } from '../listener.ts'
import { holdersOf, may, noRight } from '../people/access.ts'
import { findStaff } from '../people/staff.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { couponsCalled, findCoupon, grantedOf, toCoupon, type CouponRow } from './coupons.ts'

/** Whether colleagues get a part of it. All others are granted by whoever may issue coupons. */
const hasQuotas = ({ share, set_size }: CouponRow) => !share && set_size > 0

/** Who gets a part has to find the members to whom they give it. */
const granting = (coupon: CouponRow) => (hasQuotas(coupon) ? 'members' : 'grant coupons')

const whyOver = ({ now }: Shop, coupon: CouponRow) =>
  coupon.status === shelf.off ? '该优惠券已下架' : isOver(coupon, now()) ? '该优惠券已过期' : undefined

/** Shares out what is left of a coupon, all of it, with what colleagues have who can't grant it any more. */
export function shareOut(shop: StaffedShop, id: number, parts: Record<string, number>) {
  const { sql, staff } = shop
  const coupon = findCoupon(shop, id)
  const reason = whyOver(shop, coupon)
  if (reason) refuse(reason)
  if (!hasQuotas(coupon)) refuse('该优惠券无需分配，可直接发放')
  const sum = Object.values(parts).reduce((sum, num) => sum + num, 0)
  if (!coupon.remain_num) refuse('这张券已全部分完')
  if (sum !== coupon.remain_num) refuse(`剩余${coupon.remain_num}张须一次分完`)
  const chosen = Object.entries(parts).filter(([, num]) => num)
  const people = chosen.map(
    ([id]) => findStaff(shop, Number(id), staff.store_id) ?? refuse('部分员工已离职，请返回重选'),
  )
  const unable = people.filter((person) => !may({ ...shop, staff: person }, granting(coupon)))
  if (unable.length) refuse(`${unable.map(({ name }) => name).join('、')}不能选会员，请分给其他人`)
  takeBack(shop, sql.part`coupon_id = ${id} and employee_id not in (${holdersOf(shop, 'members')})`)
  for (const [employee_id, num] of chosen)
    sql.run`
      insert into coupon_quotas (coupon_id, employee_id, num) values (${id}, ${Number(employee_id)}, ${num})
      on conflict do update set num = num + excluded.num`
}

/** What was not granted of these parts is nobody's any more. */
const takeBack = (shop: Shop, parts: Part) =>
  shop.sql.run`update coupon_quotas set num = ${grantedOf(shop)} where ${parts}`

/** How many of a coupon this person still has to hand out: nothing at all where it isn't theirs to grant. */
function leftFor(shop: StaffedShop, coupon: CouponRow) {
  const { sql, staff } = shop
  if (!may(shop, granting(coupon))) return
  if (hasQuotas(coupon))
    return sql.get<{ num: number }>`
      select num - (select count(*) from held_coupons where coupon_id = ${coupon.id} and employee_id = ${staff.id}) as num
      from coupon_quotas where coupon_id = ${coupon.id} and employee_id = ${staff.id}`?.num
  // Of what nobody has a quota, all that is left is theirs who may issue coupons.
  return coupon.set_size ? coupon.remain_num : 1
}

/** What this person may hand out, or ever could, and how many of it they still have. */
export const quotasOf = (shop: StaffedShop, name: string) =>
  couponsCalled(shop, name).flatMap((coupon): CouponQuota[] => {
    const num = leftFor(shop, coupon)
    return num === undefined ? [] : [toCoupon({ ...coupon, num: isOver(coupon, shop.now()) ? 0 : num })]
  })

/** Why this person can't grant a coupon. */
export function whyNotGranted(shop: StaffedShop, coupon: CouponRow) {
  const reason = whyOver(shop, coupon)
  if (reason) return reason
  if (!may(shop, granting(coupon))) return noRight
  const left = leftFor(shop, coupon)
  if (left === undefined) return '这张券还没有分给您'
  if (left <= 0) return hasQuotas(coupon) ? '您名下的这张券已发完' : '该优惠券已发完'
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
  left(shop, account_id) {
    const { sql, staff } = shop
    const here = sql.part`select id from coupons where store_id = ${staff.store_id}`
    takeBack(shop, sql.part`employee_id = ${account_id} and coupon_id in (${here})`)
  },
}
