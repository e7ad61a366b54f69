import dayjs from 'dayjs'
import type { BasePay } from '#contract/staff.ts'
import { toYuan } from '../money.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

interface Job {
  account_id: number
  /** First day of work in this store */
  entry_time: number
}

/** The monthly base pay that is in force at a moment, in fen; 0 where none was agreed. */
export const basePay = ({ sql, staff }: StaffedShop, account_id: number, time: number) =>
  sql.get<{ amount: number }>`
    select amount from base_pay
    where account_id = ${account_id} and store_id = ${staff.store_id} and start_time <= ${time}
    order by start_time desc limit 1`?.amount ?? 0

/** What was agreed since somebody's first day of work, which has the key "0". */
export function basePayOf(shop: StaffedShop, { account_id, entry_time }: Job): BasePay {
  const { sql, staff, now } = shop
  const tiers = sql.all<{ start_time: number; amount: number }>`
    select start_time, amount from base_pay
    where account_id = ${account_id} and store_id = ${staff.store_id} and start_time >= ${entry_time}
    order by start_time`
  return {
    list: Object.fromEntries(
      tiers.map(({ start_time, amount }) => [start_time === entry_time ? 0 : start_time, toYuan(amount)]),
    ),
    current: toYuan(basePay(shop, account_id, now())),
  }
}

/** Replaces what was agreed since the first day of work. `salary` is in fen, by "0" or the day from which it counts. */
export function agreeOnPay({ sql, staff }: StaffedShop, job: Job, salary: Record<string, number>) {
  const { account_id, entry_time } = job
  sql.run`
    delete from base_pay
    where account_id = ${account_id} and store_id = ${staff.store_id} and start_time >= ${entry_time}`
  for (const [day, amount] of Object.entries(salary)) {
    const start = day === '0' ? dayjs.unix(entry_time) : dayjs(day)
    if (start.isBefore(dayjs.unix(entry_time), 'day')) refuse('底薪的开始日期不能早于入职时间')
    sql.run`
      insert or replace into base_pay (account_id, store_id, start_time, amount)
      values (${account_id}, ${staff.store_id}, ${Math.max(start.unix(), entry_time)}, ${amount})`
  }
}

/** Somebody began on another day than was written down: the pay of the first day goes along. */
export function moveFirstPay(shop: StaffedShop, { account_id, entry_time }: Job, to: number) {
  const { sql, staff } = shop
  const last = Math.max(entry_time, to)
  const amount = basePay(shop, account_id, last)
  sql.run`
    delete from base_pay
    where account_id = ${account_id} and store_id = ${staff.store_id} and start_time between ${entry_time} and ${last}`
  if (amount) sql.run`insert or replace into base_pay values (${account_id}, ${staff.store_id}, ${to}, ${amount})`
}

/** Whoever leaves is paid for today, and nothing from tomorrow on. */
export function endPay({ sql, staff, now }: StaffedShop, account_id: number) {
  const tomorrow = dayjs.unix(now()).startOf('day').add(1, 'day').unix()
  sql.run`
    delete from base_pay where account_id = ${account_id} and store_id = ${staff.store_id} and start_time >= ${tomorrow}`
  sql.run`insert into base_pay values (${account_id}, ${staff.store_id}, ${tomorrow}, 0)`
}
