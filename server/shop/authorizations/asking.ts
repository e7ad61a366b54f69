import { authorizationStatus, type AuthorizationType } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import type { ActingShop, StaffedShop } from '../shop.ts'

interface Asked {
  type: AuthorizationType
  line_id?: number
  order_id: number
  /** Fen */
  sum: number
  /** The requester's reason */
  remark?: string
  /** What the approved act has to know besides */
  details?: object
}

/** Whether the same was asked for before, and still waits for an answer. A dish can leave the bill in one way only. */
export const isRequested = (
  { sql, staff }: ActingShop,
  { type, order_id, line_id, details = {} }: Omit<Asked, 'sum'>,
) =>
  sql.get`
    select 1 from authorizations
    where store_id = ${staff.store_id} and status = ${authorizationStatus.waiting} and type = ${type}
      and order_id = ${order_id} and line_id is ${line_id ?? null}
      and (line_id is not null or details = ${JSON.stringify(details)})` !== undefined

/** Asks the managers for an authorization; what was asked for happens when one of them gives it. */
export function requestAuthorization(shop: StaffedShop, asked: Asked) {
  const { sql, now, staff } = shop
  const { type, order_id, line_id = null, sum, remark = '', details = {} } = asked
  if (isRequested(shop, asked)) refuse('已提交过授权申请，请等待审批')
  return sql.run`
    insert into authorizations (store_id, type, employee_id, order_id, line_id, sum, remark, details, create_time)
    values (${staff.store_id}, ${type}, ${staff.id}, ${order_id}, ${line_id}, ${sum}, ${remark},
      ${JSON.stringify(details)}, ${now()})`.lastInsertRowid
}
