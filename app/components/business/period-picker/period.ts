import dayjs from 'dayjs'
import { ref, watch } from 'vue'
import { periodKind, type PeriodKind } from '#contract/codes.ts'
import { today } from '#app/composables/today.ts'
import {
  datetimes2,
  getCurrentMonthFirst,
  getCurrentMonthLast,
  getCurrentWeekStartTimeAndEndTime,
  getCurrentYearFirst,
  getCurrentYearLast,
  type DateInput,
} from '#app/utils/date.ts'

/** What a page of figures is about: the day, week, month or year around a day, or the days from `day` to `end`. */
export interface Period {
  type: PeriodKind
  /** YYYY-MM-DD */
  day: string
  /** Of a range alone */
  end?: string
  /** An arrow led here: what stands beside it moves along. */
  stepped?: true
}

const { day, week, month, year, range } = periodKind

/** The kinds by their numbers: how the chooser and the page call them. */
export const periodKinds = [
  { type: day, name: '日', label: '按日', columns: ['year', 'month', 'day'] },
  { type: week, name: '周(所在周)', label: '按周', columns: ['year', 'month', 'day'] },
  { type: month, name: '月', label: '按月', columns: ['year', 'month'] },
  { type: year, name: '年', label: '按年', columns: ['year'] },
  { type: range, name: '自定义', label: '自定义', columns: [] },
] as const

/** The period that a page is about. As long as that is today's, it moves on with the calendar. */
export function usePeriod(first: Partial<Period> = {}) {
  const period = ref<Period>({ type: day, day: today.value, ...first })
  watch(today, (now, before) => {
    const { type, day } = period.value
    if (type !== range && day === before) period.value = { type, day: now }
  })
  return period
}

/** Its first and last day. */
export function daysOf({ type, day: date, end = date }: Period): [string, string] {
  const bounds = {
    [day]: () => [date, date],
    [week]: () => Object.values(getCurrentWeekStartTimeAndEndTime(date)),
    [month]: () => [getCurrentMonthFirst(date), getCurrentMonthLast(date)],
    [year]: () => [getCurrentYearFirst(date), getCurrentYearLast(date)],
    [range]: () => [date, end],
  }
  const [first, last] = bounds[type]() as [DateInput, DateInput]
  return [datetimes2(first), datetimes2(last)]
}

/**
 * What there is of a period by now, as a head names it: ["12月1日", "至26日"] of a month that runs,
 * ["11月"] of a whole one.
 */
export function coverageOf(period: Period, now = today.value): string[] {
  const [first, last] = daysOf(period)
  if (first === last) return [first]
  const isWhole = last <= now || first > now
  const [from, to] = [dayjs(first), dayjs(isWhole ? last : now)]
  if (isWhole && period.type === periodKind.year) return [from.format('YYYY年')]
  if (isWhole && period.type === periodKind.month) return [from.format(from.isSame(now, 'year') ? 'M月' : 'YYYY年M月')]
  const rest = to.isSame(from) ? [] : [to.format(to.isSame(from, 'month') ? '至D日' : '至M月D日')]
  return [from.format('M月D日'), ...rest]
}

/** A day with what was turned of it: year, month, day. It stays in its month, and between the first and the last day. */
export function dayWith(turned: string[], day: string, [first, last]: [string, string]) {
  const [year, month, date] = [...turned, ...day.split('-').slice(turned.length)]
  const latest = dayjs(`${year}-${month}-01`).endOf('month').format('YYYY-MM-DD')
  const [earliest] = [`${year}-${month}-${date}`, latest, last].sort()
  return earliest! < first ? first : earliest!
}

const units = ['day', 'week', 'month', 'year', 'day'] as const

/** So many periods later or earlier. A month without a 31st gives its last day. */
export const stepPeriod = (period: Period, step: number): Period => ({
  ...period,
  day: dayjs(period.day).add(step, units[period.type]).format('YYYY-MM-DD'),
})
