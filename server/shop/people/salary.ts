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
  return [first, ...tiersAfter(shop, account_id, entry_time)]
}

const amountOn = (tiers: Tier[], day: number) => tiers.findLast(({ start_time }) => start_time <= day)?.amount ?? 0
const rising = (tiers: Tier[]) => tiers.toSorted((one, other) => one.start_time - other.start_time)

/**
 * Replaces what was agreed since the first day of work, as far as it isn't over and paid; tells whether some of it is.
 * `salary` is in fen, by "0" or the day from which it counts; what has no amount is taken away.
 */
export function agreeOnPay(shop: StaffedShop, job: Hired, salary: Record<string, number | undefined>) {
  const { account_id, entry_time } = job
  const typed = Object.entries(salary).flatMap(([day, amount]) => {
    if (amount === undefined) return []
    const start = day === '0' ? dayjs.unix(entry_time) : dayjs(day)
    if (start.isBefore(dayjs.unix(entry_time), 'day')) refuse('底薪的开始日期不能早于入职时间')
    return { start_time: Math.max(start.unix(), entry_time), amount }
  })
  const wanted = rising(typed)
  const agreed = agreedTiers(shop, job)
  const from = settledUntil(shop, account_id, entry_time, openSince(shop, entry_time, agreed, wanted))
  write(shop, account_id, from, wanted)
  return [...agreed, ...wanted].some(
    ({ start_time: day }) => day < from && amountOn(wanted, day) !== amountOn(agreed, day),
  )
}

/**
 * Wages are paid after the month: what counts from a day of the last one can still be said, moved or taken back.
 * Another sum for what began before leaves it alone. On 10 June, with 3000 agreed since January:
 *   wanted                            open since
 *   3000, and 3500 from 15 May on     1 May       the last month isn't paid yet
 *   3200                              1 June      what began before leaves it alone …
 *   3200, and 3500 from 15 May on     15 May      … up to a day that is named
 */
function openSince({ now }: StaffedShop, entry_time: number, agreed: Tier[], wanted: Tier[]) {
  const { last, month } = monthsAt(now())
  const isNamed = ({ start_time }: Tier) => start_time >= last && start_time > entry_time
  const before = (tiers: Tier[]) => tiers.findLast((tier) => !isNamed(tier))?.amount ?? 0
  return before(wanted) === before(agreed) ? last : Math.min(wanted.find(isNamed)?.start_time ?? month, month)
}

/** The beginnings of this month and of the last one */
function monthsAt(time: number) {
  const month = dayjs.unix(time).startOf('month')
  return { last: month.subtract(1, 'month').unix(), month: month.unix() }
}

/**
 * Somebody began on another day than was written down: the pay of the first day goes along. Whoever has been away began
 * anew when they came back; their very first day is only written down.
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
  const { last: lastMonth, month } = monthsAt(shop.now())
  const open = to < month ? lastMonth : month
  write(shop, account_id, settledUntil(shop, account_id, Math.min(began, to), open), tiers)
}

/**
 * What was paid stays, up to a day from which all is `open`. What was written down only since its month
 * ended may still be a slip. On 10 June, of somebody who began in January, with all open since 1 June:
 *   agreed                            settled until
 *   3000, as they began               1 June      they were paid by it
 *   3000, on 3 June                   January     nobody was paid by it yet: all of it can be said anew
 */
function settledUntil({ sql, staff, now }: StaffedShop, account_id: number, since: number, open: number) {
  const { month } = monthsAt(now())
  const paid = sql.get`
    select 1 from (
      select *, lead(start_time, 1, ${month}) over (order by start_time) as end_time from base_pay
      where account_id = ${account_id} and store_id = ${staff.store_id})
    where amount > 0 and agreed_time < ${month} and start_time < ${month} and end_time > ${since}`
  return paid ? Math.max(open, since) : since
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

/**
 * Puts these in place of all that counts from a day on. What says the same stays as old as it was, and nothing pays for
 * days on which somebody didn't work here.
 */
function write(shop: StaffedShop, account_id: number, from: number, tiers: Tier[]) {
  const { sql, staff, now } = shop
  const absences = absencesOf(shop, account_id)
  const wanted = rising(tiers)
  const wantedOn = (day: number) =>
    absences.some(({ start_time, back_time }) => start_time <= day && day < back_time) ? 0 : amountOn(wanted, day)
  const changes = [...wanted, ...tiersAfter(shop, account_id, from)].map(({ start_time }) => start_time)
  const days = [from, ...[...changes, ...absences.map(({ back_time }) => back_time)].filter((day) => day > from)].sort(
    (one, other) => one - other,
  )
  const isOther = (day: number) => wantedOn(day) !== basePay(shop, account_id, day)
  const first = days.findIndex(isOther)
  if (first < 0) return
  sql.run`
    delete from base_pay
    where account_id = ${account_id} and store_id = ${staff.store_id} and start_time >= ${days[first]!} and back_time is null`
  for (const day of days.slice(first))
    if (isOther(day))
      sql.run`
        insert into base_pay (account_id, store_id, start_time, amount, agreed_time)
        values (${account_id}, ${staff.store_id}, ${day}, ${wantedOn(day)}, ${now()})`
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
