import { createHash } from 'node:crypto'
import dayjs from 'dayjs'
import {
  activityTypeLabels,
  memberKind,
  orderType,
  phase,
  shelf,
  type ActivityType,
  type CouponType,
  type MemberKind,
  type Phase,
  type Shelf,
} from '#contract/codes.ts'
import type { Activity, ActivityCoupon } from '#contract/activities.ts'
import { isOver } from '#contract/rules/prices.ts'
import { endOfDay } from '../days.ts'
import type { OrderRow } from '../orders/orders.ts'
import { hasText } from '../names.ts'
import { refuse } from '../refusal.ts'
import { toYuan } from '../money.ts'
import { pageOf, type Paging } from '../paging.ts'
import type { Shop, StaffedShop } from '../shop.ts'

export interface ActivityRow {
  id: number
  name: string
  type: ActivityType
  /** Lists in JSON */
  range: string
  exclude_dishes: string
  pay_sum: number
  gift_sum: number
  offset_sum: number
  double_recharge: number
  discount: number
  status: Shelf
  start_time: number
  end_time: number
}

/** Where an activity stands today. Its days count whole. */
export function phaseOf({ now }: Shop, { start_time, end_time }: Pick<ActivityRow, 'start_time' | 'end_time'>): Phase {
  if (now() < start_time) return phase.ahead
  return end_time && now() > endOfDay(dayjs.unix(end_time)) ? phase.over : phase.running
}

/**
 * Activities of the store with this text in their name, or in what their type is called: those that run, then those to come
 * and those that have ended, then those taken off, each the latest first.
 */
function activities(shop: StaffedShop, name = '') {
  const { sql, staff } = shop
  const rows = sql.all<ActivityRow>`
    select id, name, type, range, exclude_dishes, pay_sum, gift_sum, offset_sum, double_recharge, discount, status,
      start_time, end_time
    from activities where store_id = ${staff.store_id} order by id desc`
  return rows
    .filter((row) => hasText(name, row.name, activityTypeLabels[row.type]))
    .sort((one, other) => one.status - other.status || phaseOf(shop, one) - phaseOf(shop, other))
}

/** Sums that count bills or percent are kept in hundredths as well. */
export const inYuan = <Row extends Pick<ActivityRow, 'pay_sum' | 'gift_sum' | 'offset_sum' | 'discount'>>(
  row: Row,
) => ({
  ...row,
  pay_sum: toYuan(row.pay_sum),
  gift_sum: toYuan(row.gift_sum),
  offset_sum: toYuan(row.offset_sum),
  discount: toYuan(row.discount),
})

const toActivity = (shop: StaffedShop, { range: _, ...activity }: ActivityRow): Activity => ({
  ...inYuan(activity),
  phase: phaseOf(shop, activity),
  exclude_dishes: JSON.parse(activity.exclude_dishes) as number[],
  // A recharge and the rest of the bill are collected together; what the member had before stays untouched.
  balance_pay_sum: 0,
  coupons: couponsWith(shop, activity.id).map(({ id, coupon_name, num, use_interval }) => ({
    id,
    coupon_name,
    num,
    use_interval,
  })),
  terms: offerTerms(shop, activity),
})

type OfferedCoupon = ActivityCoupon & Parameters<typeof isOver>[0] & { coupon_type: CouponType }

/** The coupons that come with a recharge today: what nobody grants any more is not offered either. */
export const couponsWith = ({ sql, now }: Shop, activity_id: number) =>
  sql.all<OfferedCoupon>`
    select id, coupon_name, coupon_type, num, use_interval, validity_type, validity, use_end_time
    from activity_coupons join coupons on id = coupon_id
    where activity_id = ${activity_id} and status = ${shelf.on} order by coupon_type, id`.filter(
    (coupon) => !isOver(coupon, now()),
  )

/** What activities are called that give this coupon, today or later. */
export function activitiesGiving(shop: StaffedShop, coupon_id: number) {
  const giving = shop.sql.all<{ id: number }>`
    select activity_id as id from activity_coupons where coupon_id = ${coupon_id}`.map(({ id }) => id)
  return activities(shop)
    .filter((row) => giving.includes(row.id) && row.status === shelf.on && phaseOf(shop, row) !== phase.over)
    .map(({ name }) => name)
}

/** All that a member is told of an offer, in a few letters: another offer has others. */
export function offerTerms(shop: Shop, activity: Omit<ActivityRow, 'range'>) {
  const { id, type, pay_sum, gift_sum, double_recharge, offset_sum, discount, exclude_dishes } = activity
  const coupons = couponsWith(shop, id).map(({ id, num }) => [id, num])
  const terms = [type, pay_sum, gift_sum, double_recharge, offset_sum, discount, exclude_dishes, coupons]
  return createHash('sha256').update(JSON.stringify(terms)).digest('base64url').slice(0, 12)
}

function kindsOf(shop: Shop, member_id: number): MemberKind[] {
  const { sql } = shop
  const known = sql.get`select 1 from orders where member_id = ${member_id} and settle_time is not null`
  // Also once all of it is spent
  const hasRecharged = sql.get`
    select 1 from recharges join orders on orders.id = order_id
    where member_id = ${member_id} and settle_time is not null and not refunded`
  const shares = sql.get`select 1 from members where sharer_id = ${member_id}`
  const { withBalance, ordinary, newcomer, shareholder } = memberKind
  return [hasRecharged ? withBalance : known ? ordinary : newcomer, ...(shares ? [shareholder] : [])]
}

export const isNewcomer = (shop: Shop, member_id: number) => kindsOf(shop, member_id).includes(memberKind.newcomer)

/** Whether an offer is for members like this one. */
function isFor(shop: Shop, member_id: number) {
  const kinds = kindsOf(shop, member_id)
  return ({ range }: Pick<ActivityRow, 'range'>) =>
    (JSON.parse(range) as MemberKind[]).some((kind) => kinds.includes(kind))
}

/**
 * An offer that was chosen stays theirs, whatever they eat meanwhile. Another recharge may end it: the gift for a first one
 * comes once.
 */
export function isStillFor(shop: Shop, offer: Pick<ActivityRow, 'range'>, { id, member_id, create_time }: OrderRow) {
  const another = shop.sql.get`
    select 1 from orders
    where member_id = ${member_id} and type = ${orderType.recharge} and id <> ${id} and settle_time >= ${create_time}`
  return !another || isFor(shop, member_id!)(offer)
}

/** What runs today, for everybody or for this member. */
function openTo(shop: StaffedShop, member_id: number) {
  const suits = member_id ? isFor(shop, member_id) : () => true
  return (activity: ActivityRow) =>
    activity.status === shelf.on && phaseOf(shop, activity) === phase.running && suits(activity)
}

/** For a member what they may take; for the staff's own list everything, with its status. */
export function activitiesFor(shop: StaffedShop, member_id: number, name: string) {
  const rows = activities(shop, name)
  const shown = member_id ? rows.filter(openTo(shop, member_id)) : rows
  return shown.map((row) => toActivity(shop, row))
}

export function activityPage(shop: StaffedShop, name: string, paging: Paging) {
  const page = pageOf(activities(shop, name), paging)
  return { ...page, data: page.data.map((row) => toActivity(shop, row)) }
}

export const notForThem = '活动已结束或不适用于该会员'

export const findActivity = (shop: StaffedShop, id: number, member_id: number) =>
  activities(shop)
    .filter(openTo(shop, member_id))
    .find((activity) => activity.id === id) ?? refuse(notForThem)
