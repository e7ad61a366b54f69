import { activityType, orderType, type ActivityType } from '#contract/codes.ts'
import { mealRecharge } from '#contract/rules/prices.ts'
import { couponsWith, findActivity, offerTerms, type ActivityRow } from '../members/recharge-offers.ts'
import { yuanText } from '../money.ts'
import { findUnlocked } from '../orders/locks.ts'
import { createOrder } from '../orders/orders.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { due } from './due.ts'
import { termsOf } from './ledger.ts'
import { hasShare } from './recharge.ts'

interface RechargeRequest {
  user_id: number
  activity_id: number
  remark: string
  sum: number
  /** The order of a meal whose bill the recharge helps to pay */
  consume_sn: string
  /** Pays the rest of that bill as well */
  checkout: boolean
  /** Of the activity, as the member was told of it */
  terms?: string
}

/** What a recharge brings on top of what is paid in */
interface Brought {
  gift: number
  meal_id: number | null
  meal_offset: number
  meal_share: number
  meal_payment: number
  meal_terms: string
}
const nothing: Brought = { gift: 0, meal_id: null, meal_offset: 0, meal_share: 0, meal_payment: 0, meal_terms: '' }

/** What each kind of offer brings, worked out here: the phone's own sum only has to be enough for it. */
const offers: Record<ActivityType, (shop: StaffedShop, request: RechargeRequest, activity: ActivityRow) => Brought> = {
  [activityType.gift](_, { sum }, { pay_sum, gift_sum }) {
    ensureEnough(sum, pay_sum)
    return { ...nothing, gift: gift_sum }
  },
  [activityType.meal]: partOfMeal,
}

/** Whoever pays in more has the offer, too. */
function ensureEnough(sum: number, least: number) {
  if (sum < least) refuse(`该活动${yuanText(least)}起充`)
}

function partOfMeal(shop: StaffedShop, { sum, consume_sn, checkout }: RechargeRequest, activity: ActivityRow): Brought {
  if (!consume_sn) refuse('请先选择就餐桌台')
  const meal = findUnlocked(shop, consume_sn)
  const bill = due(shop, meal.id)
  if (!bill.isMeal || meal.settle_time || !bill.due) refuse('该桌台没有待付的餐费')
  if (activity.double_recharge && hasShare(shop, meal.id)) refuse('本餐已用过按比例减免的充值')
  const exclude_dishes = JSON.parse(activity.exclude_dishes) as number[]
  const { recharge, offset, rest } = mealRecharge({ ...activity, exclude_dishes }, bill)
  if (!recharge || !offset) refuse('该桌台的菜品不参与此活动')
  const meal_payment = checkout ? rest : 0
  const meal_share = activity.double_recharge ? activity.offset_sum : 0
  if (!activity.double_recharge && !checkout) ensureEnough(sum, recharge)
  // The guests may have ordered more since the phone asked what the bill comes to.
  else if (sum !== recharge + meal_payment) refuse(`按当前餐费应付${yuanText(recharge + meal_payment)}，请重选活动`)
  return {
    ...nothing,
    meal_id: meal.id,
    meal_offset: offset,
    meal_share,
    meal_payment,
    // What leaves the rest open pays for no certain dish.
    meal_terms: checkout || !rest ? termsOf(bill) : '',
  }
}

/** Makes the order that the member then pays. Nothing is credited before that, and all that is promised is written down. */
export function newRecharge(shop: StaffedShop, request: RechargeRequest) {
  const { sql } = shop
  const { user_id, activity_id, remark, sum } = request
  if (!sum) refuse('请输入正确的充值金额')
  if (sum > 999_999_00) refuse('单次充值金额不能超过999,999元')
  if (!sql.get`select 1 from members where id = ${user_id}`) refuseGone('会员', '不在本店')
  const activity = activity_id ? findActivity(shop, activity_id, user_id) : undefined
  if (activity && request.terms && request.terms !== offerTerms(shop, activity)) refuse('活动内容刚有变动，请重新选择')
  if (!activity && request.consume_sn) refuse('请选择充值活动')
  const brought = activity ? offers[activity.type](shop, request, activity) : nothing
  const { gift, meal_id, meal_offset, meal_share, meal_payment, meal_terms } = brought
  const order = createOrder(shop, { type: orderType.recharge, member_id: user_id, remark: remark.trim() })
  sql.run`
    insert into recharges
      (order_id, activity_id, amount, gift, meal_id, meal_offset, meal_share, meal_payment, meal_terms, closes_meal)
    values (${order.id}, ${activity_id || null}, ${sum}, ${gift}, ${meal_id}, ${meal_offset}, ${meal_share},
      ${meal_payment}, ${meal_terms}, ${Number(request.checkout)})`
  if (activity) keepOffer(shop, order.id, activity.id, sum - meal_payment)
  return order
}

/**
 * The offer may change before the member has paid: this one stays as it was shown to them. For a small bill that an
 * activity multiplies, its rewards could come to more than the recharge: they stay below it.
 */
function keepOffer(shop: Shop, order_id: number, activity_id: number, amount: number) {
  const { sql } = shop
  sql.run`
    update recharges
    set (range, discount, exclude_dishes, seller_reward, sharer_reward) = (
      select range, discount, exclude_dishes, min(seller, ${amount} - 1), max(min(sharer, ${amount} - 1 - seller), 0)
      from (
        select *, bonus_employee + cast(round(${amount} * ratio_employee / 10000.0) as integer) as seller,
          bonus_sharer + cast(round(${amount} * ratio_sharer / 10000.0) as integer) as sharer
        from activities where id = ${activity_id}))
    where order_id = ${order_id}`
  for (const { id, num } of couponsWith(shop, activity_id))
    sql.run`insert into recharge_coupons (recharge_id, coupon_id, num) values (${order_id}, ${id}, ${num})`
}
