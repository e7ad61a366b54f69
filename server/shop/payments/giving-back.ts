import { randomUUID } from 'node:crypto'
import { balanceType, paymentStatus, paymentType, type PaymentType } from '#contract/codes.ts'
import { enter } from '../members/balance.ts'
import { orderById, type OrderRow } from '../orders/orders.ts'
import type { ActingShop } from '../shop.ts'
import { dueForCertain } from './due.ts'
import { addPayment, letGo, type Wallet } from './ledger.ts'
import { numberFor } from './provider.ts'

interface Payment {
  id: number
  type: PaymentType
  wallet: Wallet
  pay_no: string | null
  member_id: number | null
  /** What has not gone back yet, and how much of that was a gift */
  left: number
  gift: number
}

/**
 * Gives back what was received beyond the price of an order: a dish was returned, or the customer paid twice. A deposit
 * stays until the guests have finished: tells how much of it waits for that.
 */
export function giveBackExcess(shop: ActingShop, order_id: number, gone?: number) {
  if (!shop.sql.get`select 1 from payments where order_id = ${order_id}`) return 0
  const { excess, isMeal } = dueForCertain(shop, order_id)
  if (!excess) return 0
  const order = orderById(shop, order_id)
  const isEating = isMeal && order.settle_time === null && order.close_time === null
  return giveBack(shop, order, excess, gone, isEating)
}

/**
 * Who paid for the dish that has gone gets their money, then the latest payments go back, each the way it came; what
 * was let go was never paid. Tells what of the sum was paid as a deposit, while the guests eat.
 */
export function giveBack(shop: ActingShop, order: OrderRow, sum: number, gone = 0, isEating = true) {
  const { sql } = shop
  let left = sum
  const payments = sql.all<Payment>`
    select id, type, wallet, pay_no, member_id,
      amount + (select coalesce(sum(amount), 0) from received_and_rounded as refunds where refund_of = payments.id) as left,
      gift + (select coalesce(sum(gift), 0) from received_and_rounded as refunds where refund_of = payments.id) as gift
    from payments
    where order_id = ${order.id} and status = ${paymentStatus.done} and refund_of is null
      and type <> ${paymentType.rounding} and not (deposit and terms = '' and ${Number(isEating)})
    order by ${gone} in (select value ->> 0 from json_each(nullif(terms, ''), '$.lines')) desc, done_time desc, id desc`
  for (const { id, type, wallet, pay_no, member_id, ...payment } of payments) {
    // A customer on account owes a part of the price: no more than that comes off the debt.
    const spared = type === paymentType.account && payment.left > 0 ? letGo(shop, order.id) : 0
    const covered = Math.min(left, payment.left + spared)
    const amount = spared ? Math.round((covered * payment.left) / (payment.left + spared)) : covered
    if (amount <= 0) continue
    left -= covered
    if (covered > amount) addPayment(shop, order, { type: paymentType.rounding, amount: amount - covered })
    // What was given to the member on top goes back before what they had paid in: it was taken last.
    const gift = Math.min(amount, payment.gift)
    if (member_id)
      enter(shop, { member_id, order_id: order.id, type: balanceType.refund, principal: amount - gift, gift })
    const refund = { type, amount: -amount, gift: -gift, wallet, member_id, refund_of: id }
    if (!pay_no) {
      addPayment(shop, order, refund)
      continue
    }
    // Numbered at random, and before the provider hears of it: whatever breaks, it gives back once.
    const refund_id = addPayment(shop, order, { ...refund, pay_no: numberFor(randomUUID()) })
    sql.run`insert into refunds_to_tell (payment_id) values (${refund_id})`
  }
  const spared = Math.max(0, Math.min(left, letGo(shop, order.id)))
  if (spared) addPayment(shop, order, { type: paymentType.rounding, amount: -spared })
  return left - spared
}
