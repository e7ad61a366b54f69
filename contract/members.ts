import { balanceType, card, type BalanceType, type Card } from './codes.ts'
import type { HeldCoupon } from './coupons.ts'
import type { PagedList } from './reply.ts'
import { body, codeOf, count, day, id, oneOf, open, paging, record, text } from './schema.ts'

/** A customer with a member card, as lists show them. */
export interface MemberRow {
  id: number
  nickname: string
  phone: string
  /** The phone with its middle hidden */
  phone_view: string
  level: Card
  portrait: string
  last: LastVisit
}

/** A member's file. */
export interface Member extends MemberRow {
  /** 0 女士, 1 先生 */
  sex: number
  /** Year, month and day without leading zeros: 1990-1-5 */
  birthday: string
  balance: number
  /** What a recharge left of the prices that the balance pays, in percent: 88 is 8.8折, 0 all of them */
  discount: number
  create_time: number
  /** End of the card, 0 never */
  update_time: number
  /** The tag that the member is put under, 0 for none */
  group_id: number
  group_name: string
  /** The colleague who brought the member in */
  employee_name: string
  /** How many members this one brought in */
  referrals: number
  consume: { num: number; sum: number; average: number }
  coupon_list: HeldCoupon[]
}

export interface LastVisit {
  /** Days since the member last paid here, or else since they joined */
  days: number
  /** 1 they never ate here */
  never: 0 | 1
}

/** A group of members. */
export interface Tag {
  id: number
  name: string
}

/** What changed a member's balance. */
export interface BalanceBill {
  id: number
  text: string
  create_time: number
  /** 2 took money off the balance, 1 added to it */
  matters: 1 | 2
  change_val: number
  type: BalanceType
  order_sn: string
  /** What the member paid in by this recharge; of a meal, what this entry moved */
  amount: number
  /** The names of the coupons that came with it */
  coupons: string
}

export interface BalanceHistory extends PagedList<BalanceBill> {
  /** Whatever the filter: the balance, all that was paid in and given on top. Yuan, with their decimals */
  info: { balance: string; total: string; gift_money: string }
}

/** `phone` is what was typed to find somebody: of a phone number, or of a name. */
const search = { ...paging, phone: text.default('') }

export const members = {
  'member/': body(search).gives<PagedList<MemberRow>>(),
  /** Members who were last here so many days ago. */
  'member/last/': body({ ...search, min: count.default(0), max: count.default(36500) }).gives<PagedList<MemberRow>>(),
  /** By the whole phone number, or by a name that nobody else has. */
  'member/find/': body({ phone: text }).gives<Member>(),
  'member/view/': body({ id }).gives<Member>(),
  /** Adds a member, or changes the one that `id` names. */
  'member/handle/': record({
    id: id.default(0),
    nickname: text.default('').describe('会员姓名'),
    phone: text.default('').describe('手机号码'),
    sex: open(oneOf(0, 1)).describe('会员称谓'),
    birthday: day.default('').describe('会员生日'),
    /** Empty it stays as it is. */
    pwd: text.default('').describe('会员密码'),
    level: open(codeOf(card)).describe('会员等级'),
    grouping: open(id).describe('会员分组'),
  }).gives<string>(),
  'member/history/': body({
    ...paging,
    id,
    start: day.default(''),
    end: day.default(''),
    type: open(codeOf(balanceType)),
  }).gives<BalanceHistory>(),

  'manager/tags/index/': body({}).gives<PagedList<Tag>>(),
  /** Adds a group, or renames the one that `id` names. */
  'manager/tags/handle/': record({ id: id.default(0), name: text.describe('分组名称') }).gives<string>(),
  'manager/tags/del/': body({ id }).gives<string>(),
  /** Puts a member into a group. */
  'tags/handle/': body({ user_id: id, tag_id: id }).gives<string>(),
}
