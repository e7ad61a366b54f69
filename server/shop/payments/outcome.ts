import { orderType, paymentStatus, paymentType } from '#contract/codes.ts'
import type { Shop, StaffedShop } from '../shop.ts'

/** What has come in for an order through whoever asks: not what a colleague has collected meanwhile. */
export const collectedByMe = ({ sql, staff }: StaffedShop, order_id: number) =>
  sql.get<{ sum: number }>`
    select coalesce(sum(amount), 0) as sum from money_received
    where order_id = ${order_id} and employee_id = ${staff.id}`!.sum

/** The payment that whoever asks has scanned, and that its guest is still to confirm: their phone may have forgotten it. */
export const awaitedByMe = ({ sql, staff }: StaffedShop, order_id: number) =>
  sql.get<{ pay_no: string }>`
    select pay_no from payments
    where order_id = ${order_id} and status = 0 and type = ${paymentType.scan} and employee_id = ${staff.id}`?.pay_no ??
  ''

/**
 * Why a payment that a customer was asked for won't come in; empty as long as it can, or has. A new one voids it: for the
 * same bill, or for another recharge of the same member.
 */
export function whyUnpaid({ sql }: Shop, order_id: number, payment_id: number, declined: string) {
  const failed = sql.get<{ employee_id: number; successor: number | null }>`
    select employee_id, coalesce(
      (select employee_id from payments where order_id = ${order_id} and id > ${payment_id} and refund_of is null
        order by id limit 1),
      (select later.employee_id from orders join orders as later using (type, member_id)
        where orders.id = ${order_id} and type = ${orderType.recharge} and later.id > orders.id
        order by later.id limit 1)) as successor
    from payments where id = ${payment_id} and order_id = ${order_id} and status = ${paymentStatus.failed}`
  if (!failed) return ''
  if (!failed.successor) return declined
  return failed.successor === failed.employee_id ? '已发起新的收款' : '同事已发起新的收款'
}
