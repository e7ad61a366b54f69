import { request } from './post.ts'

export const reqCouponListEmployee = request('coupons/list/')
export const reqSendCoupon = request('coupons/send/')
