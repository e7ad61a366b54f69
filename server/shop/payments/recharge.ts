import { activityType, balanceType, card, orderType } from '#contract/codes.ts'
import { mealRecharge } from '#contract/rules.ts'
import { refuse } from '../refusal.ts'
import { findUnlocked } from '../orders/locks.ts'
import { createOrder, orderById, settleOrder, type OrderRow } from '../orders/orders.ts'
import { tell } from '../listener.ts'
import { yuanText } from '../money.ts'
import { discountType } from './discounts.ts'
import { due } from './due.ts'
import { keepPrices, payFromBalance, returnExcess, settle } from './settlement.ts'
import type { ActingShop, StaffedShop } from '../shop.ts'
import { findActivity, isStillFor } from '../members/activities.ts'
import { balanceOf, enter } from '../members/balance.ts'
import { giveCoupon } from '../members/coupons.ts'

interface RechargeRequest {
  user_id: number
  activity_id: number
  remark: string
  sum: number
  /** The order of a meal whose bill the recharge helps to pay */
  consume_sn: string
  /** Pays the rest of that bill as well */
  checkout: boolean
}

/** What a recharge costs and brings, worked out here: the phone's own sum only has to match. */
function terms(shop: StaffedShop, { user_id, activity_id, sum, consume_sn, checkout }: RechargeRequest) {
  const plain = { amount: sum, gift: 0, meal_id: null, meal_offset: 0, meal_share: 0, meal_payment: 0 }
  if (!activity_id) return consume_sn ? refuse('请选择充值活动') : plain
  const activity = findActivity(shop, activity_id, user_id)
  if (activity.type === activityType.gift) return { ...plain, amount: activity.pay_sum, gift: activity.gift_sum }

  if (!consume_sn) refuse('请先选择就餐桌台')
  const meal = findUnlocked(shop, consume_sn)
  const bill = due(shop, meal.id)
  if (!bill.isMeal || meal.settle_time || !bill.due) refuse('该桌台没有待付的餐费')
  const { recharge, offset, rest } = mealRecharge(activity, bill.due, Math.min(bill.due, bill.spent))
  const meal_payment = checkout ? rest : 0
  const meal_share = activity.double_recharge ? activity.offset_sum : 0
  return { gift: 0, amount: recharge + meal_payment, meal_id: meal.id, meal_offset: offset, meal_share, meal_payment }
}

/** Makes the order that the member then pays. Nothing is credited before that. */
export function newRecharge(shop: StaffedShop, request: RechargeRequest) {
  const { sql } = shop
  const { user_id, activity_id, remark, sum } = request
  if (!sum) refuse('请输入正确的充值金额')
  if (sum > 999_999_00) refuse('单次充值金额不能超过999,999元')
  if (!sql.get`select 1 from members where id = ${user_id}`) refuse('没有找到该会员')
  const { amount, gift, meal_id, meal_offset, meal_share, meal_payment } = terms(shop, request)
  if (amount !== sum) refuse(`应付金额为${yuanText(amount)}，请重新选择活动`)
  const order = createOrder(shop, { type: orderType.recharge, member_id: user_id, remark: remark.trim() })
  sql.run`
    insert into recharges
      (order_id, activity_id, amount, gift, meal_id, meal_offset, meal_share, meal_payment, closes_meal)
    values (${order.id}, ${activity_id || null}, ${amount}, ${gift}, ${meal_id}, ${meal_offset}, ${meal_share},
      ${meal_payment}, ${Number(request.checkout)})`
  return order
}

interface Recharge {
  activity_id: number | null
  amount: number
  gift: number
  meal_id: number | null
  meal_payment: number
  closes_meal: number
  refunded: number
}

const rechargeOf = ({ sql }: ActingShop, order_id: number) =>
  sql.get<Recharge>`
    select activity_id, amount, gift, meal_id, meal_payment, closes_meal, refunded
    from recharges where order_id = ${order_id}`!

/** Before money moves: an offer that has ended since, or that the member has taken already, is not sold. */
export function ensureOffered(shop: StaffedShop, order: OrderRow) {
  const { activity_id } = rechargeOf(shop, order.id)
  if (activity_id) findActivity(shop, activity_id, order.member_id!)
}

/** The member has paid: credits everything that was promised, once. */
export function completeRecharge(shop: ActingShop, order: OrderRow) {
  if (order.settle_time) return
  const { sql } = shop
  const member_id = order.member_id!
  dropOutdated(shop, order.id, member_id)
  const recharge = rechargeOf(shop, order.id)
  const { activity_id, amount, gift, meal_payment } = recharge
  settleOrder(shop, order.id)
  enter(shop, { member_id, order_id: order.id, type: balanceType.recharge, principal: amount, gift })
  sql.run`update members set level = ${card.balance} where id = ${member_id} and level = ${card.plain}`

  const gifts = sql.all<{ coupon_id: number; num: number }>`
    select coupon_id, max(num, 1) as num from activity_coupons where activity_id = ${activity_id}`
  for (const { coupon_id, num } of gifts)
    for (let count = 0; count < num; count++) giveCoupon(shop, { coupon_id, member_id, recharge_id: order.id })
  if (activity_id) reward(shop, order, activity_id, amount - meal_payment)
  if (recharge.meal_id) payMeal(shop, order, recharge)
  tell(shop, 'recharged', order.id)
}

/** Two recharges that were paid at the same time bring the gift for a first one once. */
function dropOutdated(shop: ActingShop, order_id: number, member_id: number) {
  const { activity_id } = rechargeOf(shop, order_id)
  if (activity_id && !isStillFor(shop, activity_id, member_id))
    shop.sql.run`update recharges set activity_id = null, gift = 0, meal_offset = 0 where order_id = ${order_id}`
}

/** The meal may have changed since: nothing is taken off or paid beyond what it costs now. */
function payMeal(shop: ActingShop, order: OrderRow, recharge: Recharge) {
  const { sql, now, staff } = shop
  const { meal_id, meal_payment, closes_meal } = recharge
  const meal = orderById(shop, meal_id!)
  if (meal.settle_time || meal.close_time) {
    // Paid another way meanwhile: the recharge has no part in it, and can still be taken back.
    sql.run`update recharges set meal_id = null where order_id = ${order.id}`
    return
  }
  sql.run`
    insert into discounts (order_id, type, recharge_id, employee_id, create_time)
    values (${meal.id}, ${discountType.recharge}, ${order.id}, ${staff.id}, ${now()})`
  const bill = due(shop, meal.id)
  const amount = Math.min(bill.due, meal_payment)
  if (amount) {
    payFromBalance(shop, meal, order.member_id!, amount)
    keepPrices(shop, meal.id, bill, order.create_time)
  }
  if (closes_meal && !due(shop, meal.id).due) settle(shop, meal)
}

interface Rates {
  bonus_employee: number
  ratio_employee: number
  bonus_sharer: number
  ratio_sharer: number
  sharer_id: number | null
}

/** What the recharge earns to who sold it, and to the shareholder who brought the member in. */
function reward({ sql, now, staff }: ActingShop, order: OrderRow, activity_id: number, amount: number) {
  const rates = sql.get<Rates>`
    select bonus_employee, ratio_employee, bonus_sharer, ratio_sharer, sharer_id
    from activities, members where activities.id = ${activity_id} and members.id = ${order.member_id}`!
  const share = (bonus: number, ratio: number) => bonus + Math.round((amount * ratio) / 10_000)
  const seller = share(rates.bonus_employee, rates.ratio_employee)
  const sharer = rates.sharer_id ? share(rates.bonus_sharer, rates.ratio_sharer) : 0
  if (seller)
    sql.run`
      insert into rewards (order_id, employee_id, amount, create_time)
      values (${order.id}, ${staff.id}, ${seller}, ${now()})`
  if (sharer)
    sql.run`
      insert into rewards (order_id, sharer_id, amount, create_time)
      values (${order.id}, ${rates.sharer_id}, ${sharer}, ${now()})`
}

/** Takes a recharge back as long as nothing of it was spent, with all that came with it. */
export function refundRecharge(shop: ActingShop, order_id: number) {
  const { sql, now } = shop
  const order = orderById(shop, order_id)
  if (order.type !== orderType.recharge || !order.settle_time) refuse('该充值订单还未付款')
  const { amount, gift, meal_id, refunded } = rechargeOf(shop, order_id)
  if (refunded) refuse('该充值订单已退款')
  if (meal_id) refuse('该充值已用于支付餐费，不能退款')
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
  returnExcess(shop, order_id)
  tell(shop, 'returned', order_id)
}
