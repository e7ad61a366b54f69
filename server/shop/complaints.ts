import { refuse } from '../call.ts'
import { requestAuthorization } from './authorizations.ts'
import { withdraw } from './drafts.ts'
import { due } from './due.ts'
import { orderById } from './orders.ts'
import type { StaffedShop } from './shop.ts'
import { settle } from './settlement.ts'
import { giveBack } from './stock.ts'

const refunded = 4
const returned = 5
const exchanged = 8
const given = 9

interface Line {
  id: number
  order_id: number
  dish_id: number
  name: string
  quantity: number
  status: number
  gift: number
  draft: number
  /** What the guest is charged for it */
  amount: number
}

/** A line that can still change: one that was returned, exchanged or refunded has come to its end. */
export function findLine({ sql, staff }: StaffedShop, id: number) {
  if (!id) refuse('请选择菜品')
  const line =
    sql.get<Line>`
      select order_lines.id, order_lines.order_id, order_lines.dish_id, name, quantity, order_lines.status, gift,
        order_lines.draft, amount
      from order_lines
      join line_amounts on line_amounts.id = order_lines.id
      join orders on orders.id = order_lines.order_id
      where order_lines.id = ${id} and store_id = ${staff.store_id}` ?? refuse('没有找到该菜品')
  if ([refunded, returned, exchanged].includes(line.status)) refuse(`${line.name}已退换，不能再修改`)
  return line
}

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
    withdraw(shop, line)
    settleAgain(shop, line.order_id)
  } else if (isPaid(shop, line)) {
    requestAuthorization(shop, { type: 0, order_id: line.order_id, line_id: id, sum: line.amount, remark })
    return '该菜品已付款，已提交退菜申请，请等待授权'
  } else {
    finish(shop, line, returned, remark)
  }
  return '退菜成功'
}

/** Guests who paid, chose more and thought better of it owe nothing: their table waits to be cleared again. */
function settleAgain(shop: StaffedShop, order_id: number) {
  const left = shop.sql.get<{ drafts: number }>`
    select sum(draft) as drafts from order_lines where order_id = ${order_id} group by order_id`
  if (left?.drafts === 0 && due(shop, order_id).due === 0) settle(shop, orderById(shop, order_id))
}

/** Takes back a dish that was paid, once a manager has agreed to give the money back. */
export function returnLine(shop: StaffedShop, id: number, remark: string, employee_id: number) {
  finish(shop, findLine(shop, id), refunded, remark, employee_id)
}

export function exchangeLine(shop: StaffedShop, id: number, remark: string) {
  finish(shop, unpaidLine(shop, id), exchanged, remark)
}

/** A gift stays free whatever the kitchen does next; one that waits to be called up still waits. */
export function giveLine(shop: StaffedShop, id: number, remark: string) {
  const line = unpaidLine(shop, id)
  if (line.gift) refuse(`${line.name}已是赠菜`)
  shop.sql.run`
    update order_lines set gift = 1, status = iif(status = 6, 6, ${given}) where id = ${id}`
  log(shop, id, given, remark)
}

function unpaidLine(shop: StaffedShop, id: number) {
  const line = findLine(shop, id)
  if (line.draft) refuse(`${line.name}还未下单`)
  if (isPaid(shop, line)) refuse(`${line.name}已付款，请先申请退菜`)
  return line
}

/** The end of a line. What the kitchen had not begun is there to be ordered again. */
function finish(shop: StaffedShop, line: Line, status: number, remark: string, employee_id?: number) {
  if ([0, 1, 6].includes(line.status)) giveBack(shop, line.dish_id, line.quantity)
  shop.sql.run`update order_lines set status = ${status} where id = ${line.id}`
  log(shop, line.id, status, remark, employee_id)
}

/** `employee_id` names who asked, where somebody else agreed. */
const log = ({ sql, staff, now }: StaffedShop, line_id: number, kind: number, remark: string, employee_id?: number) =>
  sql.run`
    insert into abnormal_lines (line_id, kind, remark, employee_id, approver_id, create_time)
    values (${line_id}, ${kind}, ${remark}, ${employee_id ?? staff.id}, ${employee_id ? staff.id : null}, ${now()})`
