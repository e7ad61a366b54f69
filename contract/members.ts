import type { Card } from './codes.ts'
import type { HeldCoupon } from './coupons.ts'
import { body, id, text } from './schema.ts'

/** A customer with a member card. */
export interface Member {
  id: number
  nickname: string
  phone: string
  /** The phone with its middle hidden, for lists */
  phone_view: string
  /** 0 女士, 1 先生 */
  sex: number
  level: Card
  portrait: string
  birthday: string
  balance: number
  create_time: number
  /** End of the card, 0 never */
  update_time: number
  group_id: number
  consume: { num: number; sum: number; average: number }
  last: LastVisit
  coupon_list: HeldCoupon[]
}

export interface LastVisit {
  /** Days since the member last paid here */
  days: number
}

export const members = {
  'member/find/': body({ phone: text }).gives<Member>(),
  'member/view/': body({ id }).gives<Member>(),
}
