/*
 * Callers for coupons. The two lists, `coupons/list/` and `admin/coupons/index/`, have separate
 * contract entries, so one cannot simply stand in for the other.
 */
import { request } from './post.ts'

export const reqCouponListEmployee = request('coupons/list/')
export const reqSendCoupon = request('coupons/send/')
export const reqCouponList = request('admin/coupons/index/')
export const reqAddCoupon = request('admin/coupons/handle/')
export const reqCouponStatus = request('admin/coupons/status/')
export const reqCouponsDetail = request('admin/coupons/view/')
export const reqCouponsUseDetail = request('admin/coupons/used/')
export const reqAllocateCoupon = request('admin/coupons/allocation/')
