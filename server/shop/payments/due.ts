import type { Bill } from '#contract/payments.ts'
import type { MealBill } from '#contract/rules/prices.ts'
import { balanceOf } from '../members/balance.ts'
import { toYuan } from '../money.ts'
import type { OrderRow } from '../orders/orders.ts'
import type { Shop } from '../shop.ts'
import { discountType, isChosen, rowsOf, type Row } from './discount-rows.ts'
import { orderMember } from './order-member.ts'
import type { ChargedLine, Meal } from './dish-prices.ts'
import { nothingOff, reckon, type Reckoning } from './discounts.ts'
import { paymentLabels, paymentType, type PaymentType, type PayType } from '#contract/codes.ts'

export interface Due extends Reckoning, MealBill {
  /** All charged lines at ordinary prices; of a recharge or a reservation, what it asks for */
  gross: number
  /** Paid so far, deposits and rounding included */
  received: number
  /** Left to pay, never below 0 */
  due: number
  /** Received beyond what the order costs */
  excess: number
  /** The bill of a meal, and not a recharge or a deposit */
  isMeal: boolean
}

/** The one answer to what an order costs and what is left to pay. Every page and every payment reads it. */
export const due = (shop: Shop, order_id: number, payType?: PayType) => billed(shop, order_id, { payType })

/** What is owed for certain: coupons that were chosen take nothing off until somebody has paid with them. */
export const dueForCertain = (shop: Shop, order_id: number, payType?: PayType) =>
  billed(shop, order_id, { payType, confirmed: true })

/** What was granted with a payment, as far as it still holds once a dish has left what was paid. */
export const stillGranted = (shop: Shop, order_id: number) =>
  rowsOf(shop, order_id).some(({ final }) => final)
    ? billed(shop, order_id, { afresh: true, confirmed: true }).discounts.filter(({ final }) => final)
    : []

/** As if nothing had been ordered but what is marked as paid. */
export const dueOfPaid = (shop: Shop, order_id: number) => billed(shop, order_id, { paidOnly: true })

/** What the dishes cost that were paid for */
export function priceOfPaid(shop: Shop, order_id: number) {
  const { gross, off } = dueOfPaid(shop, order_id)
  return gross - off
}

interface Question {
  payType?: PayType
  paidOnly?: boolean
  afresh?: boolean
  confirmed?: boolean
}

function billed(
  shop: Shop,
  order_id: number,
  { payType = paymentType.scan, paidOnly = false, afresh = false, confirmed = false }: Question,
): Due {
  const { asked, received, ...terms } = shop.sql.get<BillRow>`
    select asked, member_id, vip_mode = 1 as forAllMembers, discount_mode = 1 as combines, consent_sum, coupons_agreed,
      settle_time is not null as settled,
      (select coalesce(sum(amount), 0) from received_and_rounded where order_id = orders.id) as received
    from orders
    join stores on stores.id = orders.store_id
    join order_sums on order_sums.order_id = orders.id
    where orders.id = ${order_id}`!
  if (asked !== null) return toDue(nothingOff, asked, received, false)

  const lines = chargedLines(shop, order_id).filter(({ vip }) => !paidOnly || vip !== null)
  const gross = lines.reduce((sum, { amount }) => sum + amount, 0)
  const rows = rowsOf(shop, order_id).filter(({ type, final }) => !confirmed || final || !isChosen[type])
  const meal: Meal = { ...terms, lines, gross, payType: paymentType.scan, part: 1, afresh }
  const byMoney = () => toDue(reckon(shop, rows, meal), gross, received, true)
  if (payType !== paymentType.balance) return byMoney()
  const part = received ? partLeft(byMoney(), lines, rows) : 1
  return toDue(reckon(shop, rows, { ...meal, payType, part }), gross, received, true)
}

function toDue(reckoning: Reckoning, gross: number, received: number, isMeal: boolean): Due {
  const dishes = reckoning.unpaid.map(({ dish_id: id, left, discountable }) => ({ id, amount: left, discountable }))
  const left = gross - reckoning.off - received
  return { ...reckoning, dishes, gross, received, due: Math.max(left, 0), excess: Math.max(-left, 0), isMeal }
}

/** Of dishes that are not paid yet, a deposit may have paid a part: what came in beyond the price of those that are. */
function partLeft({ due, received }: Due, lines: ChargedLine[], rows: Row[]) {
  const prices = lines.map(({ vip, amount, vip_amount }) => (vip === null ? 0 : vip ? vip_amount : amount))
  const paidWith = rows.filter(({ final, type }) => final && type !== discountType.memberPrices)
  const price = sumOf(prices) - sumOf(paidWith.map(({ sum }) => sum))
  const ahead = received - Math.max(price, 0)
  return ahead > 0 ? due / (due + ahead) : 1
}

/**
 * What the checkout asks for. A balance that can't pay all of it pays what it has, unless it has to be the `whole`:
 * that counts against ordinary prices, where only the balance would bring others.
 */
export function askedFor(
  shop: Shop,
  { id, member_id }: Pick<OrderRow, 'id' | 'member_id'>,
  payType: PayType,
  whole = false,
): Due & { /** That can be paid so */ most: number } {
  const bill = due(shop, id, payType)
  const held = member_id && payType === paymentType.balance && !whole ? balanceOf(shop, member_id).total : Infinity
  if (bill.due <= held) return { ...bill, most: bill.due }
  const ordinary = due(shop, id)
  const discounts = ordinary.discounts.map((discount) =>
    discount.onlyWithBalance && !discount.inForce
      ? { ...discount, lapsed: discount.lapsed ?? '余额足够付清时可享' }
      : discount,
  )
  return { ...ordinary, discounts, most: Math.max(held, 0) }
}

/** Where guests pay first: how much of a bill is for what came from other carts than this one. */
export function dueBeside({ sql }: Shop, order_id: number, { unpaid, due }: Due, cart: string) {
  if (!cart) return 0
  const others = sql.all<{ id: number }>`
    select id from order_lines where order_id = ${order_id} and draft = 1 and cart <> ${cart}`
  const lines = unpaid.filter((line) => others.some(({ id }) => id === line.id))
  return Math.min(sumOf(lines.map(({ left }) => left)), due)
}

const sumOf = (amounts: number[]) => amounts.reduce((sum, amount) => sum + amount, 0)

interface BillRow extends Omit<Meal, 'lines' | 'gross' | 'payType' | 'part' | 'afresh'> {
  /** Nothing for a meal: it costs what its dishes cost */
  asked: number | null
  received: number
}

const chargedLines = ({ sql }: Shop, order_id: number) =>
  sql.all<ChargedLine>`
    select id, dish_id, class_id, quantity, by_weight, discountable, amount, vip_amount, price, vip_price, hundredths, vip, round
    from order_lines where order_id = ${order_id} and hundredths > 0 order by id`

const hasMemberPrices = ({ discounts }: Due) =>
  discounts.some(({ type, lapsed }) => type === discountType.memberPrices && !lapsed)

/**
 * What an order comes to, and whether it names members' prices. Where only the balance brings them, it has to be enough:
 * nobody is told a sum that they can't pay. `unpaid`: at these prices the rest is then asked for, by `restType`.
 */
export function pricesNamed(shop: Shop, order: Pick<OrderRow, 'id' | 'member_id'>) {
  const bill = due(shop, order.id)
  const isForBalance = bill.discounts.some(({ onlyWithBalance }) => onlyWithBalance)
  const next = isForBalance ? askedFor(shop, order, paymentType.balance) : bill
  const forMembers = hasMemberPrices(bill) && (!bill.due || hasMemberPrices(next))
  const restType: PayType = forMembers && isForBalance ? paymentType.balance : paymentType.scan
  return { bill, forMembers, unpaid: forMembers ? next.unpaid : [], restType }
}

/** What an order's record tells of its payment. */
export function billOf(
  shop: Shop,
  order: OrderRow,
  { bill, forMembers, restType }: ReturnType<typeof pricesNamed>,
): Bill {
  const { sql } = shop
  const { id: order_id, settle_time, start_time, member_id } = order
  const { gross, discounts, due: left } = bill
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
  // Two things leave something off without being granted: balance that had been a gift, and the last few fen.
  const create_time = payments.at(-1)?.done_time ?? 0
  const leftOff = [
    { id: -1, title: '赠送余额', create_time, sum: sumOf(money.map(({ amount, paid }) => amount - paid)) },
    {
      id: -2,
      title: paymentLabels[paymentType.rounding],
      create_time,
      sum: sumOf(payments.filter(isRounding).map(({ amount }) => amount)),
    },
  ]
  return {
    amount: toYuan(gross),
    pay_amount: toYuan(sumOf(money.map(({ paid }) => paid))),
    amount_paid: toYuan(sumOf(money.map(({ amount }) => amount))),
    // An order at a table stays open for more dishes until somebody closes it.
    pay_status: settle_time || (start_time === null && left === 0) ? 1 : 0,
    is_vip: forMembers ? 1 : 0,
    rest_type: restType,
    user: member_id ? orderMember(shop, order_id) : null,
    paylist: payments
      .filter((payment) => payment.paid && !isRounding(payment))
      .map(({ id, type, paid, refund_of }) => ({
        id,
        pay_title: `${paymentLabels[type]}${refund_of ? '退款' : ''}`,
        pay_status: 1,
        pay_amount: toYuan(paid),
      })),
    discounted: [...discounts.filter(({ inForce }) => inForce), ...leftOff]
      .filter(({ sum }) => sum > 0)
      .map(({ id, title, create_time, sum }) => ({ id, title, create_time, sum: toYuan(sum) })),
  }
}
