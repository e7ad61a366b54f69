import dayjs from 'dayjs'
import type { CouponQuota, HeldCoupon } from '../../contract/coupons.ts'
import type { OrderCoupons } from '../../contract/payments.ts'
import { refuse } from '../call.ts'
import { authorization, isRequested, requestAuthorization } from './authorizations.ts'
import { combine, whyNot, type CouponTerms } from './coupon-rules.ts'
import { discountType, type Discount } from './discounts.ts'
import { due } from './due.ts'
import { toYuan } from './money.ts'
import type { OrderRow } from './orders.ts'
import type { Shop, StaffedShop } from './shop.ts'

interface HeldRow extends CouponTerms {
  id: number
  coupon_name: string
  dishes_name: string
  status: number
  validity_type: number
  validity: number
  /** The order that has it: reserved there, or used up once that is settled */
  order_id: number | null
  settled: number
}

/** What a member holds and has not used, or used on this very order. */
export function heldCoupons({ sql }: Shop, member_id: number, order_id = 0) {
  // An order that came to nothing gives its coupons back.
  const rows = sql.all<HeldRow>`
    select held_coupons.id, coupon_name, coupon_type, face_amount, use_condition, superposition as stackable,
      coupons.status, validity_type, validity, held_coupons.start_time, held_coupons.end_time, dishes_id, class_id,
      coalesce(dishes.name, categories.name, '') as dishes_name,
      orders.id as order_id, orders.settle_time is not null as settled
    from held_coupons
    join coupons on coupons.id = coupon_id
    left join dishes on dishes.id = dishes_id
    left join categories on categories.id = class_id
    left join discounts on discounts.held_coupon_id = held_coupons.id
      and exists (
        select 1 from orders
        where orders.id = discounts.order_id and (settle_time is not null or close_time is null))
    left join orders on orders.id = discounts.order_id
    where held_coupons.member_id = ${member_id} and (orders.settle_time is null or orders.id = ${order_id})
    order by held_coupons.end_time = 0, held_coupons.end_time, held_coupons.id`
  return rows.map((row) => ({ row, held: toHeld(row) }))
}

const toHeld = ({ order_id: _, settled: _settled, ...row }: HeldRow): HeldCoupon => ({
  ...row,
  num: 1,
  face_amount: toYuan(row.face_amount),
  use_condition: toYuan(row.use_condition),
  dishes_id: row.dishes_id ?? 0,
  class_id: row.class_id ?? 0,
})

/** Why a coupon cannot go on this order: the order's own reasons, or another order that has it. */
const obstacle = (row: HeldRow, order: OrderRow, bill: Parameters<typeof whyNot>[1], now: number) =>
  row.order_id && row.order_id !== order.id ? '已在其他订单中使用' : whyNot(row, bill, now)

/** The coupons of the order's member: those that can go on it, those that cannot, and those used up on it. */
export function orderCoupons(shop: Shop, order: OrderRow): OrderCoupons {
  const bill = due(shop, order.id)
  const lists: OrderCoupons = {
    usable: [],
    unusable: [],
    used: [],
    dishes: { dishes_num: {}, class_num: {} },
  }
  for (const { row, held } of order.member_id ? heldCoupons(shop, order.member_id, order.id) : []) {
    const unusable = obstacle(row, order, bill, shop.now())
    if (row.order_id === order.id && row.settled) lists.used.push(held)
    else if (unusable) lists.unusable.push({ ...held, unusable })
    else lists.usable.push(held)
  }
  const { dishes_num, class_num } = lists.dishes
  for (const { dish_id, class_id, count } of bill.portions) {
    dishes_num[dish_id] = (dishes_num[dish_id] ?? 0) + count
    class_num[class_id] = (class_num[class_id] ?? 0) + count
  }
  return lists
}

/**
 * Makes these the order's coupons and releases all others. Of coupons that do not go together, or that give
 * a dish more often than it was ordered, the first ones stay.
 */
export function chooseCoupons(shop: StaffedShop, order: OrderRow, wanted: number[]) {
  const { sql, now, staff } = shop
  if (order.settle_time) refuse('该订单已结账')
  if (!order.member_id) refuse('请先验证会员')
  const bill = due(shop, order.id)
  const held = new Map(heldCoupons(shop, order.member_id, order.id).map(({ row }) => [row.id, row]))
  const reserved = new Set(bill.discounts.map(({ held_coupon_id }) => held_coupon_id))

  const chosen: HeldRow[] = []
  for (const id of new Set(wanted)) {
    const coupon = held.get(id) ?? refuse('会员没有这张优惠券')
    const unusable = obstacle(coupon, order, bill, now())
    if (unusable) refuse(`${coupon.coupon_name}${unusable}`)
    if (chosen.every((other) => combine(other, coupon))) chosen.push(coupon)
  }

  for (const { id, held_coupon_id, final } of bill.discounts)
    if (held_coupon_id && !final && !chosen.some((coupon) => coupon.id === held_coupon_id))
      sql.run`delete from discounts where id = ${id}`
  for (const { id } of chosen)
    if (!reserved.has(id))
      sql.run`
        insert into discounts (order_id, type, held_coupon_id, employee_id, create_time)
        values (${order.id}, ${discountType.coupon}, ${id}, ${staff.id}, ${now()})`

  const added = due(shop, order.id).discounts.filter(
    ({ held_coupon_id }) => held_coupon_id && !reserved.has(held_coupon_id),
  )
  for (const discount of added) {
    if (discount.sum === 0) sql.run`delete from discounts where id = ${discount.id}`
    else askForConsent(shop, order, discount)
  }
}

/** A coupon that is worth much counts once a manager has agreed; managers need nobody's consent. */
function askForConsent(shop: StaffedShop, order: OrderRow, { id, held_coupon_id, title, sum }: Discount) {
  const { sql, staff } = shop
  const { consent_sum } = sql.get<{ consent_sum: number }>`select consent_sum from stores where id = ${order.store_id}`!
  if (staff.level >= 1 || sum <= consent_sum) return
  sql.run`update discounts set consent = 1 where id = ${id}`
  const request = { type: authorization.discount, order_id: order.id, details: { held_coupon_id } }
  // Taken off and chosen again, it waits for the same answer.
  if (!isRequested(shop, request)) requestAuthorization(shop, { ...request, sum, remark: title })
}

/** What a manager's consent to a coupon on an order does. */
export function agreeToCoupon({ sql }: Shop, order_id: number, held_coupon_id: number) {
  const { changes } = sql.run`
    update discounts set consent = 2
    where order_id = ${order_id} and held_coupon_id = ${held_coupon_id} and consent = 1
      and exists (select 1 from orders where id = order_id and settle_time is null and close_time is null)`
  if (!changes) refuse('该优惠已不在订单中')
}

/** Without the manager's consent the coupon goes back to its member. */
export const declineCoupon = ({ sql }: Shop, order_id: number, held_coupon_id: number) =>
  sql.run`
    delete from discounts where order_id = ${order_id} and held_coupon_id = ${held_coupon_id} and consent = 1`

interface Grant {
  coupon_id: number
  member_id: number
  employee_id?: number
  recharge_id?: number
}

interface Validity {
  use_interval: number
  validity_type: number
  validity: number
  use_start_time: number
  use_end_time: number
}

/** Puts a coupon into a member's hands; its days begin to count now. */
export function giveCoupon({ sql, now }: Shop, { coupon_id, member_id, employee_id, recharge_id }: Grant) {
  const { use_interval, validity_type, validity, use_start_time, use_end_time } = sql.get<Validity>`
    select use_interval, validity_type, validity, use_start_time, use_end_time from coupons where id = ${coupon_id}`!
  const first = dayjs.unix(now()).add(use_interval, 'day')
  const days = validity ? first.add(validity, 'day').unix() : 0
  const [start, end] = validity_type === 1 ? [use_start_time, use_end_time] : [first.unix(), days]
  sql.run`
    insert into held_coupons (coupon_id, member_id, employee_id, recharge_id, start_time, end_time, create_time)
    values (${coupon_id}, ${member_id}, ${employee_id ?? null}, ${recharge_id ?? null}, ${start}, ${end}, ${now()})`
}

type QuotaRow = Omit<CouponQuota, 'dishes_id' | 'class_id'> & { dishes_id: number | null; class_id: number | null }

/** What this person may still grant to members. */
export function quotasOf({ sql, staff }: StaffedShop, name = ''): CouponQuota[] {
  const rows = sql.all<QuotaRow>`
    select coupons.id, coupon_name, coupon_type, face_amount, use_condition, superposition, set_size, use_interval,
      validity_type, validity, use_start_time, use_end_time, coupons.status, dishes_id, class_id, share,
      coalesce(dishes.name, categories.name, '') as dishes_name,
      set_size - (select sum(num) from coupon_quotas where coupon_id = coupons.id) as remain_num,
      num - (select count(*) from held_coupons where coupon_id = coupons.id and employee_id = ${staff.id}) as num
    from coupon_quotas
    join coupons on coupons.id = coupon_quotas.coupon_id
    left join dishes on dishes.id = dishes_id
    left join categories on categories.id = class_id
    where coupon_quotas.employee_id = ${staff.id} and coupons.store_id = ${staff.store_id}
      and instr(coupon_name, ${name.trim()})
    order by coupons.id desc`
  return rows.map((row) => ({
    ...row,
    face_amount: toYuan(row.face_amount),
    use_condition: toYuan(row.use_condition),
    dishes_id: row.dishes_id ?? 0,
    class_id: row.class_id ?? 0,
  }))
}

export function grantCoupon(shop: StaffedShop, coupon_id: number, member_id: number) {
  const quota = quotasOf(shop).find(({ id }) => id === coupon_id)
  if (!quota || quota.num <= 0) refuse('您可发放的数量不足')
  if (quota.status) refuse('该优惠券已下架')
  if (!shop.sql.get`select 1 from members where id = ${member_id}`) refuse('没有找到该会员')
  giveCoupon(shop, { coupon_id, member_id, employee_id: shop.staff.id })
}
