import type { CodeOf, Labels } from './types.ts'

/** What moved a member's balance. */
export const balanceType = { recharge: 1, consumption: 2, refund: 4 } as const
export type BalanceType = CodeOf<typeof balanceType>

/** What a coupon takes off: an amount, or a dish. */
export const couponType = { amount: 0, dish: 1 } as const
export type CouponType = CodeOf<typeof couponType>
export const couponTypeLabels: Labels<CouponType> = { 0: '现金券', 1: '菜品券' }

/** How a coupon goes together with others: with those that go with all, with those that also may, with all. */
export const stackable = { alone: 0, together: 1, always: 2 } as const
export type Stackable = CodeOf<typeof stackable>
export const stackableLabels: Labels<Stackable> = { 0: '不可叠加', 1: '可叠加', 2: '强制可叠加' }

/** How long a coupon is good for: some days after it was granted, or from one date to another. */
export const validityType = { days: 0, dates: 1 } as const
export type ValidityType = CodeOf<typeof validityType>

/** What a recharge brings: a gift on top, or a part of the meal's bill. */
export const activityType = { gift: 0, meal: 1 } as const
export type ActivityType = CodeOf<typeof activityType>
export const activityTypeLabels: Labels<ActivityType> = { 0: '充值自定义玩法', 1: '充值减免当餐餐费' }

/** Whether a recharge activity can be taken today, by its dates. */
export const phase = { running: 0, ahead: 1, over: 2 } as const
export type Phase = CodeOf<typeof phase>
export const phaseLabels: Labels<Phase> = { 0: '进行中', 1: '未开始', 2: '已结束' }

/** Whom a recharge activity is for. */
export const memberKind = { newcomer: 0, ordinary: 1, withBalance: 2, shareholder: 3 } as const
export type MemberKind = CodeOf<typeof memberKind>
export const memberKindLabels: Labels<MemberKind> = { 0: '新会员', 1: '普通会员', 2: '储值会员', 3: '共享股东' }

/** A member's card: for those who signed up, for regulars, for those who have recharged. */
export const card = { plain: 0, vip: 1, balance: 2 } as const
export type Card = CodeOf<typeof card>
export const cardLabels: Labels<Card> = { 0: '特惠卡', 1: 'VIP 3', 2: '储值卡' }

/** What a text message was sent for. */
export const smsType = { code: 0, notice: 1 } as const
export type SmsType = CodeOf<typeof smsType>
export const smsLabels: Labels<SmsType> = { 0: '验证码', 1: '通知短信' }
