import dayjs, { type Dayjs } from 'dayjs'
import { daysBetween, nextDay } from '../days.ts'
import type { Period } from '../figures/periods.ts'
import type { ActingShop } from '../shop.ts'

interface Tier {
  /** The day from which it counts */
  from: number
  /** A month, in fen */
  amount: number
}

const tiersOf = ({ sql, staff }: ActingShop, employee_id: number): Tier[] =>
  sql.all<{ start_time: number; amount: number }>`
    select start_time, amount from base_pay
    where account_id = ${employee_id} and store_id = ${staff.store_id} order by start_time`.map(
    ({ start_time, amount }) => ({ from: dayjs.unix(start_time).startOf('day').unix(), amount }),
  )

/** From the first day of a month up to another: counted like this, its days add up to exactly what was agreed. */
function earnedUntil(tiers: Tier[], month: Dayjs, end: Dayjs) {
  const earned = tiers.map(({ from, amount }, place) => {
    const first = Math.max(month.unix(), from)
    const last = Math.min(end.unix(), tiers[place + 1]?.from ?? Infinity)
    return last > first ? amount * daysBetween(first, last) : 0
  })
  return Math.round(earned.reduce((sum, days) => sum + days, 0) / month.daysInMonth())
}

/** Base pay day by day, today included, in fen. */
export function basePayIn(
  shop: ActingShop,
  employee_id: number,
  { from, to }: Period,
  tiers = tiersOf(shop, employee_id),
) {
  const end = dayjs.unix(Math.min(to, nextDay(dayjs.unix(shop.now()))))
  if (end.unix() <= from) return 0
  let sum = 0
  for (let month = dayjs.unix(from).startOf('month'); month.isBefore(end); month = month.add(1, 'month')) {
    const next = month.add(1, 'month')
    if (month.unix() < from) sum -= earnedUntil(tiers, month, dayjs.unix(from))
    sum += earnedUntil(tiers, month, end.isBefore(next) ? end : next)
  }
  return sum
}

/** The same by what was agreed: after a raise there is a line more. */
export function basePayLines(shop: ActingShop, employee_id: number, { from, to }: Period) {
  const tiers = tiersOf(shop, employee_id)
  return tiers.flatMap((tier, place) => {
    const period = { from: Math.max(from, tier.from), to: Math.min(to, tiers[place + 1]?.from ?? Infinity) }
    const sum = period.to > period.from ? basePayIn(shop, employee_id, period, tiers) : 0
    return sum ? [{ agreed: tier.amount, from: period.from, sum }] : []
  })
}
