import dayjs from 'dayjs'

/** Anything that names a moment: a date, milliseconds, Unix seconds (told apart by their size) or a date text. */
export type DateInput = Date | number | string

const tokens: Record<string, string> = { yyyy: 'YYYY', mm: 'MM', dd: 'DD', hh: 'HH', MM: 'mm', ss: 'ss' }

const moment = (value: DateInput = Date.now()) => {
  if (value instanceof Date || Number.isNaN(Number(value))) return dayjs(value)
  return dayjs(Math.abs(Number(value)) < 1e10 ? Number(value) * 1000 : Number(value))
}

/** Fills a pattern like "yyyy-mm-dd hh:MM:ss"; every other character stays. */
export function dateFormatter(value: DateInput, pattern: string) {
  const date = moment(value)
  return date.isValid() ? pattern.replace(/yyyy|mm|dd|hh|MM|ss/g, (token) => date.format(tokens[token])) : ''
}

/** A field may still be empty, hold its placeholder, or hold a text already: these stay as they are. */
const formatter =
  <Value extends DateInput>(pattern: string, read: (value: Value) => DateInput = (value) => value) =>
  (value?: Value | null) => {
    if (!value) return ''
    if (typeof value === 'string' && (value.includes('-') || value === '请选择')) return value as string
    return dateFormatter(read(value), pattern)
  }

const fromSeconds = (value: number | string) => new Date(Number(value) * 1000)

/** From Unix seconds: 2024-05-01 */
export const datetimes = formatter('yyyy-mm-dd', fromSeconds)
/** From Unix seconds: 2024.05.01 */
export const datetimes3 = formatter('yyyy.mm.dd', fromSeconds)
/** 2024-05 */
export const yearMonth = formatter('yyyy-mm')
/** 2024年05月 */
export const datetimes4 = formatter('yyyy年mm月')
/** 202405: the month as pay queries send it */
export const datetimes5 = formatter('yyyymm')

/** 2024-05-01 */
export const datetimes2 = (value: DateInput) => dateFormatter(value, 'yyyy-mm-dd')
/** From Unix seconds: 2024-05-01 18:30:00 */
export const datetime = (value: number | string) => datetime2(fromSeconds(value))
/** 2024-05-01 18:30:00 */
export const datetime2 = (value: DateInput) => dateFormatter(value, 'yyyy-mm-dd hh:MM:ss')

/** From Unix seconds: 周一 */
export const getWeek = (value: number | string) => `周${'日一二三四五六'[fromSeconds(value).getDay()]}`

/** The day after ("next") or before ("prev") this one. */
export function getCustomDate(date: DateInput, step: string): string
export function getCustomDate(date: DateInput, step?: undefined): undefined
export function getCustomDate(date: DateInput, step?: string) {
  if (!step) return undefined
  return datetimes2(
    moment(date)
      .add({ next: 1, prev: -1 }[step] ?? 0, 'day')
      .toDate(),
  )
}

/** The same day some months ago, or that month's last day where it has none so late. */
export const getPreNMonthDate = (months: number, start?: DateInput) =>
  datetimes2(moment(start).subtract(months, 'month').toDate())

/** 2024-05-01 for any day of that month */
export function getFirstDay(value?: DateInput | null) {
  const month = yearMonth(value)
  return /^\d{4}-\d\d$/.test(month) ? `${month}-01` : month
}

export const getCurrentMonthFirst = (value?: DateInput) => moment(value).startOf('month').valueOf()
export const getCurrentMonthLast = (value?: DateInput) => moment(value).endOf('month').valueOf()
export const getCurrentYearFirst = (value?: DateInput) => moment(value).startOf('year').valueOf()
export const getCurrentYearLast = (value?: DateInput) => moment(value).endOf('year').valueOf()

/** Weeks run from Monday to Sunday. */
export function getCurrentWeekStartTimeAndEndTime(value?: DateInput) {
  const date = moment(value)
  const monday = date.subtract((date.day() + 6) % 7, 'day')
  return { startTime: monday.startOf('day').valueOf(), endTime: monday.add(6, 'day').endOf('day').valueOf() }
}
