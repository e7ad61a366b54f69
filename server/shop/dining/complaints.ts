import { lineStatus, type LineStatus } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import { tell } from '../listener.ts'
import { giveBack } from '../menu/stock.ts'
import { due } from '../payments/due.ts'
import { settle } from '../payments/settlement.ts'
import { authorization, requestAuthorization } from '../people/authorizations.ts'
import type { StaffedShop } from '../shop.ts'
import { withdrawDraft } from '../orders/drafts.ts'
import { findLine, type Line } from '../orders/lines.ts'
import { orderById } from '../orders/orders.ts'

/** Whether taking this line off means giving money back. A deposit alone pays for no dish. */
function isPaid(shop: StaffedShop, { order_id, amount }: Line) {
  const { start_time, settle_time } = orderById(shop, order_id)
  if (!amount || !start_time) return false
  if (settle_time) return true
  const bill = due(shop, order_id)
  return bill.received > 0 && bill.due < amount
}

/** Takes a dish back at once, or asks a manager where the guest has paid for it. Tells the waiter which. */
export function askToReturn(shop: StaffedShop, id: number, remark: string) {
  const line = findLine(shop, id)
  if (line.draft) {
    withdrawDraft(shop, line)
    settleAgain(shop, line.order_id)
  } else if (isPaid(shop, line)) {
    const { order_id, amount: sum } = line
    requestAuthorization(shop, { type: authorization.dishReturn, order_id, line_id: id, sum, remark })
    return '该菜品已付款，已提交退菜申请，请等待授权'
  } else {
    finish(shop, line, lineStatus.returned, remark)
  }
  return '退菜成功'
}

/** Guests who paid, chose more and thought better of it owe nothing: their table waits to be cleared again. */
function settleAgain(shop: StaffedShop, order_id: number) {
  const { lines, drafts } = shop.sql.get<{ lines: number; drafts: number }>`
    select count(*) as lines, coalesce(sum(draft), 0) as drafts from order_lines where order_id = ${order_id}`!
  if (lines && !drafts && due(shop, order_id).due === 0) settle(shop, orderById(shop, order_id))
}

/** Takes back a dish that was paid, once a manager has agreed to give the money back. */
export function returnLine(shop: StaffedShop, id: number, remark: string, employee_id: number) {
  finish(shop, findLine(shop, id), lineStatus.refunded, remark, employee_id)
}

export function exchangeLine(shop: StaffedShop, id: number, remark: string) {
  finish(shop, unpaidLine(shop, id), lineStatus.exchanged, remark)
}

/** A gift stays free whatever the kitchen does next; one that waits to be called up still waits. */
export function giveLine(shop: StaffedShop, id: number, remark: string) {
  const line = unpaidLine(shop, id)
  if (line.gift) refuse(`${line.name}已是赠菜`)
  const status = line.status === lineStatus.waiting ? line.status : lineStatus.gift
  shop.sql.run`update order_lines set gift = 1, status = ${status} where id = ${id}`
  log(shop, id, lineStatus.gift, remark)
  tell(shop, 'returned', line.order_id)
}

function unpaidLine(shop: StaffedShop, id: number) {
  const line = findLine(shop, id)
  if (line.draft) refuse(`${line.name}还未下单`)
  if (isPaid(shop, line)) refuse(`${line.name}已付款，请先申请退菜`)
  return line
}

const notBegun: LineStatus[] = [lineStatus.ordered, lineStatus.reserved, lineStatus.waiting]

/** The end of a line. What the kitchen had not begun is there to be ordered again. */
function finish(shop: StaffedShop, line: Line, status: number, remark: string, employee_id?: number) {
  if (notBegun.includes(line.status)) giveBack(shop, line.dish_id, line.quantity)
  shop.sql.run`update order_lines set status = ${status} where id = ${line.id}`
  log(shop, line.id, status, remark, employee_id)
  tell(shop, 'returned', line.order_id)
}

/** `employee_id` names who asked, where somebody else agreed. */
const log = ({ sql, staff, now }: StaffedShop, line_id: number, kind: number, remark: string, employee_id?: number) =>
  sql.run`
    insert into abnormal_lines (line_id, kind, remark, employee_id, approver_id, create_time)
    values (${line_id}, ${kind}, ${remark}, ${employee_id ?? staff.id}, ${employee_id ? staff.id : null}, ${now()})`
