import { orderType, paymentStatus, paymentType, type PaymentStatus, type PaymentType } from '#contract/codes.ts'
import { withdraw } from '../members/balance.ts'
import type { OrderRow } from '../orders/orders.ts'
import type { ActingShop, Shop } from '../shop.ts'
import type { Due } from './due.ts'
import type { CustomerWallet } from './provider.ts'

/** What figures tell apart: the customer's wallet, or what took its place. */
export type Wallet = CustomerWallet | 'balance' | 'account' | 'rounding'

/** Of each way to pay; which wallet the customer holds out is known once the provider has said it. */
const wallets: Record<PaymentType, Wallet> = {
  [paymentType.scan]: 'saobei',
  [paymentType.code]: 'saobei',
  [paymentType.balance]: 'balance',
  [paymentType.account]: 'account',
  [paymentType.rounding]: 'rounding',
}

interface NewPayment {
  type: PaymentType
  amount: number
  status?: PaymentStatus
  pay_no?: string
  code?: string
  refund_of?: number
  /** Of a balance payment, the part that the member had been given */
  gift?: number
  /** Where the money came from, if that is known already */
  wallet?: Wallet
  /** Whose balance it is */
  member_id?: number | null
  /** What it pays for: of a meal its dishes */
  terms?: string
}

export function addPayment({ sql, now, staff }: ActingShop, order: OrderRow, payment: NewPayment) {
  const {
    type,
    amount,
    status = paymentStatus.done,
    pay_no,
    code = '',
    refund_of,
    gift = 0,
    wallet = wallets[type],
    member_id = null,
    terms = '',
  } = payment
  // What comes in before the guests do is a deposit.
  const deposit = Number(order.type === orderType.reservation && order.start_time === null)
  return sql.run`
    insert into payments
      (order_id, type, amount, gift, wallet, status, pay_no, deposit, employee_id, create_time, done_time, refund_of, code,
        member_id, terms)
    values (${order.id}, ${type}, ${amount}, ${gift}, ${wallet}, ${status}, ${pay_no ?? null}, ${deposit}, ${staff.id}, ${now()},
      ${status === paymentStatus.done ? now() : null}, ${refund_of ?? null}, ${code},
      ${member_id}, ${terms})`.lastInsertRowid
}

/** What a payment is for, as it was shown. */
export interface Terms {
  /** At prices for members: of each dish the one that counted */
  vip: boolean
  lines: [id: number, vip_price: number][]
  discounts: [id: number, off: number][]
}

export const whatIsPaid = ({ unpaid, vip, discounts }: Due): Terms => ({
  vip,
  lines: unpaid.map(({ id, vip_price }) => [id, vip_price]),
  discounts: discounts.map(({ id, inForce, sum }) => [id, inForce ? sum : 0]),
})

/** As a payment keeps it; nothing for a deposit. */
export const termsOf = (bill: Due) => (bill.isMeal ? JSON.stringify(whatIsPaid(bill)) : '')

/** Pays from a member's balance. */
export function payFromBalance(shop: ActingShop, order: OrderRow, member_id: number, amount: number, terms: string) {
  const gift = withdraw(shop, member_id, order.id, amount)
  addPayment(shop, order, { type: paymentType.balance, amount, gift, member_id, terms })
}

/** What an order was spared at the end: the last fen, or the discount of a customer on account. */
export const letGo = ({ sql }: Shop, order_id: number) =>
  sql.get<{ sum: number }>`
    select coalesce(sum(amount), 0) as sum from received_and_rounded
    where order_id = ${order_id} and type = ${paymentType.rounding}`!.sum

/** Guests have paid a sum ahead, and not for certain dishes: it stays until they have eaten. */
export const hasDeposit = ({ sql }: Shop, order_id: number) =>
  sql.get`
    select 1 from payments
    where order_id = ${order_id} and status = ${paymentStatus.done} and deposit and terms = '' and refund_of is null` !==
  undefined

/** What is left of what came in before the guests did. */
export const depositOf = ({ sql }: Shop, order_id: number) =>
  sql.get<{ sum: number }>`
    select coalesce(sum(amount), 0) as sum from received_and_rounded where order_id = ${order_id} and ahead`!.sum
