import { toDataURL } from 'qrcode'
import { addresses } from '../../addresses.ts'
import { refuse } from '../refusal.ts'
import { answerOf } from '../services.ts'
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
  failedLately,
  findPayment,
  paidWith,
  waitingPayments,
  type Payment,
} from './payments.ts'
import { ensureConnected, providerOf, type PaymentAnswer, type PaymentProvider } from './provider.ts'
import { ensureOffered } from './recharge.ts'

/** Phones give up after ten seconds: nobody waits for more than two answers. */
const service = { name: '收款服务', patience: 4 }
const noAnswer = '收款服务没有回应，请稍后重试'

const toProvider = <Answer, Taken>(
  shop: Shop,
  ask: (provider: PaymentProvider) => Promise<Answer>,
  take: (answer: Answer) => Taken,
) => answerOf(shop, service, () => ask(providerOf(shop)), take)

/**
 * Whether what the provider doesn't know is over. A scan may be on its way there for 15 seconds; a shown code counts for
 * two minutes, since some providers know it only once it is scanned.
 */
function neverCame(shop: Shop, pay_no: string, shown = 120) {
  const { type, status, create_time } = findPayment(shop, pay_no)!
  const way = type === paymentType.code ? shown : 15
  return status === paymentStatus.waiting && shop.now() >= create_time + way
}

/** Books what the provider says of a payment, and tells it. */
function book(shop: Shop, pay_no: string, answer: PaymentAnswer) {
  shop.transaction(() => conclude(shop, pay_no, answer))
  return answer.state
}

/** Ends a payment at the provider, and books how: the customer may have been faster. */
function close(shop: Shop, pay_no: string) {
  // As of now: a scan may overtake the answer.
  const isOver = neverCame(shop, pay_no, 0)
  return toProvider(
    shop,
    (provider) => provider.close(pay_no),
    (answer) => book(shop, pay_no, isOver && answer.state === 'unknown' ? { ...answer, state: 'expired' } : answer),
  )
}

/**
 * Asks the provider how a payment stands, and books it. Without an answer it stands as before; what the provider doesn't
 * know stands as it has `said` at first.
 */
export async function learn(shop: Shop, pay_no: string, said?: PaymentAnswer | void) {
  const state = await toProvider(
    shop,
    (provider) => provider.ask(pay_no),
    (answer) => book(shop, pay_no, (answer.state === 'unknown' && said) || answer),
  )
  if (state === 'unknown' && neverCame(shop, pay_no)) await close(shop, pay_no)
  return findPayment(shop, pay_no)!
}

/** A new payment voids the ones that still wait: the customer pays once, and for one recharge of several. */
async function closeWaiting(shop: StaffedShop, { id, type, member_id }: OrderRow) {
  if (type === orderType.recharge) await closeRecharges(shop, member_id!)
  else await closePayments(shop, id)
}

const closePayments = (shop: Shop, order_id: number) =>
  Promise.all(
    waitingPayments(shop, order_id).map(async ({ pay_no }) => (await close(shop, pay_no)) ?? refuse(noAnswer)),
  )

/** A new recharge takes the place of one that the member has not paid yet: nobody pays for both. */
export async function closeRecharges(shop: StaffedShop, member_id: number) {
  const waiting = shop.sql.all<{ order_id: number }>`
    select distinct order_id from payments join orders on orders.id = order_id
    where status = 0 and orders.type = ${orderType.recharge} and orders.member_id = ${member_id} and store_id = ${shop.staff.store_id}`
  await Promise.all(waiting.map(({ order_id }) => closePayments(shop, order_id)))
}

/** Charges the code that a customer shows. */
export async function scan(shop: StaffedShop, wanted: { order_sn: string; sum: number; code: string }) {
  ensureConnected(shop)
  const payment = { ...wanted, type: paymentType.scan }
  if (!/^\d{18}$/.test(wanted.code)) refuse('付款码不正确，请重新扫码')
  const before = paidWith(shop, payment)
  if (before) return learn(shop, before)

  const { order } = ensurePayable(shop, wanted)
  const begun = shop.now()
  await closeWaiting(shop, order)
  const pay_no = shop.transaction(() => beginPayment(shop, payment))
  // Without an answer the payment waits, and is asked for later.
  const said = await toProvider(
    shop,
    (provider) => provider.charge(pay_no, wanted.sum, wanted.code),
    (answer) => answer,
  )
  // Where that took long, the phone asks next.
  return shop.now() - begun < 5 ? learn(shop, pay_no, said) : findPayment(shop, pay_no)!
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
  // Its two minutes begin now, also if it was shown before.
  shop.sql.run`update payments set create_time = ${shop.now()} where pay_no = ${pay_no} and status = 0`
  const address = await toProvider(
    shop,
    (provider) => provider.show(pay_no, amount),
    (address) => new URL(address, addresses()[0]).href,
  )
  const picture = await toDataURL(address ?? refuse(noAnswer), { width: 440, margin: 1 })
  return `${picture}#${findPayment(shop, pay_no)!.id}`
}

/**
 * Ends once more what has failed lately. What a provider had never heard of it can't have closed: it may have come in, or
 * been scanned, since. Whoever has paid it gets that back, unless it is still owed.
 */
export const closeFailed = (shop: Shop) =>
  Promise.all(failedLately(shop).map(({ pay_no }) => close(shop, pay_no).catch(console.error)))

/**
 * Learns how payments ended that no phone asks for any more, and sends refunds on their way. Runs every few
 * seconds, so that what a broken connection or a restart left behind is caught up with. One that fails waits for the
 * next time, and holds up no other.
 */
export async function catchUp(shop: Shop) {
  await Promise.all(waitingPayments(shop).map(({ pay_no }) => learn(shop, pay_no).catch(console.error)))

  const refunds = shop.sql.all<{ id: number; refund_no: string; amount: number; pay_no: string }>`
    select refunds.id, refunds.pay_no as refund_no, -refunds.amount as amount, payments.pay_no
    from refunds_to_tell
    join payments as refunds on refunds.id = payment_id
    join payments on payments.id = refunds.refund_of`
  await Promise.all(
    refunds.map(({ id, refund_no, amount, pay_no }) =>
      toProvider(
        shop,
        (provider) => provider.refund(pay_no, amount, refund_no),
        () => shop.sql.run`delete from refunds_to_tell where payment_id = ${id}`,
      ),
    ),
  )
}
