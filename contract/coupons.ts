import type { CouponType, Shelf, Stackable, ValidityType } from './codes.ts'
import { body, count, id, text } from './schema.ts'

/** A coupon as the shop defined it. */
export interface Coupon {
  id: number
  coupon_name: string
  coupon_type: CouponType
  face_amount: number
  /** Least spend */
  use_condition: number
  superposition: Stackable
  /** How many were issued, and how many of them are not yet shared out to staff */
  set_size: number
  remain_num: number
  /** Days from the grant until it can be used */
  use_interval: number
  /** Valid for `validity` days after the grant, or from `use_start_time` to `use_end_time` */
  validity_type: ValidityType
  validity: number
  use_start_time: number
  use_end_time: number
  status: Shelf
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
  coupon_type: CouponType
  face_amount: number
  use_condition: number
  stackable: Stackable
  dishes_id: number
  class_id: number
  dishes_name: string
  num: number
  status: Shelf
  validity_type: ValidityType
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
