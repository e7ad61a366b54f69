import dayjs from 'dayjs'
import type { BasePay } from '#contract/staff.ts'
import { nextDay } from '../days.ts'
import { toYuan } from '../money.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

interface Hired {
  account_id: number
  /** First day of work in this store */
  entry_time: number
}

interface Tier {
  start_time: number
  /** A month, in fen */
  amount: number
}

/** The monthly base pay that is in force at a moment, in fen; 0 where none was agreed. */
export const basePay = ({ sql, staff }: StaffedShop, account_id: number, time: number) =>
  sql.get<{ amount: number }>`
    select amount from base_pay
    where account_id = ${account_id} and store_id = ${staff.store_id} and start_time <= ${time}
    order by start_time desc limit 1`?.amount ?? 0

const tiersAfter = ({ sql, staff }: StaffedShop, account_id: number, time: number) =>
  sql.all<Tier>`
    select start_time, amount from base_pay
    where account_id = ${account_id} and store_id = ${staff.store_id} and start_time > ${time} order by start_time`

/** What was agreed since somebody's first day of work, which has the key "0". */
export function basePayOf(shop: StaffedShop, job: Hired): BasePay {
  const tiers = agreedTiers(shop, job).map(({ start_time, amount }) => [
    start_time === job.entry_time ? 0 : start_time,
    toYuan(amount),
  ])
  return { list: Object.fromEntries(tiers), current: toYuan(basePay(shop, job.account_id, shop.now())) }
}

function agreedTiers(shop: StaffedShop, { account_id, entry_time }: Hired): Tier[] {
  const first = { start_time: entry_time, amount: basePay(shop, account_id, entry_time) }
  return [first, ...tiersAfter(shop, account_id, entry_time)].filter(({ amount }, place) => place || amount)
}

/**
 * Replaces what was agreed since the first day of work, as far as it isn't over and paid; tells whether some of it is.
 * `salary` is in fen, by "0" or the day from which it counts; what has no amount is taken away.
 */
export function agreeOnPay(shop: StaffedShop, job: Hired, salary: Record<string, number | undefined>) {
  const { account_id, entry_time } = job
  const wanted = Object.entries(salary).flatMap(([day, amount]) => {
    if (amount === undefined) return []
    const start = day === '0' ? dayjs.unix(entry_time) : dayjs(day)
    if (start.isBefore(dayjs.unix(entry_time), 'day')) refuse('底薪的开始日期不能早于入职时间')
    return { start_time: Math.max(start.unix(), entry_time), amount }
  })
  // Said once more, it is still as old as it was.
  if (JSON.stringify(wanted) === JSON.stringify(agreedTiers(shop, job))) return false
  const from = settledUntil(shop, account_id, entry_time)
  const isPaid = wanted.some(
    ({ start_time, amount }) => start_time < from && basePay(shop, account_id, start_time) !== amount,
  )
  write(shop, account_id, from, wanted)
  return isPaid
}

/**
 * Somebody began on another day than was written down: the pay of the first day goes along. Whoever has been away began anew
 * when they came back; their very first day is only written down.
 */
export function moveFirstPay(shop: StaffedShop, { account_id, entry_time }: Hired, to: number) {
  const { sql, staff } = shop
  const away = absencesOf(shop, account_id).at(-1)
  if (away && to < away.start_time) return
  if (away)
    sql.run`
      update base_pay set back_time = ${to}
      where account_id = ${account_id} and store_id = ${staff.store_id} and start_time = ${away.start_time}`
  const began = Math.max(entry_time, away?.back_time ?? 0)
  const last = Math.max(began, to)
  const tiers = [{ start_time: to, amount: basePay(shop, account_id, last) }, ...tiersAfter(shop, account_id, last)]
  write(shop, account_id, settledUntil(shop, account_id, Math.min(began, to)), tiers)
}

/** Months that are over stay as they were paid. What was written down only since they ended may still be a slip. */
function settledUntil({ sql, staff, now }: StaffedShop, account_id: number, since: number) {
  const month = dayjs.unix(now()).startOf('month').unix()
  const paid = sql.get`
    select 1 from (
      select *, lead(start_time, 1, ${month}) over (order by start_time) as end_time from base_pay
      where account_id = ${account_id} and store_id = ${staff.store_id})
    where amount > 0 and agreed_time < ${month} and start_time < ${month} and end_time > ${since}`
  return paid ? Math.max(month, since) : since
}

interface Absence {
  start_time: number
  back_time: number
}

/** When somebody had left who has come back since. */
const absencesOf = ({ sql, staff }: StaffedShop, account_id: number) =>
  sql.all<Absence>`
    select start_time, back_time from base_pay
    where account_id = ${account_id} and store_id = ${staff.store_id} and back_time is not null order by start_time`

/** Puts these in place of all that counts from a day on. Nothing of it pays for days on which somebody didn't work here. */
function write(shop: StaffedShop, account_id: number, from: number, tiers: Tier[]) {
  const { sql, staff, now } = shop
  const absences = absencesOf(shop, account_id)
  const rising = tiers.toSorted((one, other) => one.start_time - other.start_time)
  const agreedAt = (time: number) =>
    absences.some(({ start_time, back_time }) => start_time <= time && time < back_time)
      ? 0
      : (rising.findLast(({ start_time }) => start_time <= time)?.amount ?? 0)
  sql.run`
    delete from base_pay
    where account_id = ${account_id} and store_id = ${staff.store_id} and start_time >= ${from} and back_time is null`
  const changes = [...rising.map(({ start_time }) => start_time), ...absences.map(({ back_time }) => back_time)]
  for (const time of [from, ...changes.filter((time) => time > from).sort((one, other) => one - other)])
    if (agreedAt(time) !== basePay(shop, account_id, time))
      sql.run`
        insert into base_pay (account_id, store_id, start_time, amount, agreed_time)
        values (${account_id}, ${staff.store_id}, ${time}, ${agreedAt(time)}, ${now()})`
}

/** Whoever leaves is paid for today, and nothing from tomorrow on … */
export function endPay({ sql, staff, now }: StaffedShop, account_id: number) {
  const tomorrow = nextDay(dayjs.unix(now()))
  sql.run`
    delete from base_pay where account_id = ${account_id} and store_id = ${staff.store_id} and start_time >= ${tomorrow}`
  sql.run`
    insert into base_pay (account_id, store_id, start_time, amount, agreed_time)
    values (${account_id}, ${staff.store_id}, ${tomorrow}, 0, ${now()})`
}

/** … unless they come back before that. Later, the days between stay unpaid, whatever is agreed. */
export function resumePay({ sql, staff, now }: StaffedShop, { account_id, entry_time }: Hired) {
  const today = dayjs.unix(now()).startOf('day').unix()
  sql.run`
    delete from base_pay where account_id = ${account_id} and store_id = ${staff.store_id} and start_time > ${now()}`
  sql.run`
    update base_pay set back_time = iif(${entry_time} > start_time, ${entry_time}, ${today})
    where account_id = ${account_id} and store_id = ${staff.store_id} and amount = 0 and back_time is null
      and start_time = (
        select max(start_time) from base_pay where account_id = ${account_id} and store_id = ${staff.store_id})`
}
