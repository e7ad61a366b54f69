import type { Authorization, AuthorizationDetail } from '#contract/authorizations.ts'
import { authorizationStatus, authorizationType, lineStatus, paymentLabels, type PaymentType } from '#contract/codes.ts'
import type { PagedList } from '#contract/reply.ts'
import { refuse, refuseGone } from '../refusal.ts'
import { may } from '../people/access.ts'
import { hasSuperior } from '../people/staff.ts'
import { agreeToComplaint, complaintNames, wouldReturn, type Complaint } from '../dining/complaints.ts'
import { findLine } from '../orders/lines.ts'
import { ensureUnlocked } from '../orders/locks.ts'
import { refundRecharge } from '../payments/recharge.ts'
import { toYuan, yuanText } from '../money.ts'
import { paged, type Paging } from '../paging.ts'
import { billChanged } from '../payments/bill-changed.ts'
import { due } from '../payments/due.ts'
import { releaseCoupons } from '../payments/discount-rows.ts'
import { agreeToCoupons, awaitAuthorization, worthOfCoupons } from '../payments/order-coupons.ts'
import { reverseCheckout } from '../payments/settlement.ts'
import { withUnheard } from '../printers/queue.ts'
import type { StaffedShop } from '../shop.ts'

interface Row extends Omit<Authorization, 'complaint'> {
  employee_id: number
  order_id: number | null
  line_id: number | null
  sum: number
  details: string
}

/** What the manager agrees to. It happens in the same transaction, or refuses and leaves the request open. */
const acts: Record<Authorization['type'], (shop: StaffedShop, request: Row) => void> = {
  [authorizationType.dishReturn]: (shop, { line_id, remark, employee_id, details }) =>
    agreeToComplaint(shop, line_id!, complaintIn(details), remark, employee_id),
  [authorizationType.reverseCheckout]: (shop, { order_id }) => reverseCheckout(shop, order_id!),
  [authorizationType.rechargeRefund]: (shop, { order_id }) => refundRecharge(shop, order_id!),
  [authorizationType.discount](shop, { order_id }) {
    agreeToCoupons(shop, order_id!)
    billChanged(shop, order_id!)
  },
}

const complaintIn = (details: string) =>
  (JSON.parse(details) as { complaint?: Complaint }).complaint ?? lineStatus.returned
const named = ({ type, details }: Pick<Row, 'type' | 'details'>) =>
  type === authorizationType.dishReturn ? complaintNames[complaintIn(details)] : ''

/** Whoever may only answer requests for discounts sees no others. */
const onlyDiscounts = (shop: StaffedShop) => Number(!may(shop, 'authorizations'))

export function authorizationPage(shop: StaffedShop, type: string, paging: Paging): PagedList<Authorization> {
  const { sql, staff } = shop
  const kind = onlyDiscounts(shop) ? String(authorizationType.discount) : type
  const wanted = sql.part`store_id = ${staff.store_id} and (${kind} = '' or type = ${Number(kind)})`
  const { total } = sql.get<{ total: number }>`select count(*) as total from authorizations where ${wanted}`!
  return paged(paging, total, (limit, offset) =>
    sql.all<Omit<Authorization, 'complaint'> & { details: string }>`
        select id, type, status, employee_name, avatar, create_time, room_name, remark, sum, details from authorization_list
        where ${wanted}
        order by create_time desc, id desc limit ${limit} offset ${offset}`.map(({ details, ...request }) => ({
      ...request,
      sum: toYuan(request.sum),
      complaint: named({ ...request, details }),
    })),
  )
}

const findAuthorization = (shop: StaffedShop, id: number) =>
  shop.sql.get<Row>`
    select id, type, status, employee_name, avatar, create_time, room_name, remark, employee_id, order_id, line_id, sum,
      details
    from authorization_list
    where id = ${id} and store_id = ${shop.staff.store_id}
      and (${onlyDiscounts(shop)} = 0 or type = ${authorizationType.discount})` ?? refuseGone('申请', '不归您审批')

/** What a dish or coupons come to depends on the rest of the bill, until somebody has decided. */
function sumOf(shop: StaffedShop, { type, status, order_id, line_id, details, sum }: Row) {
  if (status !== authorizationStatus.waiting) return sum
  if (type === authorizationType.discount) return worthOfCoupons(shop, order_id!)
  if (
    type !== authorizationType.dishReturn ||
    !shop.sql.get`select 1 from order_lines where id = ${line_id} and not ended`
  )
    return sum
  return wouldReturn(shop, findLine(shop, line_id!), complaintIn(details))
}

export function authorizationDetail(shop: StaffedShop, id: number): AuthorizationDetail {
  const { sql } = shop
  const found = findAuthorization(shop, id)
  const sum = sumOf(shop, found)
  const { employee_id, order_id, line_id, sum: _, details, ...request } = found
  const payments = sql.all<{ type: PaymentType; amount: number; refunded: number }>`
    select type, amount,
      (select coalesce(-sum(amount), 0) from money_received as refunds where refund_of = payments.id) as refunded
    from money_received as payments where order_id = ${order_id} and refund_of is null order by id`
  const dishes = sql.all<{ dishes_name: string; dishes_unit_price: number; num: number }>`
    select name as dishes_name, price as dishes_unit_price, quantity as num from order_lines where id = ${line_id}`
  return {
    ...request,
    complaint: named({ ...request, details }),
    decides: decides(shop, employee_id),
    position: positionOf(shop, employee_id),
    sum: toYuan(sum),
    pay_type_name: [...new Set(payments.map(({ type }) => paymentLabels[type]))].join('、'),
    dishes: dishes.map((dish) => ({ ...dish, dishes_unit_price: toYuan(dish.dishes_unit_price) })),
    pay_list: payments.flatMap(({ type, amount, refunded }) => {
      const parts = [
        { pay_amount: refunded, pay_status: 1 },
        { pay_amount: amount - refunded, pay_status: 0 },
      ]
      return parts
        .filter(({ pay_amount }) => pay_amount)
        .map((part) => ({ ...part, pay_title: paymentLabels[type], pay_amount: toYuan(part.pay_amount) }))
    }),
  }
}

function positionOf({ sql, staff }: StaffedShop, account: number) {
  const position = sql.get<{ name: string; type: number }>`
    select name, type from staff join departments on departments.id = department_id
    where account_id = ${account} and staff.store_id = ${staff.store_id}`
  return position ? `${position.name}_${['前厅', '后厨', '后勤'][position.type]}` : ''
}

/** `shown`: the sum that the manager has read, and agrees to. Tells what came of it. */
export function approve(shop: StaffedShop, id: number, shown?: number) {
  const request = findAuthorization(shop, id)
  if (request.order_id) ensureUnlocked(shop, { id: request.order_id })
  const pointless = whyPointless(shop, request)
  if (pointless) return endPointless(shop, request, pointless)
  const sum = sumOf(shop, request)
  if (shown !== undefined && shown !== sum) refuse(`金额已变为${yuanText(sum)}，请核对后再授权`)
  decide(shop, { ...request, sum }, authorizationStatus.approved, '')
  acts[request.type](shop, request)
  return request.order_id ? withUnheard(shop, request.order_id, '已同意') : '已同意'
}

/** Why nobody waits for the answer any more: the coupons or the dish have left the bill, or the dish is free. */
function whyPointless(shop: StaffedShop, { type, status, order_id, line_id, details }: Row) {
  if (status !== authorizationStatus.waiting) return ''
  if (type === authorizationType.discount) return awaitAuthorization(due(shop, order_id!)) ? '' : '该券已撤下'
  const isGift = complaintIn(details) === lineStatus.gift
  const done = shop.sql.get`
    select 1 from order_lines where id = ${line_id} and (ended or (gift and ${Number(isGift)}))`
  return done ? '该菜品已退换或赠送' : ''
}

function endPointless(shop: StaffedShop, request: Row, reason: string) {
  decide(shop, request, authorizationStatus.failed, '')
  return `${reason}，无需授权`
}

export function reject(shop: StaffedShop, id: number, reason: string) {
  if (!reason.trim()) refuse('请输入拒绝原因')
  const request = findAuthorization(shop, id)
  // The coupons that the bill has by now need nobody's consent.
  const pointless = whyPointless(shop, request)
  if (pointless) return endPointless(shop, request, pointless)
  decide(shop, request, authorizationStatus.rejected, reason.trim())
  if (request.type === authorizationType.discount) {
    releaseCoupons(shop, request.order_id!)
    billChanged(shop, request.order_id!)
  }
  return '已拒绝'
}

/** Whoever asked is not the one who agrees, unless nobody stands above them. */
const decides = (shop: StaffedShop, employee_id: number) => employee_id !== shop.staff.id || !hasSuperior(shop)

function decide(shop: StaffedShop, { id, status, employee_id, sum }: Row, decision: number, reply: string) {
  const { sql, now, staff } = shop
  if (status !== authorizationStatus.waiting) refuse('该申请已处理')
  if (!decides(shop, employee_id)) refuse('不能审批自己的申请，请联系上级')
  sql.run`
    update authorizations
    set status = ${decision}, reply = ${reply}, sum = ${sum}, approver_id = ${staff.id}, decided_time = ${now()}
    where id = ${id}`
}
