import { request as post } from './post.ts'
import { request } from './req.ts'

// The checkout's calls give the data itself, and reject once the user has been told.
export const reqCheckoutOrder = request('order/view/')
export const reqCheckoutCoupons = request('order/coupons/')
export const reqDiscounts = request('/v2/order/discounts/')
export const reqPayable = request('/v2/order/payable/')
export const reqChooseCoupons = request('/v2/order/usecoupons/')
export const reqConsumeCode = request('/authcode/consume/')
export const reqSetUser = request('/v2/order/setuser/')
export const reqPay = request('/v2/pay/pay/')
export const reqPayQuery = request('/v2/pay/query/')
export const reqCheckout = request('/v2/order/checkout/')

export const reqSendPhoneCode = post('/authcode/consume/')
export const reqMemberOrder = post('/v2/order/setuser/')
export const reqPayble = post('order/payable/')
export const reqOrderPayble = reqPayble
export const reqOrderPay = post('order/pay/')
export const reqUseCoupon = post('order/usecoupon/')
export const reqUseCoupons = post('order/coupons/')
export const reqOrderQrpay = post('order/qrpay/')
export const reqPayNewCharge = post('pay/newrecharge/')
export const reqPayQrrecharge = post('pay/qrrecharge/')
