import { createHash, randomUUID } from 'node:crypto'
import { refuse } from '../refusal.ts'
import { findOrder, orderById, type OrderRow } from '../orders/orders.ts'
import { completeRecharge, ensureOffered } from './recharge.ts'
import { yuanText } from '../money.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { closeCard, isCardOpen } from './order-member.ts'
import { askedFor, due, type Due } from './due.ts'
import { orderType, paymentStatus, paymentType, type PaymentStatus, type PaymentType } from '#contract/codes.ts'
import { numberFor, type PaymentAnswer } from './provider.ts'
import { billChanged } from './bill-changed.ts'
import { addPayment, payFromBalance, termsOf } from './ledger.ts'
import { settle } from './settlement.ts'

export interface Payment {
  id: number
  order_id: number
  store_id: number
  type: PaymentType
  amount: number
  status: PaymentStatus
  pay_no: string
  /** 1 paid ahead for a reservation */
  deposit: number
  /** What it was asked for */
  terms: string
  employee_id: number
  create_time: number
}

export const findPayment = ({ sql }: Shop, pay_no: string) =>
  sql.get<Payment>`
    select payments.id, order_id, store_id, payments.type, amount, status, pay_no, deposit, terms, payments.employee_id,
      payments.create_time
    from payments join orders on orders.id = order_id where pay_no = ${pay_no}`

export const waitingPayments = ({ sql }: Shop, order_id = 0) =>
  sql.all<{ pay_no: string; type: PaymentType; amount: number }>`
    select pay_no, type, amount from payments where status = 0 and (${order_id} = 0 or order_id = ${order_id})`

/** Nothing that was asked for so long ago can still be paid. */
const tenMinutes = 600

export const failedLately = ({ sql, now }: Shop) =>
  sql.all<{ pay_no: string }>`
    select pay_no from payments
    where done_time is null and status = ${paymentStatus.failed} and create_time > ${now() - tenMinutes}`

/** The sum that the phone shows has to be the one that is due: nobody pays more, or for less. */
function ensureDue({ close_time }: OrderRow, sum: number, { due, isMeal, most = due }: Due & { most?: number }) {
  if (close_time) refuse('该桌已清台')
  // Whoever has paid it may have taken off the very dish that this payment was for.
  if (due === 0) refuse(isMeal ? '该订单已付清，请核对菜品' : '该订单已付清')
  const asked = most || due
  if (sum !== due && sum !== asked) refuse(`应付已变为${yuanText(asked)}，请按新金额收款`)
}

interface Collection {
  order_sn: string
  sum: number
  type: typeof paymentType.scan | typeof paymentType.code
  code?: string
}

/** Refuses what can't be paid so, before any other payment is ended for it. Tells what it pays. */
export function ensurePayable(shop: StaffedShop, { order_sn, sum }: Pick<Collection, 'order_sn' | 'sum'>) {
  const order = findOrder(shop, order_sn)
  const bill = due(shop, order.id)
  ensureDue(order, sum, bill)
  ensureOffered(shop, order)
  return { order, bill }
}

/** Writes a payment down before the provider hears of it, so that it can be asked for whatever breaks in between. */
export function beginPayment(shop: StaffedShop, wanted: Collection) {
  const { sum, type, code } = wanted
  const pay_no = numberOf(shop, wanted)
  // The same request may have overtaken this one.
  if (findPayment(shop, pay_no)) return pay_no
  const { order, bill } = ensurePayable(shop, wanted)
  if (waitingPayments(shop, order.id).length) refuse('该订单正在收款，请稍后重试')
  addPayment(shop, order, { type, amount: sum, status: 0, pay_no, code: digest(code), terms: termsOf(bill) })
  return pay_no
}

const digest = (code = '') => code && createHash('sha256').update(code).digest('base64url')

/** A payment is numbered after the request for it: however often that is sent, it is the same payment. */
const numberOf = ({ session, request }: StaffedShop, { order_sn, sum, type, code }: Collection) =>
  numberFor(request ? JSON.stringify([session, request, order_sn, sum, type, code]) : randomUUID())

/** What came of the same request before, if it was sent before. */
export const askedBefore = (shop: StaffedShop, wanted: Collection) => findPayment(shop, numberOf(shop, wanted))?.pay_no

/**
 * The payment that was made before with this code for this very sum: the phone asks again when it has heard no answer,
 * and colleagues scan the same code. Once the sum is due anew, it is another payment.
 */
export function paidWith(shop: StaffedShop, wanted: Collection) {
  const { order_sn, sum, code } = wanted
  const same = askedBefore(shop, wanted)
  if (same) return same
  const order = findOrder(shop, order_sn)
  const before = shop.sql.get<{ pay_no: string; status: PaymentStatus }>`
    select pay_no, status from payments
    where order_id = ${order.id} and code = ${digest(code)} and amount = ${sum} and status <> ${paymentStatus.failed}
    order by id desc`
  if (before && (before.status === paymentStatus.waiting || due(shop, order.id).due !== sum)) return before.pay_no
}

/** What the provider said about a payment. Told late it still counts, told again it changes nothing. */
export function conclude(shop: Shop, pay_no: string, { state, wallet }: PaymentAnswer) {
  const { sql, now } = shop
  if (state === 'waiting' || state === 'unknown') return
  if (state !== 'paid') {
    sql.run`update payments set status = ${paymentStatus.failed} where pay_no = ${pay_no} and status = ${paymentStatus.waiting}`
    return
  }
  const { changes } = sql.run`
    update payments set status = ${paymentStatus.done}, done_time = ${now()}, wallet = ${wallet}
    where pay_no = ${pay_no} and status <> ${paymentStatus.done}`
  if (!changes) return
  const { order_id, type, deposit, terms, employee_id, store_id } = findPayment(shop, pay_no)!
  const acting = { ...shop, staff: { id: employee_id, store_id } }
  // A shown code has nobody who closes the order afterwards. A deposit that comes when the guests already sit there closes
  // nothing. What was paid counts, also if the bill can't follow.
  const closes = type === paymentType.code && !deposit
  shop.attempt(() => billChanged(acting, order_id, { terms, closes }))
  const order = orderById(shop, order_id)
  if (order.type === orderType.recharge && !due(shop, order_id).due) completeRecharge(acting, order)
}

interface MemberPayment {
  sum?: number
  /** Who is to pay, as the phone shows it: a colleague may have verified somebody else since. */
  user_id?: number
  /** Pays all, and ends the meal */
  closes?: boolean
}

/** Charges the order to the balance of the member who was verified for it, or as much of it as the balance has. */
export function payByMember(shop: StaffedShop, order: OrderRow, { user_id, closes = false, ...asked }: MemberPayment) {
  const { member_id } = order
  if (order.type === orderType.recharge) refuse('充值订单不能用余额支付')
  if (!member_id || !isCardOpen(shop, order.id)) return refuse('请先验证会员')
  if (user_id && user_id !== member_id) refuse('会员已更换，请核对后重试')
  const bill = askedFor(shop, order, paymentType.balance, closes)
  const { sum = bill.most } = asked
  // Coupons may have left nothing to pay.
  if (closes && !sum && !order.settle_time) return settle(shop, order, paymentType.balance)
  ensureDue(order, sum, bill)
  payFromBalance(shop, order, member_id, sum, termsOf(bill))
  if (sum === bill.due) billChanged(shop, order.id, { terms: termsOf(bill), closes })
  // Whoever paid ahead isn't here yet.
  if (order.stage === 'reserved') closeCard(shop, order.id)
}
