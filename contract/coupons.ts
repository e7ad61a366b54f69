import {
  couponType,
  stackable,
  validityType,
  type CouponType,
  type Shelf,
  type Stackable,
  type ValidityType,
} from './codes.ts'
import type { PagedList } from './reply.ts'
import {
  body,
  codeOf,
  count,
  counts,
  countUpTo,
  day,
  gift,
  id,
  oneOf,
  open,
  paging,
  text,
  time,
  yuan,
} from './schema.ts'

/** A coupon as the shop defined it. */
export interface Coupon {
  id: number
  coupon_name: string
  coupon_type: CouponType
  face_amount: number
  /** Least spend */
  use_condition: number
  superposition: Stackable
  /** How many were issued, 0 without limit, and how many of them nobody has yet */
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
  /** 1 may be shared: whoever issues coupons grants it, nobody has a quota */
  share: number
  /** How many of it one member may be granted; 0 without limit */
  peo: number
}

/** A coupon that the signed-in person may grant, or ever could. */
export interface CouponQuota extends Coupon {
  /** How many of it they still have; of one without limit there is always 1, of one that is over 0 */
  num: number
}

/** A coupon with the members who got it. */
export interface CouponDetail extends Coupon {
  list: PagedList<{ id: number; create_time: number; phone_view: string }>
  num: { grant_total: number; unused: number; used: number }
  /** Why the signed-in person can't grant it, if so */
  ungrantable?: string
  /** Names of the activities that give it with a recharge, today or later */
  activities: string[]
}

/** What members did with coupons: paid on orders with them, and all that they paid in this store. */
export interface CouponUses extends PagedList<CouponUse> {
  num: { people: number; income: number; count: number; total: number }
}
export interface CouponUse {
  id: number
  portrait: string
  nickname: string
  sum: number
  count: number
  total: number
}

/** One coupon in a member's hands. */
export interface HeldCoupon {
  id: number
  /** The coupon that it is one of */
  coupon_id: number
  coupon_name: string
  coupon_type: CouponType
  face_amount: number
  use_condition: number
  stackable: Stackable
  dishes_id: number
  class_id: number
  dishes_name: string
  /** 0 it is not used up before its last day */
  num: number
  status: Shelf
  validity_type: ValidityType
  validity: number
  start_time: number
  /** 0 never ends */
  end_time: number
  /** The store whose dish it gives, if another one looks at it */
  only_in?: string
  /** Why it cannot be used on this order */
  unusable?: string
  /** It doesn't go together with the coupons that the order has. */
  blocked?: boolean
}

const one = oneOf(0, 1)
const kind = codeOf(couponType)
/** A hundred years: dates far beyond them can't be worked out. */
export const mostDays = 36_500
const days = countUpTo(mostDays)

export const coupons = {
  'coupons/list/': body({ name: text.default('') }).gives<CouponQuota[]>(),
  'coupons/send/': body({ id, user_id: id }).gives<string>(),

  'admin/coupons/index/': body({
    ...paging,
    name: text.default(''),
    coupon_type: open(kind),
    share: open(one),
  }).gives<PagedList<Coupon>>(),
  'admin/coupons/handle/': body({
    coupon_name: text,
    coupon_type: kind,
    face_amount: open(gift).describe('优惠面值'),
    use_condition: open(yuan).describe('最低消费金额'),
    superposition: open(codeOf(stackable)),
    set_size: open(count).describe('发放数量'),
    peo: open(count).describe('每人限领'),
    use_interval: open(days).describe('生效时间'),
    validity_type: open(codeOf(validityType)),
    validity: open(days).describe('有效天数'),
    use_start_time: open(time),
    use_end_time: open(time),
    dishes_id: open(id),
    class_id: open(id),
    share: one.default(0),
  }).gives<string>(),
  'admin/coupons/status/': body({ id, status: oneOf(1) }).gives<string>(),
  /** Its grants with `status` 1 are those that were used. */
  'admin/coupons/view/': body({
    ...paging,
    id,
    status: one.default(0),
    start_time: day.default(''),
    end_time: day.default(''),
  }).gives<CouponDetail>(),
  /** Of one coupon, or with 0 of all, or of those that may be shared or may not. */
  'admin/coupons/used/': body({ ...paging, id: id.default(0), share: open(one) }).gives<CouponUses>(),
  /** `data` gives each colleague, by their number, a part of what is left. */
  'admin/coupons/allocation/': body({ id, data: counts.describe('数量') }).gives<string>(),
}
