import { balanceType, card, orderType } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import { orderById, settleOrder, type OrderRow } from '../orders/orders.ts'
import { tell } from '../listener.ts'
import { discountType } from './discount-rows.ts'
import { due } from './due.ts'
import { updatePrices } from './prices-left.ts'
import { billChanged } from './bill-changed.ts'
import { payFromBalance, type Terms } from './ledger.ts'
import type { ActingShop, Shop, StaffedShop } from '../shop.ts'
import { isStillFor, notForThem } from '../members/recharge-offers.ts'
import { balanceOf, enter } from '../members/balance.ts'
import { giveCoupon, mostGiven } from '../members/held-coupons.ts'

interface Recharge {
  activity_id: number | null
  range: string
  amount: number
  gift: number
  seller_reward: number
  sharer_reward: number
  meal_id: number | null
  meal_offset: number
  meal_share: number
  meal_payment: number
  /** What that is for */
  meal_terms: string
  closes_meal: number
  refunded: number
}

const rechargeOf = ({ sql }: ActingShop, order_id: number) =>
  sql.get<Recharge>`
    select activity_id, range, amount, gift, seller_reward, sharer_reward, meal_id, meal_offset, meal_share, meal_payment,
      meal_terms, closes_meal, refunded
    from recharges where order_id = ${order_id}`!

/**
 * Before money moves: what was offered long ago is not sold, nor what a member may take once, nor a
 * part of a paid meal.
 */
export function ensureOffered(shop: StaffedShop, order: OrderRow) {
  if (order.type !== orderType.recharge || order.settle_time) return
  if (shop.now() > order.create_time + offerMinutes * 60) refuse(`已过${offerMinutes}分钟，请重新选择`)
  const recharge = rechargeOf(shop, order.id)
  if (recharge.activity_id && !isStillFor(shop, recharge, order)) refuse(notForThem)
  const meal = recharge.meal_id && orderById(shop, recharge.meal_id)
  if (meal && (meal.settle_time || meal.close_time)) refuse('该桌已结账，请重新选择')
}

/** For so many minutes a recharge that was prepared can be paid. */
const offerMinutes = 15

/** The member has paid: credits everything that was promised, once. */
export function completeRecharge(shop: ActingShop, order: OrderRow) {
  if (order.settle_time) return
  const { sql } = shop
  const member_id = order.member_id!
  dropOutdated(shop, order)
  const recharge = rechargeOf(shop, order.id)
  const { amount, gift } = recharge
  settleOrder(shop, order.id)
  enter(shop, { member_id, order_id: order.id, type: balanceType.recharge, principal: amount, gift })
  sql.run`update members set level = ${card.balance} where id = ${member_id} and level = ${card.plain}`

  const coupons = sql.all<{ coupon_id: number; num: number }>`
    select coupon_id, num from recharge_coupons where recharge_id = ${order.id}`
  updatePrices(shop, member_id)
  // The money is there: whatever fails of what comes with it, the balance has it.
  let left = mostGiven
  for (const { coupon_id, num } of coupons)
    shop.attempt(() => {
      for (let count = 0; count < (num || 1) && left; count++, left--)
        giveCoupon(shop, { coupon_id, member_id, recharge_id: order.id, unlimited: !num })
    })
  shop.attempt(() => reward(shop, order, recharge))
  if (recharge.meal_id) shop.attempt(() => payMeal(shop, order, recharge))
  shop.attempt(() => tell(shop, 'recharged', order.id))
}

/** A meal takes one offer that follows its price: several would pay all of it, with the money still on the card. */
export const hasShare = ({ sql }: Shop, meal_id: number) =>
  sql.get`
    select 1 from discounts join recharges on recharges.order_id = recharge_id
    where discounts.order_id = ${meal_id} and meal_share > 0` !== undefined

/**
 * Two recharges that were paid at the same time bring the gift for a first one once, and one share of
 * the same meal: the second is a plain one.
 */
function dropOutdated(shop: ActingShop, order: OrderRow) {
  const { id } = order
  const recharge = rechargeOf(shop, id)
  const isShared = recharge.meal_share > 0 && hasShare(shop, recharge.meal_id!)
  if (!recharge.activity_id || (isStillFor(shop, recharge, order) && !isShared)) return
  shop.sql.run`
    update recharges
    set activity_id = null, gift = 0, meal_offset = 0, meal_share = 0, discount = 0, seller_reward = 0, sharer_reward = 0
    where order_id = ${id}`
  shop.sql.run`delete from recharge_coupons where recharge_id = ${id}`
}

/** The meal may have changed since: nothing is taken off or paid beyond what it costs now. */
function payMeal(shop: ActingShop, order: OrderRow, recharge: Recharge) {
  const { sql, now, staff } = shop
  const { meal_id, meal_offset, meal_payment, meal_terms, closes_meal } = recharge
  const meal = orderById(shop, meal_id!)
  if (meal.settle_time || meal.close_time) {
    // Paid another way meanwhile: the recharge has no part in it, and can still be taken back.
    sql.run`update recharges set meal_id = null where order_id = ${order.id}`
    return
  }
  const terms = meal_terms && (JSON.parse(meal_terms) as Terms)
  if (meal_offset) {
    const { lastInsertRowid } = sql.run`
      insert into discounts (order_id, type, recharge_id, employee_id, create_time)
      values (${meal.id}, ${discountType.recharge}, ${order.id}, ${staff.id}, ${now()})`
    if (terms) terms.discounts.push([lastInsertRowid, meal_offset])
  }
  // The meal is theirs now, unless somebody else was verified for it; its prices stay.
  sql.run`update orders set member_id = coalesce(member_id, ${order.member_id}) where id = ${meal.id}`
  const amount = Math.min(due(shop, meal.id).due, meal_payment)
  if (amount) payFromBalance(shop, meal, order.member_id!, amount, meal_terms)
  // What the bill doesn't take of it any more was sold to the card.
  sql.run`update recharges set meal_payment = ${amount} where order_id = ${order.id}`
  const isAsShown = terms && meal_offset && amount === meal_payment
  billChanged(shop, meal.id, { terms: isAsShown ? JSON.stringify(terms) : '', closes: closes_meal > 0 })
}

/**
 * What the recharge earns to who sold it, unless it is their own offer, and to the shareholder who
 * brought the member in.
 */
function reward({ sql, now, staff }: ActingShop, order: OrderRow, recharge: Recharge) {
  const { activity_id, seller_reward, sharer_reward } = recharge
  if (seller_reward)
    sql.run`
      insert into rewards (order_id, employee_id, amount, create_time)
      select ${order.id}, ${staff.id}, ${seller_reward}, ${now()}
      where not exists (
        select 1 from activity_makers where activity_id = ${activity_id} and account_id = ${staff.id})`
  if (sharer_reward)
    sql.run`
      insert into rewards (order_id, sharer_id, amount, create_time)
      select ${order.id}, sharer_id, ${sharer_reward}, ${now()}
      from members where id = ${order.member_id} and sharer_id is not null`
}

/**
 * Takes a recharge back as long as nothing of it was spent, with all that came with it. No page asks for it, but the demo's
 * people do.
 */
export function refundRecharge(shop: ActingShop, order_id: number) {
  const { sql, now } = shop
  const order = orderById(shop, order_id)
  if (order.type !== orderType.recharge || !order.settle_time) refuse('该充值订单还未付款')
  const { amount, gift, refunded } = rechargeOf(shop, order_id)
  if (refunded) refuse('该充值订单已退款')
  if (sql.get`select 1 from discounts where recharge_id = ${order_id}`) refuse('该充值已用于支付餐费，不能退款')
  const member_id = order.member_id!
  const balance = balanceOf(shop, member_id)
  if (balance.principal < amount || balance.gift < gift) refuse('充值金额已使用，不能退款')
  if (
    sql.get`select 1 from discounts join held_coupons on held_coupons.id = held_coupon_id where held_coupons.recharge_id = ${order_id}`
  )
    refuse('赠送的优惠券已使用，不能退款')

  enter(shop, { member_id, order_id, type: balanceType.refund, principal: -amount, gift: -gift })
  sql.run`delete from held_coupons where recharge_id = ${order_id}`
  sql.run`
    insert into rewards (order_id, employee_id, sharer_id, amount, create_time)
    select order_id, employee_id, sharer_id, -amount, ${now()} from rewards where order_id = ${order_id}`
  // It asks for nothing any more, so all that was paid goes back.
  sql.run`update recharges set refunded = 1 where order_id = ${order_id}`
  billChanged(shop, order_id)
  updatePrices(shop, member_id)
  tell(shop, 'returned', order_id)
}
