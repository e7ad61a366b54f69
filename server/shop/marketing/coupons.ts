import dayjs from 'dayjs'
import { couponType, couponTypeLabels, shelf, validityType, type CouponType } from '#contract/codes.ts'
import type { Coupon, coupons } from '#contract/coupons.ts'
import type { CheckedOf } from '#contract/index.ts'
import { isOver } from '#contract/rules/prices.ts'
import type { Part } from '../../db/sql.ts'
import { endOfDay } from '../days.ts'
import { shown } from '../members/held-coupons.ts'
import { hasText, nameFrom } from '../names.ts'
import { pageOf, type Paging } from '../paging.ts'
import { holdersOf } from '../people/access.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'

export type CouponRow = Omit<Coupon, 'dishes_id' | 'class_id'> & {
  store_id: number
  dishes_id: number | null
  class_id: number | null
}

export const toCoupon = <Row extends CouponRow>({ store_id: _, ...row }: Row) => shown(row)

/**
 * Coupons of this store, and how many of each are left. What came with a recharge has left the stock, and so has what
 * colleagues have to grant, as long as they can choose a member to give it to.
 */
const couponsWhere = (shop: StaffedShop, wanted: Part) => {
  const { sql, staff } = shop
  return sql.all<CouponRow>`
    select coupons.id, coupons.store_id, coupon_name, coupon_type, face_amount, use_condition, superposition, set_size,
      use_interval, validity_type, validity, use_start_time, use_end_time, coupons.status, dishes_id, class_id, share, peo,
      coalesce(dishes.name, categories.name, '') as dishes_name,
      iif(set_size = 0, 0, max(0, set_size
        - (select count(*) from held_coupons where coupon_id = coupons.id and (share or recharge_id is not null))
        - iif(share, 0, (
          select coalesce(sum(iif(employee_id in (${holdersOf(shop, 'members')}), num, ${grantedOf(shop)})), 0)
          from coupon_quotas where coupon_id = coupons.id)))) as remain_num
    from coupons
    left join dishes on dishes.id = dishes_id
    left join categories on categories.id = class_id
    where coupons.store_id = ${staff.store_id} and ${wanted}
    order by coupons.status, coupons.id desc`
}

/** What a colleague has granted of their part. */
export const grantedOf = ({ sql }: Shop) => sql.part`(
  select count(*) from held_coupons
  where coupon_id = coupon_quotas.coupon_id and held_coupons.employee_id = coupon_quotas.employee_id)`

interface Search extends Paging {
  /** Part of a name, or of what this type is called */
  name: string
  coupon_type?: CouponType
  share?: number
}

/** What the store defined: those on offer first, the latest first. */
export const couponsCalled = (shop: StaffedShop, name: string) =>
  couponsWhere(shop, shop.sql.part`true`).filter(({ coupon_name, coupon_type }) =>
    hasText(name, coupon_name, couponTypeLabels[coupon_type]),
  )

export function couponPage(shop: StaffedShop, { name, coupon_type, share, ...paging }: Search) {
  const rows = couponsCalled(shop, name).filter(
    (coupon) =>
      (coupon_type === undefined || coupon.coupon_type === coupon_type) &&
      (share === undefined || coupon.share === share),
  )
  const page = pageOf(rows, paging)
  return { ...page, data: page.data.map(toCoupon) }
}

export const findCoupon = (shop: StaffedShop, id: number) =>
  couponsWhere(shop, shop.sql.part`coupons.id = ${id}`)[0] ?? refuseGone('优惠券')

type CouponForm = CheckedOf<(typeof coupons)['admin/coupons/handle/']>

/** Issues a coupon. It is never changed afterwards: members hold it on these terms. */
export function addCoupon(shop: StaffedShop, form: CouponForm) {
  const { sql, staff, now } = shop
  const name = nameFrom(form.coupon_name, '优惠券名称')
  const { dishes_id, class_id, face_amount } = gifts[form.coupon_type](shop, form)
  const { superposition, set_size, use_condition = 0, peo = 0, use_interval = 0 } = form
  if (superposition === undefined) refuse('请选择叠加状态')
  if (set_size === undefined) refuse('请输入发放数量')
  const { validity, use_start_time, use_end_time } = validityOf(form, now())
  if (isOver({ validity_type: form.validity_type!, use_interval, validity, use_end_time }, now()))
    refuse('券未生效就过期，请改天数')
  sql.run`
    insert into coupons (store_id, coupon_name, coupon_type, face_amount, use_condition, superposition, set_size, peo,
      use_interval, validity_type, validity, use_start_time, use_end_time, dishes_id, class_id, share, create_time)
    values (${staff.store_id}, ${name}, ${form.coupon_type}, ${face_amount}, ${use_condition}, ${superposition},
      ${set_size}, ${peo}, ${use_interval}, ${form.validity_type!}, ${validity}, ${use_start_time}, ${use_end_time},
      ${dishes_id}, ${class_id}, ${form.share}, ${now()})`
}

type Gift = Pick<CouponRow, 'face_amount' | 'dishes_id' | 'class_id'>

/** What each kind takes off: an amount, or a dish. */
const gifts: Record<CouponType, (shop: StaffedShop, form: CouponForm) => Gift> = {
  [couponType.amount]: (_, { face_amount }) =>
    face_amount ? { face_amount, dishes_id: null, class_id: null } : refuse('请输入优惠面值'),
  // One dish, or one of a category: without either, it would give whatever costs most.
  [couponType.dish]({ sql, staff }, { dishes_id, class_id = 0 }) {
    const known = dishes_id
      ? sql.get`select 1 from dishes where id = ${dishes_id} and store_id = ${staff.store_id} and removed = 0`
      : sql.get`select 1 from categories where id = ${class_id} and store_id = ${staff.store_id} and removed = 0`
    if (!known) refuse('请选择赠送内容')
    return { face_amount: 0, dishes_id: dishes_id || null, class_id: dishes_id ? null : class_id }
  },
}

function validityOf({ validity_type, ...form }: CouponForm, now: number) {
  const { validity = 0, use_start_time = 0, use_end_time = 0 } = form
  if (validity_type === undefined) refuse('请选择有效期')
  if (validity_type === validityType.days) {
    if (!validity) refuse('请填写发券后几天内有效')
    return { validity, use_start_time: 0, use_end_time: 0 }
  }
  if (!use_start_time || !use_end_time) refuse('请选择开始日期和结束日期')
  const [first, last] = [dayjs.unix(use_start_time).startOf('day').unix(), endOfDay(dayjs.unix(use_end_time))]
  if (last < first) refuse('结束日期不能早于开始日期')
  if (last < now) refuse('结束日期不能早于今天')
  return { validity: 0, use_start_time: first, use_end_time: last }
}

/** Nobody can grant it any more; those that members hold stay good. */
export function takeOff({ sql, staff }: StaffedShop, id: number) {
  const { changes } = sql.run`
    update coupons set status = ${shelf.off} where id = ${id} and store_id = ${staff.store_id} and status = ${shelf.on}`
  if (!changes) refuse('该优惠券已下架')
}
