import { z } from 'zod'
import { activityType, memberKind, type ActivityType, type MemberKind, type Phase, type Shelf } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, codeOf, count, gift, id, list, oneOf, open, paging, record, text, time, yuan } from './schema.ts'

/** What a member gets for a recharge. */
interface Terms {
  id: number
  name: string
  type: ActivityType
  /** Yuan, or how many times the meal's bill */
  pay_sum: number
  gift_sum: number
  /** Off the meal's bill: yuan, or percent */
  offset_sum: number
  /** 1 `pay_sum` counts bills and `offset_sum` percent */
  double_recharge: number
  /** What later meals cost that the balance pays, in percent of their price; 0 no less than before */
  discount: number
  status: Shelf
  /** First and last day, 0 without limit */
  start_time: number
  end_time: number
  phase: Phase
}

/** An activity in a list, and as it is offered to a member. */
export interface Activity extends Terms {
  /** What the member's balance pays of the meal: nothing, the customer pays it along with the recharge */
  balance_pay_sum: number
  coupons: ActivityCoupon[]
  /** Stands for all that it offers, and changes with it */
  terms: string
  /** Dishes that the offer leaves out of the bill */
  exclude_dishes: number[]
}

export interface ActivityCoupon {
  id: number
  coupon_name: string
  /** 0 without limit: it is not used up before its last day */
  num: number
  /** After so many days it begins */
  use_interval: number
}

interface GivenCoupon {
  coupon_id: number
  coupon_name: string
  num: number
}

/** An activity with all that was set up of it. */
export interface ActivityDetail extends Terms {
  range: MemberKind[]
  /** Those that take an amount off, and those that give a dish */
  coupons: [cash: GivenCoupon[], dishes: GivenCoupon[]]
  exclude_dishes: { id: number; name: string }[]
  /** For who sells it, and for the shareholder who brought the member in: yuan, and percent of the recharge */
  bonus_employee: number
  ratio_employee: number
  bonus_sharer: number
  ratio_sharer: number
}

/** Percent and numbers of bills have two decimals, as yuan do. */
const figure = open(yuan)

export const activities = {
  /** `user_id` 0 lists all of them, a member's id those which this member may take today. */
  'activity/': body({ user_id: id.default(0), name: text.default('') }).gives<Activity[]>(),
  'admin/activity/index/': body({ ...paging, name: text.default('') }).gives<PagedList<Activity>>(),
  'admin/activity/view/': body({ id }).gives<ActivityDetail>(),
  /** Takes it off. */
  'admin/activity/status/': body({ id, status: oneOf(1) }).gives<string>(),
  'admin/activity/handle/': record({
    id: id.default(0),
    name: text.default('').describe('活动名称'),
    type: codeOf(activityType).describe('充值优惠'),
    range: list(codeOf(memberKind)).default([]).describe('活动范围'),
    start_time: time.default(0).describe('开始日期'),
    end_time: time.default(0).describe('结束日期'),
    pay_sum: figure.describe('充值金额'),
    gift_sum: open(gift).describe('赠送金额'),
    discount: figure.describe('享受折扣'),
    offset_sum: open(gift).describe('当餐立减'),
    double_recharge: open(oneOf(0, 1)).describe('充值类型'),
    exclude_dishes: list(id).default([]).describe('不参与活动的菜品'),
    coupons: list(z.object({ id, num: count }))
      .default([])
      .describe('优惠券数量'),
    bonus_employee: figure.describe('员工奖金'),
    ratio_employee: figure.describe('员工提成比例'),
    bonus_sharer: figure.describe('股东奖金'),
    ratio_sharer: figure.describe('股东提成比例'),
  }).gives<string>(),
}
