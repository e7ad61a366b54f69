import { body, count, id, text } from './schema.ts'

/** A coupon as the shop defined it. */
export interface Coupon {
  id: number
  coupon_name: string
  /** 0 takes an amount off, 1 gives a dish */
  coupon_type: number
  face_amount: number
  /** Least spend */
  use_condition: number
  /** 0 不可叠加, 1 可叠加, 2 强制可叠加 */
  superposition: number
  /** How many were issued, and how many of them are not yet shared out to staff */
  set_size: number
  remain_num: number
  /** Days from the grant until it can be used */
  use_interval: number
  /** 0 valid for `validity` days after the grant, 1 from `use_start_time` to `use_end_time` */
  validity_type: number
  validity: number
  use_start_time: number
  use_end_time: number
  /** 0 on shelf, 1 off the shelf; what was granted stays valid */
  status: number
  /** The dish that it gives, or else the category to choose one from; 0 for neither */
  dishes_id: number
  class_id: number
  dishes_name: string
  /** 1 may be shared */
  share: number
}

/** A coupon that the signed-in person may still grant. */
export interface CouponQuota extends Coupon {
  num: number
}

/** One coupon in a member's hands. */
export interface HeldCoupon {
  id: number
  coupon_name: string
  coupon_type: number
  face_amount: number
  use_condition: number
  /** 0 不可叠加, 1 可叠加, 2 强制可叠加 */
  stackable: number
  dishes_id: number
  class_id: number
  dishes_name: string
  num: number
  status: number
  validity_type: number
  validity: number
  start_time: number
  /** 0 never ends */
  end_time: number
  /** Why it cannot be used on this order */
  unusable?: string
  /** It doesn't go together with the coupons that the order has. */
  blocked?: boolean
}

export const coupons = {
  'coupons/list/': body({ name: text.default(''), pagesize: count.default(50) }).gives<CouponQuota[]>(),
  'coupons/send/': body({ id, user_id: id }).gives<string>(),
}
