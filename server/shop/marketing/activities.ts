import { isDeepStrictEqual } from 'node:util'
import dayjs from 'dayjs'
import { activityType, couponType, memberKind, shelf, type ActivityType, type CouponType } from '#contract/codes.ts'
import type { activities, ActivityDetail } from '#contract/activities.ts'
import type { CheckedOf } from '#contract/index.ts'
import { isOver } from '#contract/rules/prices.ts'
import { endOfDay } from '../days.ts'
import { checkDiscount } from '../discount.ts'
import { couponsWith, inYuan, phaseOf, type ActivityRow } from '../members/recharge-offers.ts'
import { mostGiven } from '../members/held-coupons.ts'
import { toYuan } from '../money.ts'
import { nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { findCoupon } from './coupons.ts'

interface Row extends ActivityRow {
  store_id: number
  create_time: number
  bonus_employee: number
  ratio_employee: number
  bonus_sharer: number
  ratio_sharer: number
}

const findRow = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<Row>`select * from activities where id = ${id} and store_id = ${staff.store_id}` ?? refuseGone('充值活动')

export function activityDetail(shop: StaffedShop, id: number): ActivityDetail {
  const { sql } = shop
  const { store_id: _, create_time: _created, ...row } = findRow(shop, id)
  const coupons = couponsWith(shop, id)
  const given = (type: CouponType) =>
    coupons
      .filter(({ coupon_type }) => coupon_type === type)
      .map(({ id, coupon_name, num }) => ({ coupon_id: id, coupon_name, num }))
  return {
    ...inYuan(row),
    phase: phaseOf(shop, row),
    bonus_employee: toYuan(row.bonus_employee),
    ratio_employee: toYuan(row.ratio_employee),
    bonus_sharer: toYuan(row.bonus_sharer),
    ratio_sharer: toYuan(row.ratio_sharer),
    range: JSON.parse(row.range) as ActivityDetail['range'],
    coupons: [given(couponType.amount), given(couponType.dish)],
    exclude_dishes: sql.all<{ id: number; name: string }>`
      select dishes.id, name from json_each(${row.exclude_dishes}) join dishes on dishes.id = value`,
  }
}

export function activityForm(shop: StaffedShop, id: number) {
  const { coupons, exclude_dishes, ...activity } = activityDetail(shop, id)
  return {
    ...activity,
    coupons: coupons.flat().map(({ coupon_id, num }) => ({ id: coupon_id, num })),
    exclude_dishes: exclude_dishes.map(({ id }) => id),
  }
}

type ActivityForm = CheckedOf<(typeof activities)['admin/activity/handle/']>

/**
 * Adds an activity, or changes one. Whether it is offered stays as it is, and so does what was promised
 * already. Tells what it doesn't bring.
 */
export function saveActivity(shop: StaffedShop, form: ActivityForm) {
  const { sql, staff, now } = shop
  const { id, type, start_time, bonus_employee = 0, ratio_employee = 0, bonus_sharer = 0, ratio_sharer = 0 } = form
  const before = id ? activityDetail(shop, id) : undefined
  const name = nameFrom(form.name, '活动名称', 30)
  if (!form.range.length) refuse('请选择活动范围')
  const end_time = form.end_time && endOfDay(dayjs.unix(form.end_time))
  if (end_time && end_time < start_time) refuse('结束日期不能早于开始日期')
  if (ratio_employee > most || ratio_sharer > most) refuse('提成比例不能超过100%')
  const range = JSON.stringify([...new Set(form.range)].sort())
  const { pay_sum, gift_sum, discount, double_recharge, offset_sum, exclude_dishes } = offers[type](shop, form)
  // Where the bill decides about the recharge, only the percentages are known so far.
  const rewards =
    (double_recharge ? 0 : bonus_employee + bonus_sharer) + (pay_sum * (ratio_employee + ratio_sharer)) / most
  if (rewards >= pay_sum) refuse('奖励应低于充值金额')

  const { lastInsertRowid } = sql.run`
    insert into activities (id, store_id, name, type, range, pay_sum, gift_sum, double_recharge, offset_sum, discount,
      exclude_dishes, start_time, end_time, bonus_employee, ratio_employee, bonus_sharer, ratio_sharer, create_time)
    values (${id || null}, ${staff.store_id}, ${name}, ${type}, ${range}, ${pay_sum}, ${gift_sum}, ${double_recharge},
      ${offset_sum}, ${discount}, ${exclude_dishes}, ${start_time && dayjs.unix(start_time).startOf('day').unix()},
      ${end_time}, ${bonus_employee}, ${ratio_employee}, ${bonus_sharer}, ${ratio_sharer}, ${now()})
    on conflict do update set name = excluded.name, type = excluded.type, range = excluded.range,
      pay_sum = excluded.pay_sum, gift_sum = excluded.gift_sum, double_recharge = excluded.double_recharge,
      offset_sum = excluded.offset_sum, discount = excluded.discount, exclude_dishes = excluded.exclude_dishes,
      start_time = excluded.start_time, end_time = excluded.end_time, bonus_employee = excluded.bonus_employee,
      ratio_employee = excluded.ratio_employee, bonus_sharer = excluded.bonus_sharer,
      ratio_sharer = excluded.ratio_sharer`
  const saved = id || lastInsertRowid
  giveCoupons(shop, saved, end_time, form.coupons)
  const after = activityDetail(shop, saved)
  // Another name alone makes nobody its maker.
  const isNewMaker =
    !(before && isDeepStrictEqual({ ...before, name }, after)) &&
    sql.run`insert or ignore into activity_makers values (${saved}, ${staff.id})`.changes > 0
  const isNewReward = rewardsSeller(after) && !(before && rewardsSeller(before))
  return [
    isNewReward || (isNewMaker && rewardsSeller(after)) ? '您自己办理的充值没有奖励' : '',
    isForNobody(shop, after) ? '目前没有共享股东，暂无会员可参加' : '',
  ]
}

const rewardsSeller = ({ bonus_employee, ratio_employee }: ActivityDetail) => bonus_employee + ratio_employee > 0

const isForNobody = ({ sql }: StaffedShop, { range }: ActivityDetail) =>
  range.every((kind) => kind === memberKind.shareholder) && !sql.get`select 1 from members where sharer_id is not null`

/** Hundredths of a percent */
const most = 100_00

const nothing = { gift_sum: 0, discount: 0, double_recharge: 0, offset_sum: 0, exclude_dishes: '[]' }

/** What belongs to each kind of offer; whatever else was sent has no part in it. */
const offers: Record<ActivityType, (shop: StaffedShop, form: ActivityForm) => typeof nothing & { pay_sum: number }> = {
  [activityType.gift](_, { pay_sum = 0, gift_sum = 0, discount = 0 }) {
    if (!pay_sum) refuse('请输入单笔充值金额')
    checkDiscount(discount)
    return { ...nothing, pay_sum, gift_sum, discount }
  },
  [activityType.meal]: partOfMeal,
}

function partOfMeal({ sql, staff }: StaffedShop, form: ActivityForm) {
  const { pay_sum = 0, offset_sum = 0, double_recharge } = form
  if (double_recharge === undefined) refuse('请选择充值方式')
  if (!pay_sum) refuse(double_recharge ? '请输入当餐消费金额倍数' : '请输入单笔充值金额')
  if (!offset_sum) refuse(double_recharge ? '请输入当餐立减餐费比例' : '请输入当餐立减金额')
  if (double_recharge && offset_sum > most) refuse('当餐立减餐费比例不能超过100%')
  const known = sql.all<{ id: number }>`
    select id from dishes
    where store_id = ${staff.store_id} and id in (select value from json_each(${JSON.stringify(form.exclude_dishes)}))`
  const exclude_dishes = JSON.stringify(known.map(({ id }) => id))
  return { ...nothing, pay_sum, double_recharge, offset_sum, exclude_dishes }
}

function giveCoupons(shop: StaffedShop, activity_id: number, end_time: number, coupons: ActivityForm['coupons']) {
  const { sql, now } = shop
  if (coupons.reduce((sum, { num }) => sum + (num || 1), 0) > mostGiven) refuse(`一次充值最多送${mostGiven}张券`)
  sql.run`delete from activity_coupons where activity_id = ${activity_id}`
  for (const { id, num } of coupons) {
    const coupon = findCoupon(shop, id)
    if (coupon.status === shelf.off || isOver(coupon, now()))
      refuse(`${coupon.coupon_name}已${coupon.status === shelf.off ? '下架' : '过期'}，请重新选择`)
    // Whoever recharges on the last day gets it too.
    if (isOver(coupon, end_time || Infinity)) refuse(`${coupon.coupon_name}在活动结束前到期，请改日期`)
    if (!num && coupon.coupon_type === couponType.amount) refuse('请输入满减券的数量')
    sql.run`
      insert into activity_coupons (activity_id, coupon_id, num) values (${activity_id}, ${id}, ${num})
      on conflict do update set num = excluded.num`
  }
}

export function takeOffActivity({ sql, staff }: StaffedShop, id: number) {
  const { changes } = sql.run`
    update activities set status = ${shelf.off}
    where id = ${id} and store_id = ${staff.store_id} and status = ${shelf.on}`
  if (!changes) refuse('该活动已下架')
}
