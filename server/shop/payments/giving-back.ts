import { randomUUID } from 'node:crypto'
import { balanceType, paymentStatus, paymentType, type PaymentType } from '#contract/codes.ts'
import { enter } from '../members/balance.ts'
import { orderById } from '../orders/orders.ts'
import type { ActingShop } from '../shop.ts'
import { dueForCertain } from './due.ts'
import { addPayment, letGo, type Wallet } from './ledger.ts'

/**
 * Gives back what was received beyond the price of an order: a dish was returned, or the customer paid twice.
 * The latest payments go back first, each the way it came. A deposit stays until the guests have finished: tells how much of
 * it waits for that.
 */
export function giveBackExcess(shop: ActingShop, order_id: number) {
  const { sql } = shop
  const bill = dueForCertain(shop, order_id)
  let { excess } = bill
  if (!excess) return 0
  const order = orderById(shop, order_id)
  const eating = Number(bill.isMeal && order.settle_time === null && order.close_time === null)
  const payments = sql.all<{ id: number; type: PaymentType; wallet: Wallet; pay_no: string | null; left: number }>`
    select id, type, wallet, pay_no,
      amount + (select coalesce(sum(amount), 0) from received_and_rounded as refunds where refund_of = payments.id) as left
    from payments
    where order_id = ${order_id} and status = ${paymentStatus.done} and refund_of is null
      and type <> ${paymentType.rounding} and not (deposit and terms = '' and ${eating})
    order by done_time desc, id desc`
  for (const { id, type, wallet, pay_no, left } of payments) {
    // A customer on account owes a part of the price: no more than that comes off the debt.
    const spared = type === paymentType.account && left > 0 ? letGo(shop, order_id) : 0
    const covered = Math.min(excess, left + spared)
    const amount = spared ? Math.round((covered * left) / (left + spared)) : covered
    if (amount <= 0) continue
    excess -= covered
    if (covered > amount) addPayment(shop, order, { type: paymentType.rounding, amount: amount - covered })
    const gift = type === paymentType.balance ? returnToBalance(shop, order_id, amount) : 0
    const refund = { type, amount: -amount, gift: -gift, wallet, refund_of: id }
    if (!pay_no) {
      addPayment(shop, order, refund)
      continue
    }
    // Numbered at random, and before the provider hears of it: whatever breaks, it gives back once.
    const refund_id = addPayment(shop, order, { ...refund, pay_no: randomUUID() })
    sql.run`insert into refunds_to_tell (payment_id) values (${refund_id})`
  }
  if (eating) return excess
  // What is left now was never paid, but let go.
  if (excess) addPayment(shop, order, { type: paymentType.rounding, amount: -excess })
  return 0
}

/** What was given on top goes back before what the member had paid in: it was taken last. Tells how much that was. */
function returnToBalance(shop: ActingShop, order_id: number, amount: number) {
  const taken = shop.sql.all<{ member_id: number; principal: number; gift: number }>`
    select member_id, -sum(principal) as principal, -sum(gift) as gift
    from balance_entries where order_id = ${order_id} group by member_id order by max(id) desc`
  let left = amount
  let given = 0
  for (const { member_id, ...from } of taken) {
    const gift = Math.min(left, from.gift)
    const principal = Math.min(left - gift, from.principal)
    left -= gift + principal
    given += gift
    if (gift + principal > 0) enter(shop, { member_id, order_id, type: balanceType.refund, principal, gift })
  }
  return given
}
