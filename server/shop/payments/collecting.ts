import { toDataURL } from 'qrcode'
import { addresses } from '../../addresses.ts'
import { refuse } from '../refusal.ts'
import { findUnlocked } from '../orders/locks.ts'
import type { OrderRow } from '../orders/orders.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { due, type Due } from './due.ts'
import { termsOf } from './ledger.ts'
import { orderType, paymentStatus, paymentType } from '#contract/codes.ts'
import {
  askedBefore,
  beginPayment,
  conclude,
  ensurePayable,
  findPayment,
  paidWith,
  waitingPayments,
  type Payment,
} from './payments.ts'
import { ensureConnected, providerOf } from './provider.ts'
import { ensureOffered } from './recharge.ts'

/** Asks the provider how a payment stands, and books it. */
export async function learn(shop: Shop, pay_no: string) {
  const answer = await providerOf(shop).ask(pay_no)
  shop.transaction(() => conclude(shop, pay_no, answer))
  return findPayment(shop, pay_no)!
}

/** A new payment voids the ones that still wait: the customer pays once, and for one recharge of several. */
async function closeWaiting(shop: StaffedShop, { id, type, member_id }: OrderRow) {
  if (type === orderType.recharge) await closeRecharges(shop, member_id!)
  else await closePayments(shop, id)
}

async function closePayments(shop: Shop, order_id: number) {
  for (const { pay_no } of waitingPayments(shop, order_id)) {
    const answer = await providerOf(shop).close(pay_no)
    shop.transaction(() => conclude(shop, pay_no, answer))
  }
}

/** A new recharge takes the place of one that the member has not paid yet: nobody pays for both. */
export async function closeRecharges(shop: StaffedShop, member_id: number) {
  const waiting = shop.sql.all<{ order_id: number }>`
    select distinct order_id from payments join orders on orders.id = order_id
    where status = 0 and orders.type = ${orderType.recharge} and orders.member_id = ${member_id} and store_id = ${shop.staff.store_id}`
  for (const { order_id } of waiting) await closePayments(shop, order_id)
}

/** Charges the code that a customer shows. */
export async function scan(shop: StaffedShop, wanted: { order_sn: string; sum: number; code: string }) {
  ensureConnected(shop)
  const payment = { ...wanted, type: paymentType.scan }
  if (!/^\d{18}$/.test(wanted.code)) refuse('付款码不正确，请重新扫码')
  const before = paidWith(shop, payment)
  if (before) return learn(shop, before)

  const { order } = ensurePayable(shop, wanted)
  await closeWaiting(shop, order)
  const pay_no = shop.transaction(() => beginPayment(shop, payment))
  // Without an answer the payment waits, and is asked for later.
  await providerOf(shop)
    .charge(pay_no, wanted.sum, wanted.code)
    .catch(() => {})
  return learn(shop, pay_no)
}

/** A code for this very bill that can still be paid: the customer may be looking at it. */
async function shownCode(shop: Shop, bill: Due, order_id: number, sum: number) {
  const isSame = ({ type, amount, terms }: Payment) =>
    type === paymentType.code && amount === sum && terms === termsOf(bill)
  for (const { pay_no } of waitingPayments(shop, order_id))
    if (isSame(findPayment(shop, pay_no)!) && (await learn(shop, pay_no)).status === paymentStatus.waiting)
      return pay_no
}

/** A picture of the code that the customer scans to pay the order. Its address ends with the number of the payment. */
export async function showCode(shop: StaffedShop, order_sn: string, sum?: number) {
  ensureConnected(shop)
  const order = findUnlocked(shop, order_sn)
  // Shown again, it would be good for as long again.
  ensureOffered(shop, order)
  const bill = due(shop, order.id)
  const amount = sum ?? bill.due
  const payment = { order_sn, sum: amount, type: paymentType.code }
  let pay_no = askedBefore(shop, payment) ?? (await shownCode(shop, bill, order.id, amount))
  if (!pay_no) {
    ensurePayable(shop, payment)
    await closeWaiting(shop, order)
    pay_no = shop.transaction(() => beginPayment(shop, payment))
  }
  const address = await providerOf(shop).show(pay_no, amount)
  const picture = await toDataURL(new URL(address, addresses()[0]).href, { width: 440, margin: 1 })
  return `${picture}#${findPayment(shop, pay_no)!.id}`
}

/**
 * Learns how payments ended that no phone asks for any more, and sends refunds on their way. Runs every few
 * seconds, so that what a broken connection or a restart left behind is caught up with. One that fails waits for the
 * next time, and holds up no other.
 */
export async function catchUp(shop: Shop) {
  for (const { pay_no } of waitingPayments(shop)) await learn(shop, pay_no).catch(console.error)

  const refunds = shop.sql.all<{ id: number; refund_no: string; amount: number; pay_no: string }>`
    select refunds.id, refunds.pay_no as refund_no, -refunds.amount as amount, payments.pay_no
    from refunds_to_tell
    join payments as refunds on refunds.id = payment_id
    join payments on payments.id = refunds.refund_of`
  for (const { id, refund_no, amount, pay_no } of refunds) {
    const told = () => shop.sql.run`delete from refunds_to_tell where payment_id = ${id}`
    await providerOf(shop).refund(pay_no, amount, refund_no).then(told, console.error)
  }
}
