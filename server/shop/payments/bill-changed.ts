import { orderType, paymentScheme, paymentType, type PayType } from '#contract/codes.ts'
import { tell } from '../listener.ts'
import { keepServer, orderById, settleOrder, type OrderRow } from '../orders/orders.ts'
import type { ActingShop, Shop } from '../shop.ts'
import { discountType, isChosen, rowsOf } from './discount-rows.ts'
import { due, dueForCertain, priceOfPaid, stillGranted, type Due } from './due.ts'
import { giveBack, giveBackExcess } from './giving-back.ts'
import { hasDeposit, whatIsPaid, type Terms } from './ledger.ts'

/** A dish that has left the bill: whoever paid for it gets their money back. */
interface Gone {
  id: number
  /** What all that was paid for had cost with it; 0 if something else is eaten in its place */
  costBefore?: number
}

interface Change {
  gone?: Gone
  /** A payment has come that was asked for on these terms. */
  terms?: string
  /** Whoever collects the rest closes the bill with it. */
  closes?: boolean
  payType?: PayType
}

/**
 * What follows each change of a bill, whoever made it: a payment keeps what it was asked for; where guests
 * pay first, dishes that are paid or covered go to the kitchen; a bill that is done is closed; and what was
 * paid beyond it goes back. No fen is let go here, and a coupon that nobody has paid with yet covers
 * nothing until somebody confirms the payment.
 */
export function billChanged(shop: ActingShop, order_id: number, change: Change = {}) {
  const { terms, closes = false, payType } = change
  const gone = (terms && keepTerms(shop, order_id, JSON.parse(terms) as Partial<Terms>)) || change.gone
  takeBackGranted(shop, order_id)
  const order = orderById(shop, order_id)
  const paysFirst = order.payment_scheme === paymentScheme.first
  const isOpen = order.type !== orderType.recharge && !order.settle_time && !order.close_time
  // The money for a dish pays for nobody else's.
  if (isOpen && paysFirst && gone?.costBefore)
    giveBack(shop, order, gone.costBefore - priceOfPaid(shop, order_id), gone.id)
  if (isOpen && paysFirst && !closes) placeCovered(shop, order)
  const waiting = giveBackExcess(shop, order_id, gone?.id)
  // The rest of a deposit stays until the guests have finished.
  if (isOpen && (closes || (paysFirst && !waiting))) close(shop, order, payType, !closes)
  tell(shop, 'changed', order_id)
}

/**
 * What a dish was granted leaves with it. A coupon with nothing left to take off goes back to its member; what one
 * would take beyond what was paid with it isn't paid yet.
 */
function takeBackGranted(shop: ActingShop, order_id: number) {
  for (const { id, type, inForce, sum } of stillGranted(shop, order_id)) {
    const off = inForce ? sum : 0
    if (isChosen[type] && !off) shop.sql.run`delete from discounts where id = ${id}`
    else shop.sql.run`update discounts set sum = min(sum, ${off}) where id = ${id}`
  }
}

/**
 * Where guests pay first, dishes that cost them nothing wait for no payment. Those that a deposit covers have no prices
 * that hold yet: they are settled once the guests have eaten.
 */
function placeCovered(shop: ActingShop, order: OrderRow) {
  const { sql, now } = shop
  const bill = dueForCertain(shop, order.id)
  if (bill.due) return
  if (!bill.isMeal || (bill.unpaid.some(({ left }) => left) && hasDeposit(shop, order.id))) {
    sql.run`update order_lines set create_time = ${now()}, draft = 0 where order_id = ${order.id} and draft = 1`
    return
  }
  if (!bill.unpaid.length) return
  keepPaid(shop, order, bill)
  tell(shop, 'settled', order.id)
}

/** Dishes that wait for their payment. */
export const hasDrafts = ({ sql }: Shop, order_id: number) =>
  sql.get`select 1 from order_lines where order_id = ${order_id} and draft = 1` !== undefined

/** All is paid: its discounts hold, its coupons are used up, its table waits to be cleared. */
function close(shop: ActingShop, order: OrderRow, payType: PayType = paymentType.scan, confirmed: boolean) {
  const { sql } = shop
  const bill = (confirmed ? dueForCertain : due)(shop, order.id, payType)
  // Guests who had nothing are no business: their table is closed, and counts for nobody.
  if (!bill.isMeal || bill.due || !(hasDishes(shop, order.id) || (!confirmed && bill.received))) return
  // What a deposit covers is settled by whoever checks the guests out.
  if (confirmed && bill.unpaid.length) return
  keepPaid(shop, order, bill)
  // A coupon that takes nothing off stays with the guest, also one that others have taken the place of.
  const used = new Set(bill.discounts.filter(({ inForce, sum }) => inForce && sum).map(({ id }) => id))
  for (const { id, type, final } of rowsOf(shop, order.id))
    if (isChosen[type] && !(final && used.has(id))) sql.run`delete from discounts where id = ${id}`
  // Where guests pay first, an offer that found nothing to take off waits for the next round.
  sql.run`
    update discounts set final = 1
    where order_id = ${order.id} and (sum > 0 or ${order.payment_scheme} = ${paymentScheme.after})`
  countGuests(shop, order)
  settleOrder(shop, order.id)
  giveBackExcess(shop, order.id)
  tell(shop, 'settled', order.id)
}

export const hasDishes = ({ sql }: Shop, order_id: number) =>
  sql.get`select 1 from order_lines where order_id = ${order_id} and not ended` !== undefined

/** The guests of a banquet are counted by the seats: of those tables that had their meal. */
const countGuests = ({ sql }: Shop, { id }: OrderRow) =>
  sql.run`
    update orders set people = (
      select sum(people) from tables
      where id in (select for_table_id from order_lines where order_id = ${id} and not ended))
    where id = ${id} and type = ${orderType.banquet}
      and exists (select 1 from order_lines where order_id = ${id} and for_table_id is not null and not ended)`

/**
 * What is paid for is placed at once, and nothing that comes later makes it dearer: its lines keep their prices, and the
 * coupons that it was paid with count. Where guests pay first, that is a round of its own.
 */
export const keepPaid = (shop: Shop, order: OrderRow, bill: Due) => keep(shop, order, whatIsPaid(bill))

function keep({ sql, now }: Shop, { id, store_id, payment_scheme }: OrderRow, { vip, lines, discounts }: Terms) {
  keepServer({ sql }, id)
  const round = payment_scheme === paymentScheme.first ? nextRound({ sql }, id) : 0
  sql.run`
    update order_lines
    set vip = ${Number(vip)}, vip_price = iif(${Number(vip)}, paid.vip_price, order_lines.vip_price), round = ${round},
      create_time = iif(draft, ${now()}, create_time), draft = 0
    from (select value ->> 0 as line_id, value ->> 1 as vip_price from json_each(${JSON.stringify(lines)})) as paid
    where order_lines.id = line_id`
  for (const [discount_id, off] of discounts)
    // One that was paid with before may take more off now, but for those of earlier rounds.
    sql.run`
      update discounts
      set sum = ${off}, round = iif(final or type = ${discountType.memberPrices}, round, ${round}),
        combined = iif(final, combined, (select discount_mode = 1 from stores where id = ${store_id})),
        final = iif(type = ${discountType.memberPrices}, final, 1)
      where id = ${discount_id}
        and (type = ${discountType.memberPrices} or iif(final, round = 0, ${off}))`
}

const nextRound = ({ sql }: Pick<Shop, 'sql'>, order_id: number) =>
  sql.get<{ round: number }>`
    select coalesce(max(round), 0) + 1 as round from order_lines where order_id = ${order_id}`!.round

/**
 * The payment has come. What was ordered or chosen since has no part in it. Where a coupon has left meanwhile, it
 * pays for no certain dish, but counts towards the bill; and so where a dish has, unless they pay first: then
 * this tells which, since its money goes back.
 */
function keepTerms(
  shop: ActingShop,
  order_id: number,
  { vip = false, lines = [], discounts = [] }: Partial<Terms>,
): Gone | undefined {
  const { sql } = shop
  const order = orderById(shop, order_id)
  const paysFirst = order.payment_scheme === paymentScheme.first
  const unpaid = new Set(
    sql.all<{ id: number }>`
      select id from order_lines where order_id = ${order_id} and vip is null and hundredths > 0`.map(({ id }) => id),
  )
  const there = lines.filter(([id]) => unpaid.has(id))
  const missed = lines.find(([id]) => !unpaid.has(id))
  const taken = discounts.filter(([, off]) => off)
  const held = sql.get<{ count: number }>`
    select count(*) as count from discounts
    where order_id = ${order_id} and id in (select value from json_each(${JSON.stringify(taken.map(([id]) => id))}))`!
  if (!lines.length || (missed && !paysFirst) || held.count < taken.length) return
  // What has made the bill lower since is for what is left to pay; if nothing is, its money goes back.
  const bill = due(shop, order_id)
  if (bill.excess && unpaid.size === there.length) keepPaid(shop, order, bill)
  else if (there.length) keep(shop, order, { vip, lines: there, discounts })
  // Guests who pay first may be choosing more; what they have paid for is sold.
  if (paysFirst && there.length) tell(shop, 'settled', order_id)
  return missed && { id: missed[0], costBefore: due(shop, order_id).received }
}
