import { randomUUID } from 'node:crypto'
import { refuse } from '../refusal.ts'
import { keepServer, orderById, settleOrder, type OrderRow } from '../orders/orders.ts'
import { enter, withdraw } from '../members/balance.ts'
import { tell } from '../listener.ts'
import { yuanText } from '../money.ts'
import type { ActingShop, Shop } from '../shop.ts'
import { discountType } from './discount-rows.ts'
import { updatePrices } from './prices-left.ts'
import type { Wallet } from './provider.ts'
import { due, type Due } from './due.ts'
import {
  balanceType,
  orderType,
  paymentScheme,
  paymentStatus,
  paymentType,
  type PaymentStatus,
  type PaymentType,
  type PayType,
} from '#contract/codes.ts'

interface NewPayment {
  type: PaymentType
  amount: number
  status?: PaymentStatus
  pay_no?: string
  code?: string
  refund_of?: number
  /** Of a balance payment, the part that the member had been given */
  gift?: number
  /** Where the customer's money came from, as the provider names it */
  wallet?: Wallet
  /** What it is asked for: of a meal, these lines */
  lines?: number[]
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
    wallet = 'saobei',
    lines = [],
  } = payment
  // What comes in before the guests do is a deposit.
  const deposit = Number(order.type === orderType.reservation && order.start_time === null)
  return sql.run`
    insert into payments
      (order_id, type, amount, gift, wallet, status, pay_no, deposit, employee_id, create_time, done_time, refund_of, code,
        lines)
    values (${order.id}, ${type}, ${amount}, ${gift}, ${wallet}, ${status}, ${pay_no ?? null}, ${deposit}, ${staff.id}, ${now()},
      ${status === paymentStatus.done ? now() : null}, ${refund_of ?? null}, ${code},
      ${JSON.stringify(lines)})`.lastInsertRowid
}

/**
 * What is paid for is placed at once, and nothing that comes later makes it dearer: its lines keep their prices, and the
 * coupons that it was paid with count. Where guests pay first, that is a round of its own.
 */
export function keepPaid({ sql, now }: Shop, { id, store_id, payment_scheme }: OrderRow, bill: Due) {
  const { unpaid, vip, rate, discounts } = bill
  keepServer({ sql }, id)
  const round = payment_scheme === paymentScheme.first ? nextRound({ sql }, id) : 0
  const lines = JSON.stringify(unpaid.map((line) => line.id))
  if (vip && rate)
    sql.run`
      update order_lines
      set vip_price = iif((select discountable from dishes where id = dish_id), round(price * ${rate} / 10000.0), price)
      where id in (select value from json_each(${lines}))`
  sql.run`
    update order_lines
    set vip = ${Number(vip)}, round = ${round}, create_time = iif(draft, ${now()}, create_time), draft = 0
    where id in (select value from json_each(${lines}))`
  for (const { id, type, inForce, sum } of discounts)
    if (type === discountType.memberPrices) sql.run`update discounts set sum = ${inForce ? sum : 0} where id = ${id}`
    else if (inForce && sum)
      // One that was paid with before may take more off now.
      sql.run`
        update discounts
        set sum = ${sum}, round = iif(final, round, ${round}), final = 1,
          combined = iif(final, combined, (select discount_mode = 1 from stores where id = ${store_id}))
        where id = ${id}`
}

const nextRound = ({ sql }: Pick<Shop, 'sql'>, order_id: number) =>
  sql.get<{ round: number }>`
    select coalesce(max(round), 0) + 1 as round from order_lines where order_id = ${order_id}`!.round

/**
 * A payment has come for the lines that it was asked for. What was ordered since has no part in it; and if one of them has
 * left meanwhile, it pays for no certain dish, but counts towards the bill.
 */
export function payForLines(shop: ActingShop, order: OrderRow, lines: number[]) {
  const bill = due(shop, order.id, paymentType.scan, { among: lines })
  if (!bill.isMeal || bill.due || !lines.length || bill.unpaid.length < lines.length) return
  keepPaid(shop, order, bill)
  // Guests who pay first may be choosing more; what they have paid for is sold.
  if (order.payment_scheme === paymentScheme.first) tell(shop, 'settled', order.id)
}

/** Closes an order that is paid: its discounts hold, its coupons are used up, its table waits to be cleared. */
export function settle(shop: ActingShop, order: OrderRow, payType: PayType = paymentType.scan) {
  const { sql } = shop
  if (order.settle_time) return
  if (order.close_time) refuse('该桌已清台')
  // What money has paid already isn't closed at the prices of the balance.
  const ordinary = due(shop, order.id)
  const bill = ordinary.due < 100 ? ordinary : due(shop, order.id, payType)
  if (bill.due >= 100) refuse(`还有${yuanText(bill.due)}未收，请收款后再结账`)
  if (!bill.isMeal) refuse('客人还未到店，不能结账')
  // Guests who had nothing are no business: their table is closed, and counts for nobody.
  if (!bill.received && !sql.get`select 1 from order_lines where order_id = ${order.id} and not ended`)
    refuse('还没有点菜，请直接关闭桌台')
  if (bill.due > 0) addPayment(shop, order, { type: paymentType.rounding, amount: bill.due })
  keepPaid(shop, order, bill)
  // A coupon that takes nothing off stays with the guest.
  sql.run`delete from discounts where order_id = ${order.id} and type = ${discountType.coupon} and final = 0`
  // Where guests pay first, an offer that found nothing to take off waits for the next round.
  sql.run`
    update discounts set final = 1
    where order_id = ${order.id} and (sum > 0 or ${order.payment_scheme} = ${paymentScheme.after})`
  settleOrder(shop, order.id)
  returnExcess(shop, order.id)
  tell(shop, 'settled', order.id)
}

/**
 * Where guests pay first, dishes that cost them nothing wait for no payment: those for free, and those that a deposit covers.
 * Tells whether nothing is left to pay.
 */
export function placeCovered(shop: ActingShop, order_id: number) {
  const bill = due(shop, order_id)
  if (bill.due) return false
  if (!bill.isMeal) return true
  const order = orderById(shop, order_id)
  // The rest of a deposit stays until they have finished.
  if (!bill.excess) settle(shop, order)
  else {
    keepPaid(shop, order, bill)
    tell(shop, 'settled', order_id)
  }
  return true
}

/** Opens a settled order again, as long as its guests' table was not cleared. */
export function reverseCheckout(shop: ActingShop, order_id: number) {
  const { sql } = shop
  const order = orderById(shop, order_id)
  if (!order.settle_time || order.type === orderType.recharge) refuse('该订单还未结账')
  if (order.close_time) refuse('该订单的桌台已清台，不能反结账')
  sql.run`update orders set settle_time = null where id = ${order_id}`
  if (order.member_id) updatePrices(shop, order.member_id)
  // What a customer on account is spared was agreed with them, and stays so.
  const sum = isOnAccount(shop, order_id) ? 0 : letGo(shop, order_id)
  if (sum) addPayment(shop, order, { type: paymentType.rounding, amount: -sum })
  tell(shop, 'reversed', order_id)
}

/** What an order was spared at the end: the last fen, or the discount of a customer on account. */
export const letGo = ({ sql }: Shop, order_id: number) =>
  sql.get<{ sum: number }>`
    select coalesce(sum(amount), 0) as sum from received_and_rounded
    where order_id = ${order_id} and type = ${paymentType.rounding}`!.sum

const isOnAccount = ({ sql }: Shop, order_id: number) =>
  sql.get`select 1 from payments where order_id = ${order_id} and type = ${paymentType.account}` !== undefined

/** Pays from a member's balance. */
export function payFromBalance(shop: ActingShop, order: OrderRow, member_id: number, amount: number) {
  const gift = withdraw(shop, member_id, order.id, amount)
  addPayment(shop, order, { type: paymentType.balance, amount, gift })
}

/**
 * Gives back what was received beyond the price of an order: a dish was returned, or the customer paid twice.
 * The latest payments go back first, each the way it came. A deposit stays until the guests have finished.
 */
export function returnExcess(shop: ActingShop, order_id: number) {
  const { sql } = shop
  const bill = due(shop, order_id, paymentType.scan, { afresh: true })
  for (const { id, type, inForce, sum } of bill.discounts.filter(({ final }) => final)) {
    const off = inForce ? sum : 0
    // A coupon with nothing left to take off goes back to its member.
    if (type === discountType.coupon && !off) sql.run`delete from discounts where id = ${id}`
    else sql.run`update discounts set sum = ${off} where id = ${id}`
  }
  let { excess } = bill
  if (!excess) return
  const order = orderById(shop, order_id)
  const eating = Number(order.start_time !== null && order.settle_time === null)
  const payments = sql.all<{ id: number; type: PaymentType; wallet: Wallet; pay_no: string | null; left: number }>`
    select id, type, wallet, pay_no,
      amount + (select coalesce(sum(amount), 0) from received_and_rounded as refunds where refund_of = payments.id) as left
    from payments
    where order_id = ${order_id} and status = ${paymentStatus.done} and refund_of is null
      and type <> ${paymentType.rounding} and not (deposit and ${eating})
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
  // What is left now was never paid, but let go.
  if (excess && !eating) addPayment(shop, order, { type: paymentType.rounding, amount: -excess })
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
