import dayjs, { type Dayjs } from 'dayjs'
import isoWeek from 'dayjs/plugin/isoWeek.js'
import { periodKind, type PeriodKind } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import type { Shop } from '../shop.ts'

dayjs.extend(isoWeek)

/** From one second up to another, which no longer belongs to it. */
export interface Period {
  from: number
  to: number
}

/** A period as pages know it: `date` is the day by which they ask for it, and for the ones before and after. */
export interface KnownPeriod extends Period {
  kind: PeriodKind
  date: string
}

interface AskedPeriod {
  type: PeriodKind
  /** Any day of the period; today if there is none */
  day?: string
  /** How many periods after that one, or before it */
  step?: number
  /** The last day of a range */
  end?: string
}

/** Weeks begin on Monday. */
const units = ['day', 'isoWeek', 'month', 'year'] as const
const steps = ['day', 'week', 'month', 'year'] as const

export function periodOf({ now }: Pick<Shop, 'now'>, { type: kind, day, step = 0, end }: AskedPeriod): KnownPeriod {
  const today = dayjs.unix(now())
  const asked = day ? dayjs(day) : today
  if (kind === periodKind.range) {
    const last = end ? dayjs(end) : today
    if (last.isBefore(asked, 'day')) refuse('结束日期不能早于开始日期')
    return { kind, date: asked.format('YYYY-MM-DD'), ...between(asked, last, periodKind.day) }
  }
  // A month without a 31st gives its last day.
  const date = asked.add(step, steps[kind])
  return { kind, date: date.format('YYYY-MM-DD'), ...between(date, date, kind) }
}

/** It ends where the next one begins, whatever clocks do that night. */
const between = (first: Dayjs, last: Dayjs, kind: Exclude<PeriodKind, typeof periodKind.range>): Period => ({
  from: first.startOf(units[kind]).unix(),
  to: last.startOf(units[kind]).add(1, steps[kind]).startOf(units[kind]).unix(),
})

/**
 * What a period is compared with: the one before it, or so many before it, and for a day the same weekday of the week
 * before. While it still runs, as much of the earlier one.
 */
export function periodBefore({ now }: Pick<Shop, 'now'>, { kind, date, from, to }: KnownPeriod, steps = 1): Period {
  const earlier = kind === periodKind.day ? { day: weekBefore(date) } : { day: date, step: -steps }
  const before =
    kind === periodKind.range ? { from: from - (to - from), to: from } : periodOf({ now }, { type: kind, ...earlier })
  const runs = now() >= from && now() < to
  return { from: before.from, to: runs ? Math.min(before.from + now() - from, before.to) : before.to }
}

const weekBefore = (date: string) => dayjs(date).subtract(1, 'week').format('YYYY-MM-DD')

/** In per cent. From nothing it is 100 to a gain, -100 to a loss, and 0 to nothing. */
export const growth = (now: number, before: number, decimals = 0) =>
  before ? Number((((now - before) / Math.abs(before)) * 100).toFixed(decimals)) || 0 : Math.sign(now) * 100

const longRange = 62 * 24 * 3600
const mostYears = 20

/** The hours, days or months that a chart shows of a period, up to now. Their keys are numbers that grow with time. */
export function partsOf({ now }: Pick<Shop, 'now'>, { kind, from, to }: KnownPeriod) {
  const [unit, key] =
    kind === periodKind.day
      ? (['hour', 'H'] as const)
      : kind === periodKind.year || to - from > longRange
        ? (['month', 'YYYYMM'] as const)
        : (['day', 'YYYYMMDD'] as const)
  const first = dayjs.unix(from)
  if (first.add(mostYears, 'year').unix() < to) refuse(`图表最多显示${mostYears}年`)

  // Counted from the first one, by the calendar. Where clocks go back an hour comes twice: going on from each part to
  // the next would never leave it.
  const start = (place: number) =>
    unit === 'hour' ? first.hour(place).unix() : first.startOf(unit).add(place, unit).startOf(unit).unix()
  const parts: (Period & { key: string })[] = []
  let begun = from
  for (let place = 1; begun < Math.min(to, now() + 1); place++) {
    const next = Math.min(start(place), to)
    // Where they go forward, one is left out.
    if (next <= begun) continue
    parts.push({ key: dayjs.unix(begun).format(key), from: begun, to: next })
    begun = next
  }
  return parts
}
