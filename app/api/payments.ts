/*
 * Offers the payment calls in two manners. Those from `dataOf` give the bare data, wait up to
 * sixty seconds and throw on a refusal; those from `request` resolve to the whole reply after ten
 * at most. Some paths appear in both, so the choice is about how failure is handled.
 */
import { request } from './post.ts'
import { dataOf } from './req.ts'

// The checkout's calls give the data itself, and reject once the user has been told.
export const reqCheckoutOrder = dataOf('order/view/')
export const reqCheckoutCoupons = dataOf('order/coupons/')
/**
 * The leading slash counts: the path is signed as written and keys the unanswered calls, so
 * `/v2/order/payable/` and `order/payable/` are different calls.
 */
export const reqDiscounts = dataOf('/v2/order/discounts/')
export const reqPayable = dataOf('/v2/order/payable/')
export const reqChooseCoupons = dataOf('/v2/order/usecoupons/')
export const reqConsumeCode = dataOf('/authcode/consume/')
export const reqSetUser = dataOf('/v2/order/setuser/')
export const reqPay = dataOf('/v2/pay/pay/')
export const reqOrderPay = dataOf('order/pay/')
export const reqCheckout = dataOf('/v2/order/checkout/')

export const reqPayQuery = request('/v2/pay/query/')
/**
 * Same path as `reqPayable`, but a refusal comes back as a reply, with no toast shown.
 */
export const reqSums = request('/v2/order/payable/')
export const reqSendPhoneCode = request('/authcode/consume/')
export const reqMemberOrder = request('/v2/order/setuser/')
export const reqPayble = request('order/payable/')
export const reqOrderPayble = reqPayble
export const reqUseCoupon = request('order/usecoupon/')
export const reqUseCoupons = request('order/coupons/')
export const reqOrderQrpay = request('order/qrpay/')
export const reqPayNewCharge = request('pay/newrecharge/')
export const reqPayRecharge = request('pay/recharge/')
export const reqPayQrrecharge = request('pay/qrrecharge/')
