import type { PayType } from './codes.ts'
import type { HeldCoupon } from './coupons.ts'
import type { LastVisit } from './members.ts'
import { body, flag, id, list, oneOf, text, yuan } from './schema.ts'

/** A dish that isn't paid for yet. */
export interface UnpaidDish {
  id: number
  /** What discounts have left of its price, in yuan */
  amount: number
  /** 0 no percentage is taken of it */
  discountable: number
}

/** What an order still costs, by the ways to pay it. */
export interface PayableSummary {
  /** Due at ordinary prices; the sum that a shown code collects */
  qrcode: number
  /** What its dishes cost: some offers leave out a part of them */
  dishes: UnpaidDish[]
  /** Due at member prices; the sum that the balance pays */
  balance: number
  /**
   * The held coupons that it has, what they take off each of the two, and whether they wait for a
   * manager, or why one refused the last. Those of earlier payments have done their part.
   */
  coupons: { ids: number[]; qrcode: number; balance: number; wait: boolean; declined: string }
  /** What `qrcode` would be without discounts */
  original: number
  /** How much of each of the two is for what other phones than the one with this `cart` wait to have paid */
  others: { qrcode: number; balance: number }
  user_balance: number
  /** What came in through whoever asks */
  own: number
  user: (OrderMember & { last: LastVisit }) | null
}

/** What was paid of an order, and what is left to pay in this way. */
export interface BillSums {
  payable: number
  /** `own`: through whoever asks */
  paid: { sum: number; own: number }
  /** Paid ahead beyond the price: it goes back once the order is closed. */
  excess: number
  /** Why a manager refused the coupons that were last asked for; else empty */
  declined: string
  /** The coupons that a manager has not agreed to yet, by name: once the bill is closed, they take nothing off. */
  waiting: string
  /** The payment that whoever asks has scanned, as long as it waits for its guest; else empty */
  pay_no: string
}

/** The member whose order it is. */
export interface OrderMember {
  id: number
  nickname: string
  /** 0 女士, 1 先生 */
  sex: number
  phone: string
  balance: number
}

export interface PaymentRecord {
  id: number
  pay_title: string
  /** 1 done; a refund has a row of its own, with a negative amount */
  pay_status: number
  pay_amount: number
}

export interface GrantedDiscount {
  id: number
  title: string
  create_time: number
  sum: number
}

/** The part of an order's record that tells what was paid. */
export interface Bill {
  /** Gross, before discounts */
  amount: number
  /** Money received */
  pay_amount: number
  /** The same with the part of a member's balance that had been a gift */
  amount_paid: number
  /** 1 nothing more to pay, and nothing to close */
  pay_status: 0 | 1
  /** 1 member prices apply */
  is_vip: 0 | 1
  /** How the rest is paid at the prices that the order names */
  rest_type: PayType
  user: OrderMember | null
  paylist: PaymentRecord[]
  discounted: GrantedDiscount[]
}

/** A discount that applies to the order, or would under the other way to pay. */
export interface CheckoutDiscount {
  id: number
  /** "1" member prices, "4" a coupon, "5" the meal's share of a recharge */
  type: string
  /** The held coupon, for type "4" */
  coupon_id: number
  /** With `money` it applies by itself unless the balance pays: see `discountLimit` */
  limiting: number
  requires_auth: boolean
  authorized: '0' | '1'
  /** "3" is never taken by itself */
  discounted: string
  title: string
  sub_title: string
  discount_sum: number
}

export interface OrderCoupons {
  usable: HeldCoupon[]
  unusable: HeldCoupon[]
  used: HeldCoupon[]
}

/** Paid at once, or waiting for the customer under the `pay_no` in `err`. */
export type PayReply = string | { err: string }

/** 2 the customer's code is scanned, 4 the member's balance pays; older pages send 0 or nothing. */
const payType = oneOf(0, 2, 4)
const order_sn = text
const discounts = list(id).default([])

const recharge = body({
  user_id: id,
  activity_id: id.default(0),
  remark: text.default(''),
  sum: yuan,
  consume_sn: text.default(''),
  checkout: flag.default(false),
  /** Those of the activity, as the member was told of it */
  terms: text.default(''),
}).gives<string>()

export const payments = {
  // The checkout
  'order/coupons/': body({ order_sn, pay_type: text.default('') }).gives<OrderCoupons>(),
  '/v2/order/discounts/': body({ order_sn, pay_type: payType, discounts }).gives<CheckoutDiscount[]>(),
  '/v2/order/payable/': body({ order_sn, pay_type: payType, discounts }).gives<BillSums>(),
  '/v2/order/usecoupons/': body({ order_sn, coupons: list(id), discounts }).gives<string>(),
  /** Gives nothing once the code is on its way; else, where to find it. */
  '/authcode/consume/': body({ mobile: text }).gives<string>(),
  '/v2/order/setuser/': body({ order_sn, phone: text, authcode: text }).gives<{
    user: OrderMember
    user_balance: number
  }>(),
  /** `user_id`: whose balance the phone shows, and nobody else's pays. One that is too small pays all that it has. */
  '/v2/pay/pay/': body({
    order_sn,
    sum: yuan,
    type: payType,
    code: text.default(''),
    user_id: id.optional(),
  }).gives<PayReply>(),
  '/v2/pay/query/': body({ order_sn, pay_no: text }).gives<{ result: boolean }>(),
  '/v2/order/checkout/': body({ order_sn, pay_type: payType, discounts }).gives<string>(),

  // The older ways to collect an order; both settle it
  'order/payable/': body({ order_sn, cart: text.default('') }).gives<PayableSummary>(),
  'order/usecoupon/': body({
    order_sn,
    coupon_id: id,
    pay_type: text.default(''),
    use: flag.default(true),
  }).gives<string>(),
  /** Charges the balance of the member verified for this order; `sum` and `user_id` are what the phone shows. */
  'order/pay/': body({
    order_sn,
    type: payType.default(0),
    sum: yuan.optional(),
    user_id: id.optional(),
    pwd: text.default(''),
  }).gives<string>(),
  /** A picture of the code that the customer scans. */
  'order/qrpay/': body({ order_sn, sum: yuan }).gives<string>(),

  // Recharge: creates the order that the customer then pays
  'pay/newrecharge/': recharge,
  'pay/recharge/': recharge,
  'pay/qrrecharge/': body({ order_sn }).gives<string>(),
}
