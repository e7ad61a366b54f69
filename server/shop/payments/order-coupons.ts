import { authorizationStatus, authorizationType, couponType, discountLimit, paymentType } from '#contract/codes.ts'
import type { CheckoutDiscount, OrderCoupons } from '#contract/payments.ts'
import { refuse } from '../refusal.ts'
import type { Listener } from '../listener.ts'
import type { OrderRow } from '../orders/orders.ts'
import { combine, takePortion, whyNot, type CouponTerms } from '../members/coupon-rules.ts'
import { heldCoupons, toHeld, type HeldRow } from '../members/held-coupons.ts'
import { isRequested, requestAuthorization } from '../authorizations/asking.ts'
import { toYuan } from '../money.ts'
import { may } from '../people/access.ts'
import type { ActingShop, Shop, StaffedShop } from '../shop.ts'
import { discountType, rowsOf } from './discount-rows.ts'
import { isCardOpen } from './order-member.ts'
import { type Discount } from './discounts.ts'
import { due, type Due } from './due.ts'

/** Why a coupon cannot go on this order: the order's own reasons, or another order that has it. */
function obstacle(row: HeldRow, order: OrderRow, bill: Due, now: number) {
  if (row.order_id && row.order_id !== order.id) return '已在其他订单中使用'
  return bill.isMeal ? whyNot(row, bill, row.chosen_time ?? now) : '需客人到店后使用'
}

/** The coupons that a bill has, whichever of its members they are from. */
const couponsOn = (shop: Shop, order_id: number) =>
  rowsOf(shop, order_id).filter(({ type }) => type === discountType.coupon)

/** Whether a coupon would bring nothing beside those that the order has: they don't go together, or give it all. */
const isBlocked = (coupon: HeldRow, chosen: CouponTerms[], { free }: Due) =>
  !chosen.every((other) => combine(other, coupon)) ||
  (coupon.coupon_type === couponType.dish && !takePortion(coupon, structuredClone(free)))

/** The coupons of the order's member: those that can go on it, those that cannot, and those used up on it. */
export function orderCoupons(shop: ActingShop, order: OrderRow): OrderCoupons {
  const bill = due(shop, order.id)
  const rows = order.member_id && isCardOpen(shop, order.id) ? heldCoupons(shop, order.member_id, order.id) : []
  const chosen = couponsOn(shop, order.id)
  const lists: OrderCoupons = { usable: [], unusable: [], used: [] }
  for (const row of rows) {
    const held = toHeld(row)
    const unusable = obstacle(row, order, bill, shop.now())
    if (row.used) lists.used.push(held)
    else if (unusable) lists.unusable.push({ ...held, unusable })
    else lists.usable.push({ ...held, blocked: row.order_id !== order.id && isBlocked(row, chosen, bill) })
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
  if (!order.member_id || !isCardOpen(shop, order.id)) return refuse('请先验证会员')
  const bill = due(shop, order.id)
  const held = heldCoupons(shop, order.member_id, order.id)
  const reserved = new Set(bill.discounts.map(({ held_coupon_id }) => held_coupon_id))

  // Those used up on what was paid before stay, also those of guests who were verified earlier.
  const used = couponsOn(shop, order.id).filter(({ final }) => final)
  const chosen: HeldRow[] = []
  for (const id of new Set(wanted)) {
    const coupon = held.find((coupon) => coupon.id === id) ?? refuse('会员没有这张优惠券')
    if (coupon.used) continue
    const unusable = obstacle(coupon, order, bill, now())
    if (unusable) refuse(`${coupon.coupon_name}${unusable}`)
    if ([...used, ...chosen].every((other) => combine(other, coupon))) chosen.push(coupon)
  }

  for (const { id, held_coupon_id, final } of bill.discounts)
    if (held_coupon_id && !final && !chosen.some((coupon) => coupon.id === held_coupon_id))
      sql.run`delete from discounts where id = ${id}`
  const added = chosen.filter(({ id }) => !reserved.has(id))
  for (const { id } of added)
    sql.run`
      insert into discounts (order_id, type, held_coupon_id, employee_id, create_time)
      values (${order.id}, ${discountType.coupon}, ${id}, ${staff.id}, ${now()})`

  const idle = due(shop, order.id).discounts.filter(
    ({ held_coupon_id, final, sum }) => held_coupon_id && !final && !sum,
  )
  if (added.length && idle.length === added.length) refuse('该优惠券没有可抵扣的金额')
  for (const { id } of idle) sql.run`delete from discounts where id = ${id}`
  askForAuthorization(shop, order.id, true)
}

/** Adds one coupon to those of the order, before all others, or takes it off. Names those that it took the place of. */
export function useCoupon(shop: StaffedShop, order: OrderRow, coupon_id: number, use: boolean) {
  const before = due(shop, order.id).discounts.filter(({ held_coupon_id }) => held_coupon_id)
  const others = before.flatMap(({ held_coupon_id }) => (held_coupon_id === coupon_id ? [] : held_coupon_id!))
  chooseCoupons(shop, order, use ? [coupon_id, ...others] : others)
  if (!use) return '优惠券已取消'
  const { discounts } = due(shop, order.id, paymentType.balance)
  const chosen = discounts.find(({ held_coupon_id }) => held_coupon_id === coupon_id)
  const told = toOption(chosen ?? refuse('该优惠券没有可抵扣的金额')).sub_title || '优惠券已使用'
  const gone = before.filter(({ id }) => discounts.every((discount) => discount.id !== id))
  return gone.length ? `${told}，${gone.map(({ title }) => title).join('、')}已撤下` : told
}

/** What coupons take off what is still to be paid. Beyond that, a deposit comes back. */
export function takenOffByCoupons({ discounts, excess }: Due) {
  const off = discounts.reduce(
    (off, { held_coupon_id, inForce, sum, paid }) => (held_coupon_id && inForce ? off + sum - paid : off),
    0,
  )
  return Math.max(off - excess, 0)
}

/** Those that a bill is paid with next; what earlier payments took of one is no part of it. */
export const couponsInUse = ({ discounts }: Due) =>
  discounts.flatMap(({ held_coupon_id, final, sum, paid }) =>
    held_coupon_id && (!final || sum > paid) ? held_coupon_id : [],
  )

/** As the checkout lists it. */
export const toOption = (discount: Discount): CheckoutDiscount => ({
  id: discount.id,
  type: String(discount.type),
  coupon_id: discount.held_coupon_id ?? 0,
  limiting: discount.onlyWithBalance ? discountLimit.balance : discountLimit.none,
  requires_auth: discount.authorization > 0,
  authorized: discount.inForce || discount.authorization === 2 ? '1' : '0',
  discounted: discount.lapsed ? '3' : '0',
  title: discount.title,
  sub_title: discount.lapsed ?? (discount.authorization === 1 ? '等待授权' : ''),
  discount_sum: toYuan(discount.sum),
})

/**
 * Coupons that are worth much together count once a manager has agreed; managers who may agree need nobody's
 * authorization for those that they choose. Who only adds a dish has not read what a colleague asks for: the request
 * bears the colleague's name. One names the sum of all, also when dishes that were ordered later raise it.
 */
function askForAuthorization(shop: StaffedShop, order_id: number, isChoosing = false) {
  const { sql, staff } = shop
  const { discounts, worth } = due(shop, order_id)
  const waiting = discounts.filter(({ authorization }) => authorization === 1)
  if (!waiting.length) return
  const request = { type: authorizationType.discount, order_id }
  const colleague = waiting.find(({ employee_id }) => employee_id !== staff.id)?.employee_id
  if (may(shop, 'manager') && may(shop, 'discount authorizations') && (isChoosing || !colleague)) {
    agreeToCoupons(shop, order_id)
    endAuthorization(shop, order_id)
  } else if (isRequested(shop, request))
    sql.run`
      update authorizations set sum = ${worth}
      where order_id = ${order_id} and type = ${request.type} and status = ${authorizationStatus.waiting}`
  else {
    const asking = { ...shop, staff: { ...staff, id: isChoosing ? staff.id : (colleague ?? staff.id) } }
    requestAuthorization(asking, { ...request, sum: worth, remark: waiting.map(({ title }) => title).join('、') })
  }
}

/** What the coupons on an order take off together, once somebody agrees to them. */
export const worthOfCoupons = (shop: Shop, order_id: number) => due(shop, order_id).worth

/** Whether some of them still wait for a manager. */
export const awaitAuthorization = ({ discounts }: Due) => discounts.some(({ authorization }) => authorization === 1)

/** By name, those that would take something off if a manager agreed before the bill is closed. */
export const awaitedCoupons = ({ discounts }: Due) =>
  discounts
    .filter(({ authorization, lapsed }) => authorization === 1 && !lapsed)
    .map(({ title }) => title)
    .join('、')

/** A manager agrees to all coupons of an order, and to what they take off today. */
export const agreeToCoupons = (shop: Shop, order_id: number) =>
  shop.sql.run`update orders set coupons_agreed = ${worthOfCoupons(shop, order_id)} where id = ${order_id}`

/** Why a manager refused the coupons that were last asked for, as long as their member is the order's. */
export function whyDeclined({ sql }: Shop, order_id: number) {
  const request = sql.get<{ status: number; reply: string }>`
    select status, reply from authorizations
    where order_id = ${order_id} and type = ${authorizationType.discount}
      and create_time >= (select create_time from discounts where order_id = ${order_id} and type = ${discountType.memberPrices})
    order by id desc limit 1`
  return request?.status === authorizationStatus.rejected ? request.reply : ''
}

/** The bill is closed: whoever asked for its coupons needs no answer any more. */
export const endAuthorization = ({ sql, now }: Shop, order_id: number) =>
  sql.run`
    update authorizations set status = ${authorizationStatus.failed}, decided_time = ${now()}
    where order_id = ${order_id} and type = ${authorizationType.discount} and status = ${authorizationStatus.waiting}`

/** Dishes that are ordered make some coupons worth more. */
export const couponAuthorizations: Listener = {
  ordered(shop, order_id) {
    if (
      shop.sql.get`select 1 from discounts where order_id = ${order_id} and type = ${discountType.coupon} and final = 0`
    )
      askForAuthorization(shop, order_id)
  },
  settled(shop, order_id) {
    const isOpen = isRequested(shop, { type: authorizationType.discount, order_id })
    if (isOpen && !awaitAuthorization(due(shop, order_id))) endAuthorization(shop, order_id)
  },
}
