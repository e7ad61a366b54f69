import type { CodeOf, Labels } from './types.ts'

/** How a payment stands. */
export const paymentStatus = { waiting: 0, done: 1, failed: 2 } as const
export type PaymentStatus = CodeOf<typeof paymentStatus>

/** How something was paid. What goes on a customer's account closes the bill as well, but brings no money yet. */
export const paymentType = { scan: 2, code: 3, balance: 4, account: 5, rounding: 9 } as const
export type PaymentType = CodeOf<typeof paymentType>
export const paymentLabels: Labels<PaymentType> = {
  2: '扫码支付',
  3: '二维码收款',
  4: '会员余额',
  5: '挂账',
  9: '抹零',
}

/** Where income comes from: members' balances, or what the payment provider names. */
export const channelLabels = {
  balance: '余额支付',
  cash: '现金',
  wechat: '微信支付',
  alipay: '支付宝',
  saobei: '扫呗',
  other: '其他',
} as const

/** How somebody is about to pay: member prices come by themselves only when the balance pays, not with money. */
export type PayType = typeof paymentType.scan | typeof paymentType.balance

/** The way to pay that a discount is for. */
export const discountLimit = { none: 0, money: 1, balance: 2 } as const
