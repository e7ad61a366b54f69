import { refuse } from '../call.ts'
import { passwordMatches } from './passwords.ts'
import type { StaffedShop } from './shop.ts'

/** Whether this is the password that lifts the lock of a table; the phones never see it. */
export async function checkLock({ sql, staff, attempts }: StaffedShop, id: number, password: string) {
  const table =
    sql.get<{ lock_password: string }>`
      select lock_password from tables where id = ${id} and store_id = ${staff.store_id} and locked = 1` ??
    refuse('该桌台没有锁台')
  const secret = `lock of table ${id}`
  if (!attempts.left(secret)) refuse('密码错误次数过多，请5分钟后再试')
  if (!table.lock_password || !(await passwordMatches(password, table.lock_password))) {
    attempts.failed(secret)
    refuse('密码错误')
  }
  attempts.succeeded(secret)
}

export const liftLock = ({ sql, staff }: StaffedShop, id: number) =>
  sql.run`update tables set locked = 0 where id = ${id} and store_id = ${staff.store_id}`
