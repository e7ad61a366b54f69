import type { StaffedShop } from '../shop.ts'

/** The monthly base pay in force at a moment, in fen; 0 where none was agreed. */
export const basePay = ({ sql, staff }: StaffedShop, time: number) =>
  sql.get<{ amount: number }>`
    select amount from salary_tiers
    where account_id = ${staff.id} and store_id = ${staff.store_id} and start_time <= ${time}
    order by start_time desc limit 1`?.amount ?? 0
