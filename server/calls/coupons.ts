import type { coupons } from '#contract/coupons.ts'
import { allow, type Handlers } from '../call.ts'
import { grantCoupon, quotasOf } from '../shop/members/coupons.ts'

export const couponCalls: Handlers<typeof coupons> = {
  'coupons/list/': allow('staff', ({ name, pagesize }, shop) => quotasOf(shop, name).slice(0, pagesize)),
  // Whoever was given some to hand out may do so.
  'coupons/send/': allow('staff', ({ id, user_id }, shop) => {
    grantCoupon(shop, id, user_id)
    return '发放成功'
  }),
}
