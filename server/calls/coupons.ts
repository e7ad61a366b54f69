/*
 * Connects the coupon calls to the functions that issue, share out, grant and take off coupons.
 * Issuing and sharing out need the right to grant coupons, while lists, details and sending are
 * open to staff.
 */
import type { coupons } from '#contract/coupons.ts'
import { allow, type Handlers } from '../call.ts'
import { couponDetail, couponUses } from '../shop/marketing/coupon-use.ts'
import { addCoupon, couponPage, takeOff } from '../shop/marketing/coupons.ts'
import { grantCoupon, quotasOf, shareOut } from '../shop/marketing/granting.ts'

export const couponCalls: Handlers<typeof coupons> = {
  'coupons/list/': allow('staff', ({ name }, shop) => quotasOf(shop, name)),
  // Whoever was given some to hand out may do so.
  'coupons/send/': allow('staff', ({ id, user_id }, shop) => {
    // The call lets in any staff, so grantCoupon itself has to refuse whoever may not grant this
    // coupon, or has none left.
    grantCoupon(shop, id, user_id)
    return '发放成功'
  }),

  'admin/coupons/index/': allow('staff', (search, shop) => couponPage(shop, search)),
  'admin/coupons/view/': allow('staff', (filter, shop) => couponDetail(shop, filter)),
  'admin/coupons/handle/': allow('grant coupons', (form, shop) => {
    addCoupon(shop, form)
    return '添加成功'
  }),
  'admin/coupons/status/': allow('grant coupons', ({ id }, shop) => {
    takeOff(shop, id)
    return '下架成功'
  }),
  'admin/coupons/used/': allow('grant coupons', (asked, shop) => couponUses(shop, asked)),
  'admin/coupons/allocation/': allow('grant coupons', ({ id, data }, shop) => {
    shareOut(shop, id, data)
    return '分配成功'
  }),
}
