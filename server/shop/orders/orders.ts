import dayjs from 'dayjs'
import { orderType, paymentScheme, type OrderType, type PaymentScheme } from '#contract/codes.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'

export interface OrderRow {
  id: number
  order_sn: string
  store_id: number
  type: OrderType
  table_id: number | null
  people: number
  desc: string
  remark: string
  employee_id: number
  member_id: number | null
  create_time: number
  start_time: number | null
  settle_time: number | null
  close_time: number | null
  /** As its store had it when the order began */
  payment_scheme: PaymentScheme
  stage: Stage
}

/**
 * How an order stands: the view `order_stages` tells what each means. Pages, rules and queries ask it,
 * and nothing else.
 */
export type Stage = 'reserved' | 'open' | 'paid' | 'leaving' | 'cleared'

export function findOrder({ sql, staff }: StaffedShop, order_sn: string) {
  // The phone has served no table yet.
  if (!order_sn) refuse('请先在“桌台”中打开一桌')
  const order = sql.get<OrderRow>`
    select orders.*, stage from orders join order_stages on order_id = id
    where order_sn = ${order_sn} and store_id = ${staff.store_id}`
  return order ?? refuseGone('订单', '不在本店')
}

export const orderById = ({ sql }: Shop, id: number) =>
  sql.get<OrderRow>`select orders.*, stage from orders join order_stages on order_id = id where id = ${id}`!

interface NewOrder {
  type: OrderType
  table_id?: number
  member_id?: number
  people?: number
  desc?: string
  remark?: string
}

export function createOrder(shop: StaffedShop, { type, table_id, member_id, people, desc, remark }: NewOrder) {
  const { sql, now, staff } = shop
  const { lastInsertRowid } = sql.run`
    insert into orders
      (order_sn, store_id, type, table_id, member_id, people, "desc", remark, employee_id, create_time, payment_scheme)
    values (${nextNumber(shop)}, ${staff.store_id}, ${type}, ${table_id ?? null}, ${member_id ?? null}, ${people ?? 0},
      ${desc ?? ''}, ${remark ?? ''}, ${staff.id}, ${now()},
      (select payment_scheme from stores where id = ${staff.store_id}))`
  return orderById(shop, lastInsertRowid)
}

/**
 * An order's number is its day and six digits, so that people can read it out to each other: the second of that day, or
 * the next one free. Counted on from the last, it would be given out again after a backup was brought back.
 */
function nextNumber({ sql, now }: Shop) {
  const time = dayjs.unix(now())
  const day = time.startOf('day')
  for (let second = time.diff(day, 'seconds'); ; second++) {
    const order_sn = day.format('YYYYMMDD') + String(second).padStart(6, '0')
    if (!sql.get`select 1 from orders where order_sn = ${order_sn}`) return order_sn
  }
}

/** From now on it stays the business of who serves there today, wherever the guests move. */
export const keepServer = ({ sql }: Pick<Shop, 'sql'>, order_id: number) =>
  sql.run`
    update orders set server_id = (select server_id from meals where meals.id = orders.id)
    where id = ${order_id} and server_id is null`

/** All is paid: its tables wait to be cleared. Guests who reserved are still to come, eat and order more. */
export function settleOrder({ sql, now }: Shop, order_id: number) {
  keepServer({ sql }, order_id)
  sql.run`
    update orders set settle_time = ${now()}
    where id = ${order_id} and settle_time is null
      and (type <> ${orderType.reservation} or payment_scheme = ${paymentScheme.first})`
}
