import { authorizationStatus, authorizationType, lineStatus, paymentScheme, type LineStatus } from '#contract/codes.ts'
import { toYuan } from '../money.ts'
import { holdersOf, may } from '../people/access.ts'
import { refuse } from '../refusal.ts'
import { tell } from '../listener.ts'
import { due, dueForCertain, priceOfPaid } from '../payments/due.ts'
import { billChanged } from '../payments/bill-changed.ts'
import { depositOf, letGo } from '../payments/ledger.ts'
import { requestAuthorization } from '../authorizations/asking.ts'
import type { StaffedShop } from '../shop.ts'
import { withdrawDraft } from '../orders/drafts.ts'
import { findLine, type Line } from '../orders/lines.ts'
import { ensureUnlocked } from '../orders/locks.ts'
import { orderById } from '../orders/orders.ts'
import { returnPortions, returnUnopened } from '../orders/portions.ts'
import { tellKitchen } from './tickets.ts'

const { ordered, served, refunded, returned, exchanged, gift } = lineStatus

/** What a waiter does about a dish that a guest complains of. */
export type Complaint = typeof returned | typeof exchanged | typeof gift
export const complaintNames: Record<Complaint, string> = { [returned]: '退菜', [exchanged]: '换菜', [gift]: '赠菜' }

/**
 * Takes a dish off the bill at once, or asks a manager: where the guest has paid for it, and where it stood on the
 * table, since what is paid in cash then would go unseen. For the same reason, gifts that come to much are asked about
 * before they are served. Tells the waiter which.
 */
export function complain(shop: StaffedShop, id: number, complaint: Complaint, remark: string) {
  const line = findLine(shop, id)
  const name = complaintNames[complaint]
  ensureUnlocked(shop, { id: line.order_id })
  if (line.draft && complaint === exchanged) refuse(`${line.name}还未付款，请直接退菜`)
  const reason = whyAsked(shop, line, complaint)
  if (line.draft && complaint === returned) {
    withdrawDraft(shop, line)
    billChanged(shop, line.order_id, { gone: { id } })
  } else if (reason) {
    const { order_id } = line
    const sum = wouldReturn(shop, line, complaint)
    const details = { complaint }
    requestAuthorization(shop, { type: authorizationType.dishReturn, order_id, line_id: id, sum, remark, details })
    return `${reason}，已提交${name}申请，请等待授权`
  } else {
    takeOff(shop, line, complaint, remark)
  }
  // What the guest gets in its place is ordered like any other dish.
  return complaint === exchanged ? `${name}成功，新菜请点“继续加菜”` : `${name}成功`
}

/** Why a manager is asked; nothing where a waiter may decide. */
function whyAsked(shop: StaffedShop, line: Line, complaint: Complaint) {
  if (!line.draft && isPaid(shop, line)) return '该菜品已付款'
  if (line.served_time && line.amount) return '该菜品已上菜'
  if (complaint !== gift || may(shop, 'authorizations')) return ''
  if (line.draft) return '该菜品还未付款'
  const { consent_sum, given } = shop.sql.get<{ consent_sum: number; given: number }>`
    select consent_sum, (
      -- What a manager gave, or agreed to, is no waiter's. What was served counts, also if it went back after that.
      select coalesce(round(sum(price * quantity)), 0)
      from order_lines join abnormal_lines on line_id = order_lines.id
      where order_id = ${line.order_id} and gift and (not ended or served_time is not null) and approver_id is null
        and abnormal_lines.employee_id not in (${holdersOf(shop, 'authorizations')})) as given
    from stores where id = ${shop.staff.store_id}`!
  return given + line.amount > consent_sum ? `该桌赠菜超过${toYuan(consent_sum)}元` : ''
}

/** What managers have said of an order's dishes since they were last asked, by their lines; nothing where they agreed. */
export function answersOf({ sql }: StaffedShop, order_id: number) {
  const requests = sql.all<{ line_id: number; status: number; reply: string; complaint: Complaint }>`
    select line_id, authorizations.status, reply, coalesce(details ->> 'complaint', ${returned}) as complaint
    from authorizations join order_lines on order_lines.id = line_id
    where authorizations.order_id = ${order_id} and not ended order by authorizations.id`
  return new Map(
    requests.map(({ line_id, status, reply, complaint }) => {
      const { waiting, rejected } = authorizationStatus
      const answer = status === waiting ? '待授权' : status === rejected ? `未同意：${reply}` : ''
      const name = complaintNames[complaint]
      return [line_id, { said: answer && `${name}${answer}`, waits: status === waiting && name }]
    }),
  )
}

/** A manager has agreed that a dish leaves the bill, and what was paid for it goes back. */
export function agreeToComplaint(shop: StaffedShop, id: number, complaint: Complaint, remark: string, asker: number) {
  const line = findLine(shop, id)
  takeOff(shop, line, complaint === returned && isPaid(shop, line) ? refunded : complaint, remark, asker)
}

/**
 * What the bill falls by if this dish leaves it now: prices and discounts depend on all the others. A coupon
 * that nobody has paid with has no part in it.
 */
export function wouldReturn(shop: StaffedShop, line: Line, complaint: Complaint) {
  const cost = () => {
    const { gross, off } = dueForCertain(shop, line.order_id)
    return gross - off - letGo(shop, line.order_id)
  }
  return shop.rehearse(() => {
    const before = cost()
    takeOff(shop, line, complaint, '')
    // A coupon may lapse without it: nobody pays more because a dish leaves.
    return Math.max(before - cost(), 0)
  })
}

/** Whether it was paid for, or would have money given back all the same. A deposit alone pays for no dish. */
function isPaid(shop: StaffedShop, { order_id, amount, vip, draft }: Line) {
  if (!amount) return false
  if (vip !== null) return true
  const { stage, payment_scheme } = orderById(shop, order_id)
  if (stage === 'reserved') return false
  // Where guests pay first, the kitchen has what a deposit covers.
  if (payment_scheme === paymentScheme.first && !draft) return true
  const bill = due(shop, order_id)
  return bill.received > depositOf(shop, order_id) && bill.due < amount
}

/** `asker` names who asked, where somebody else agreed. */
function takeOff(shop: StaffedShop, line: Line, status: LineStatus, remark: string, asker?: number) {
  const { sql, staff, now } = shop
  const { id, order_id } = line
  const costBefore = status === exchanged ? 0 : priceOfPaid(shop, order_id)
  // Before it goes, since another one of them may be made while this one still waits for its call.
  if (status !== gift && line.to_come) tellKitchen(shop, orderById(shop, order_id), '退菜', [line])
  if (status === gift) give(shop, line)
  else end(shop, line, status)
  // A gift that comes back is one dish still: whoever gave it away stands for it, and nobody is charged with it twice.
  sql.run`
    insert into abnormal_lines (line_id, kind, remark, employee_id, approver_id, create_time)
    select ${id}, ${status}, ${remark}, ${asker ?? staff.id}, ${asker ? staff.id : null}, ${now()}
    where not exists (select 1 from abnormal_lines where line_id = ${id})`
  billChanged(shop, order_id, { gone: { id, costBefore } })
  tell(shop, 'returned', order_id)
}

/**
 * Only its price goes. It stays free whatever the kitchen does next, and what the kitchen is doing stays as it is.
 * Nobody has to pay any more before it is made.
 */
function give({ sql, now }: StaffedShop, line: Line) {
  if (line.gift) refuse(`${line.name}已是赠菜`)
  const status = line.status === ordered || line.status === served ? gift : line.status
  sql.run`
    update order_lines set gift = 1, status = ${status}, create_time = iif(draft, ${now()}, create_time), draft = 0
    where id = ${line.id}`
}

/** What nobody has touched is there to be ordered again; in place of a bottle that is exchanged, another one is opened. */
function end(shop: StaffedShop, { id, begun, served_time }: Line, status: LineStatus) {
  if (!begun) returnPortions(shop, id)
  else if (served_time && status !== exchanged) returnUnopened(shop, id)
  shop.sql.run`update order_lines set status = ${status} where id = ${id}`
}
