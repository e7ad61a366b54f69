/*
 * Answers the calls by which an order is paid: coupons, what is due, collecting by scan, code or
 * balance, and closing the bill, along with selling recharges. Where something has to be awaited,
 * allow gets two functions: the first may wait, and its result reaches the second, which is
 * synchronous and gives the reply. Amounts are reckoned in whole units, and toYuan turns them into
 * yuan on the way out. What changes a bill mostly starts from findUnlocked, what only reads it
 * from findOrder.
 */
import type { CheckedOf } from '#contract/index.ts'
import type { payments } from '#contract/payments.ts'
import { allow, type Handlers } from '../call.ts'
import { refuse, refuseGone } from '../shop/refusal.ts'
import { checkLock, findUnlocked, lockOf } from '../shop/orders/locks.ts'
import { findOrder } from '../shop/orders/orders.ts'
import { daysSinceVisit, findByPhone, notMember } from '../shop/members/members.ts'
import { newRecharge } from '../shop/payments/selling-recharges.ts'
import { toYuan } from '../shop/money.ts'
import { closeRecharges, learn, scan, showCode } from '../shop/payments/collecting.ts'
import { askedFor, due, dueBeside, type Due } from '../shop/payments/due.ts'
import {
  awaitAuthorization,
  awaitedCoupons,
  chooseCoupons,
  couponsInUse,
  takenOffByCoupons,
  orderCoupons,
  toOption,
  useCoupon,
  whyDeclined,
} from '../shop/payments/order-coupons.ts'
import { attachMember, orderMember } from '../shop/payments/order-member.ts'
import { paymentStatus, paymentType } from '#contract/codes.ts'
import { plainPhone } from '#contract/rules/phone.ts'
import { awaitedByMe, collectedByMe, whyUnpaid } from '../shop/payments/outcome.ts'
import { findPayment, payByMember } from '../shop/payments/payments.ts'
import { settle } from '../shop/payments/settlement.ts'
import { may } from '../shop/people/access.ts'
import { withUnheard } from '../shop/printers/queue.ts'
import { sendCode } from '../shop/sms.ts'

const { scan: money, balance } = paymentType

/** What is due depends on whether the balance pays; everything else counts as money. */
const toPayType = (pay_type: number) => (pay_type === balance ? balance : money)

/** What would be due if nothing were taken off what is still to be paid. */
const undiscounted = ({ due, excess, discounts }: Due) =>
  discounts.reduce((off, { inForce, sum, paid }) => (inForce ? off + sum - paid : off), 0) + due - excess

/**
 * newRecharge runs twice: in the rehearsal to find out whether it would be refused, and in the
 * second function, whose order_sn is the reply, once the earlier recharges of this member are
 * closed.
 */
const recharge = allow(
  'recharge members',
  async (body: CheckedOf<(typeof payments)['pay/recharge/']>, shop) => {
    // What is refused ends no colleague's.
    shop.rehearse(() => newRecharge(shop, body))
    await closeRecharges(shop, body.user_id)
  },
  (body, shop) => newRecharge(shop, body).order_sn,
)

export const paymentCalls: Handlers<typeof payments> = {
  'order/coupons/': allow('front hall', ({ order_sn }, shop) => orderCoupons(shop, findOrder(shop, order_sn))),

  // Which discounts are in force is decided here; what the phone has ticked follows from the same rules.
  '/v2/order/discounts/': allow('front hall', ({ order_sn, pay_type }, shop) =>
    askedFor(shop, findOrder(shop, order_sn), toPayType(pay_type)).discounts.map(toOption),
  ),
  '/v2/order/payable/': allow('bills', ({ order_sn, pay_type }, shop) => {
    const order = findOrder(shop, order_sn)
    const bill = askedFor(shop, order, toPayType(pay_type))
    // sum is what the bill has received from everyone, own what the person asking has collected.
    const paid = { sum: toYuan(bill.received), own: toYuan(collectedByMe(shop, order.id)) }
    return {
      payable: toYuan(bill.due),
      paid,
      excess: toYuan(bill.excess),
      declined: whyDeclined(shop, order.id),
      waiting: awaitedCoupons(bill),
      pay_no: awaitedByMe(shop, order.id),
    }
  }),
  '/v2/order/usecoupons/': allow('front hall', ({ order_sn, coupons }, shop) => {
    chooseCoupons(shop, findUnlocked(shop, order_sn), coupons)
    return '优惠券已更新'
  }),

  '/authcode/consume/': allow(
    'front hall',
    async ({ mobile }, shop) => {
      // Looked up before anything is sent, so a phone that belongs to no member gets no code.
      if (!findByPhone(shop, mobile)) refuse(notMember)
      return sendCode(shop, plainPhone(mobile))
    },
    (_body, _shop, hint) => hint,
  ),
  '/v2/order/setuser/': allow('front hall', ({ order_sn, phone, authcode }, shop) => {
    const order = findUnlocked(shop, order_sn)
    attachMember(shop, order, phone, authcode)
    // The ! counts on attachMember: it must leave a member on the order or throw.
    const user = orderMember(shop, order.id)!
    return { user, user_balance: user.balance }
  }),

  '/v2/pay/pay/': allow(
    'front hall',
    async ({ type, user_id: _, ...payment }, shop) => {
      // Called for its refusal alone: a locked order has to stop here, before scan collects from
      // the guest. Paying by balance needs no waiting, so undefined is handed on and the second
      // function does it.
      findUnlocked(shop, payment.order_sn)
      return type === balance ? undefined : scan(shop, payment)
    },
    ({ order_sn, sum, user_id }, shop, payment) => {
      if (!payment) payByMember(shop, findOrder(shop, order_sn), { sum, user_id })
      // A failed scan is refused, and a waiting one gives its pay_no in err, which /v2/pay/query/
      // can then ask about. Any other status counts as collected, and so does a payment by balance
      // that went through.
      if (payment?.status === paymentStatus.failed) refuse('客人付款未成功，请重新扫码')
      return payment?.status === paymentStatus.waiting
        ? { err: payment.pay_no }
        : withUnheard(shop, findOrder(shop, order_sn).id, '收款成功')
    },
  ),
  '/v2/pay/query/': allow(
    'front hall',
    async ({ order_sn, pay_no }, shop) => {
      const payment = findPayment(shop, pay_no)
      // With ?. a payment that isn't there fails the comparison as well, so it is refused like one
      // of another order, before learn is called.
      if (payment?.order_id !== findOrder(shop, order_sn).id) refuseGone('收款', '不属于该订单')
      return learn(shop, pay_no)
    },
    (_body, shop, { id, order_id, status }) => {
      // Without a reason for failure, a result of false means that the payment isn't done yet.
      const why = whyUnpaid(shop, order_id, id, '客人未完成付款，请重新收款')
      return why ? refuse(why) : { result: status === paymentStatus.done }
    },
  ),
  '/v2/order/checkout/': allow('front hall', ({ order_sn, pay_type }, shop) => {
    const order = findUnlocked(shop, order_sn)
    settle(shop, order, toPayType(pay_type))
    return withUnheard(shop, order.id, '结账成功')
  }),

  'order/payable/': allow('bills', ({ order_sn, cart }, shop) => {
    const { id } = findOrder(shop, order_sn)
    const bill = due(shop, id)
    // The bill is worked out a second time for the balance, since other discounts may then be in
    // force. The dishes in the reply come from the first bill.
    const forBalance = due(shop, id, balance)
    // Only the checkout shows who the member is, and what they have.
    const user = may(shop, 'front hall') ? orderMember(shop, id) : null
    // For original, a due of 8000 with one discount in force of 2000, none of it paid, gives 2000
    // + 8000 = 10000, or 100 yuan. With nothing due, an excess of 3000 and no discounts,
    // undiscounted gives -3000, and Math.max keeps it at 0.
    return {
      qrcode: toYuan(bill.due),
      dishes: bill.dishes.map(({ id, amount, discountable }) => ({ id, amount: toYuan(amount), discountable })),
      balance: toYuan(forBalance.due),
      coupons: {
        ids: couponsInUse(bill),
        qrcode: toYuan(takenOffByCoupons(bill)),
        balance: toYuan(takenOffByCoupons(forBalance)),
        wait: awaitAuthorization(bill),
        declined: whyDeclined(shop, id),
      },
      original: toYuan(Math.max(undiscounted(bill), bill.due)),
      others: {
        qrcode: toYuan(dueBeside(shop, id, bill, cart)),
        balance: toYuan(dueBeside(shop, id, forBalance, cart)),
      },
      user_balance: user?.balance ?? 0,
      own: toYuan(collectedByMe(shop, id)),
      user: user && { ...user, last: daysSinceVisit(shop, user.id) },
    }
  }),
  'order/usecoupon/': allow('front hall', ({ order_sn, coupon_id, use }, shop) =>
    useCoupon(shop, findUnlocked(shop, order_sn), coupon_id, use),
  ),
  'order/pay/': allow(
    'front hall',
    async ({ order_sn, pwd }, shop) => {
      // A locked order can be paid here if checkLock accepts the pwd; one without a lock needs
      // none. The payment then uses findOrder, as findUnlocked would ask about the lock again.
      const locked = lockOf(shop, findOrder(shop, order_sn))
      if (locked) await checkLock(shop, locked.id, pwd)
    },
    ({ order_sn, sum, user_id }, shop) => {
      const order = findOrder(shop, order_sn)
      // closes is passed only here: after /v2/pay/pay/, settling is a call of its own,
      // /v2/order/checkout/.
      payByMember(shop, order, { sum, user_id, closes: true })
      return withUnheard(shop, order.id, '支付成功')
    },
  ),
  'order/qrpay/': allow(
    'front hall',
    ({ order_sn, sum }, shop) => showCode(shop, order_sn, sum),
    (_body, _shop, picture) => picture,
  ),

  'pay/newrecharge/': recharge,
  'pay/recharge/': recharge,
  'pay/qrrecharge/': allow(
    'recharge members',
    ({ order_sn }, shop) => showCode(shop, order_sn),
    (_body, _shop, picture) => picture,
  ),
}
