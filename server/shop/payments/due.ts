import type { Bill } from '#contract/payments.ts'
import { orderMember } from '../members/balance.ts'
import type { Portions } from '../members/coupon-rules.ts'
import { toYuan } from '../money.ts'
import type { Shop } from '../shop.ts'
import { discountsOf, discountType, portionsOf, type ChargedLine, type Discount } from './discounts.ts'
import { paymentType, type PaymentType, type PayType } from '#contract/codes.ts'

const titles: Record<PaymentType, string> = {
  [paymentType.scan]: '扫码支付',
  [paymentType.code]: '二维码收款',
  [paymentType.balance]: '会员余额',
  [paymentType.account]: '挂账',
  [paymentType.rounding]: '抹零',
}

export interface Due {
  /** All charged lines at ordinary prices; of a recharge or a reservation, what it asks for */
  gross: number
  discounts: Discount[]
  /** Paid so far, deposits and rounding included */
  received: number
  /** Left to pay, never below 0 */
  due: number
  /** Received beyond what the order costs */
  excess: number
  /** What dish coupons can give */
  portions: Portions[]
  /** The bill of a meal, and not a recharge or a deposit */
  isMeal: boolean
}

/** The one answer to what an order costs and what is left to pay. Every page and every payment reads it. */
export function due(shop: Shop, order_id: number, payType: PayType = paymentType.scan): Due {
  const { sql } = shop
  const { asked, member_id, vip_mode, received } = sql.get<{
    /** Nothing for a meal: it costs what its dishes cost */
    asked: number | null
    member_id: number | null
    vip_mode: number
    received: number
  }>`
    select asked, member_id, vip_mode,
      (select coalesce(sum(amount), 0) from received_and_rounded where order_id = orders.id) as received
    from orders
    join stores on stores.id = orders.store_id
    join order_sums on order_sums.order_id = orders.id
    where orders.id = ${order_id}`!

  const isMeal = asked === null
  const lines = isMeal ? chargedLines(shop, order_id) : []
  const gross = asked ?? lines.reduce((sum, { amount }) => sum + amount, 0)
  const bill = { lines, gross, payType, member_id, forAllMembers: vip_mode === 1 }
  const discounts = isMeal ? discountsOf(shop, order_id, bill) : []
  const off = discounts.reduce((total, { sum, inForce }) => (inForce ? total + sum : total), 0)
  const left = gross - off - received
  return {
    gross,
    discounts,
    received,
    due: Math.max(left, 0),
    excess: Math.max(-left, 0),
    portions: portionsOf(lines),
    isMeal,
  }
}

const chargedLines = ({ sql }: Shop, order_id: number) =>
  sql.all<ChargedLine>`
    select dish_id, classification_id as class_id, quantity, by_weight, amount, min(amount, vip_amount) as vip_amount
    from order_lines join dishes on dishes.id = dish_id
    where order_id = ${order_id} and amount > 0`

/** What an order's record tells of its payment. */
export function billOf(shop: Shop, order_id: number): Bill {
  const { sql } = shop
  const { settle_time, waits } = sql.get<{ settle_time: number | null; waits: number }>`
    select settle_time, start_time is null as waits from orders where id = ${order_id}`!
  const { gross, discounts, due: left } = due(shop, order_id)
  const payments = sql.all<{
    id: number
    type: PaymentType
    amount: number
    paid: number
    refund_of: number | null
    done_time: number
  }>`
    select id, type, amount, paid, refund_of, done_time from received_and_rounded where order_id = ${order_id} order by id`
  const isRounding = ({ type }: { type: PaymentType }) => type === paymentType.rounding
  const money = payments.filter((payment) => !isRounding(payment) && payment.type !== paymentType.account)
  const sumOf = (amounts: number[]) => amounts.reduce((sum, amount) => sum + amount, 0)
  // Two things leave something off without being granted: balance that had been a gift, and the last few fen.
  const create_time = payments.at(-1)?.done_time ?? 0
  const leftOff = [
    { id: -1, title: '赠送余额', create_time, sum: sumOf(money.map(({ amount, paid }) => amount - paid)) },
    {
      id: -2,
      title: titles[paymentType.rounding],
      create_time,
      sum: sumOf(payments.filter(isRounding).map(({ amount }) => amount)),
    },
  ]
  return {
    amount: toYuan(gross),
    pay_amount: toYuan(sumOf(money.map(({ paid }) => paid))),
    // An order at a table stays open for more dishes until somebody closes it.
    pay_status: left === 0 && (settle_time || waits) ? 1 : 0,
    is_vip: discounts.some(({ type, lapsed }) => type === discountType.memberPrices && !lapsed) ? 1 : 0,
    user: orderMember(shop, order_id),
    paylist: payments
      .filter((payment) => payment.paid && !isRounding(payment))
      .map(({ id, type, paid, refund_of }) => ({
        id,
        pay_title: `${titles[type]}${refund_of ? '退款' : ''}`,
        pay_status: 1,
        pay_amount: toYuan(paid),
      })),
    discounted: [...discounts.filter(({ inForce }) => inForce), ...leftOff]
      .filter(({ sum }) => sum > 0)
      .map(({ id, title, create_time, sum }) => ({ id, title, create_time, sum: toYuan(sum) })),
  }
}
