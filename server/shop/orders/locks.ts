import { refuse } from '../refusal.ts'
import { tryPassword } from '../passwords.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { findOrder } from './orders.ts'

/** A locked table keeps its bill as it is, whoever wants to change or to pay it, until somebody lifts the lock. */
export function ensureUnlocked(shop: Shop, order: { id: number }) {
  if (lockOf(shop, order)) refuse('该桌台已锁台，请先解锁')
}

export function findUnlocked(shop: StaffedShop, order_sn: string) {
  const order = findOrder(shop, order_sn)
  ensureUnlocked(shop, order)
  return order
}

/** The locked table that this order sits at. */
export const lockOf = ({ sql }: Shop, { id }: { id: number }) =>
  sql.get<{ id: number }>`select id from tables where order_id = ${id} and locked = 1`

/** Whether this is the password that lifts the lock of a table; the phones never see it. */
export async function checkLock(shop: StaffedShop, id: number, password: string) {
  const { sql, staff } = shop
  const table =
    sql.get<{ lock_password: string }>`
      select lock_password from tables where id = ${id} and store_id = ${staff.store_id} and locked = 1` ??
    refuse('该桌台没有锁台')
  if (!(await tryPassword(shop, `lock of table ${id}`, password, table.lock_password))) refuse('密码错误')
}

export const liftLock = ({ sql, staff }: StaffedShop, id: number) =>
  sql.run`update tables set locked = 0 where id = ${id} and store_id = ${staff.store_id}`
