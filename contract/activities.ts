import type { ActivityType, Shelf } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, id, paging, text } from './schema.ts'

/** What a member gets for a recharge. */
export interface Activity {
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
  /** What the member's balance pays of the meal: nothing, the customer pays it along with the recharge */
  balance_pay_sum: number
  coupons: ActivityCoupon[]
  status: Shelf
  /** First and last day, 0 without limit */
  start_time: number
  end_time: number
}

export interface ActivityCoupon {
  id: number
  coupon_name: string
  num: number
}

export const activities = {
  /** `user_id` 0 lists all of them, a member's id those which this member may take today. */
  'activity/': body({ user_id: id.default(0), name: text.default('') }).gives<Activity[]>(),
  'admin/activity/index/': body({ ...paging, name: text.default('') }).gives<PagedList<Activity>>(),
}
