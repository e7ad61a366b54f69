import dayjs, { type Dayjs } from 'dayjs'
import { computed, ref } from 'vue'

/**
 * Days and hours are the shop's, wherever the phone is. A number is a moment: Unix seconds or milliseconds, told apart
 * by their size. A text, a `Date` and a dayjs are what the shop's calendar and clock show, as the calendars and wheels on
 * the screen take and give them.
 */
export type DateInput = Date | Dayjs | number | string

const place = ref('Asia/Shanghai')
const clock = computed(
  // Swedes write dates as we need them.
  () => new Intl.DateTimeFormat('sv', { timeZone: place.value, dateStyle: 'short', timeStyle: 'medium' }),
)

/** The shop says at login where it is. */
export const setTimeZone = (timeZone: string) => void (place.value = timeZone)

const isNumber = (value: DateInput) => !(value instanceof Date || dayjs.isDayjs(value) || Number.isNaN(Number(value)))

/** "2024-05-01 18:30:00"; "-" for what is no moment. */
const clockAt = (ms: number) => (Math.abs(ms) <= 8.64e15 ? clock.value.format(ms) : '-')

/** What the shop's calendar and clock show, as `clockAt` writes it. */
function shown(value: DateInput) {
  if (isNumber(value)) return clockAt(Math.abs(Number(value)) < 1e10 ? Number(value) * 1000 : Number(value))
  return typeof value === 'string' && value.length === 19 ? value : dayjs(value).format('YYYY-MM-DD HH:mm:ss')
}

/** The same to count with, and for the calendars on the screen. */
export const shopTime = (value: DateInput = Date.now()) => dayjs(isNumber(value) ? shown(value) : value)

/** Milliseconds of the moment at which the shop's calendar and clock show this. */
export function momentOf(value: DateInput) {
  const utc = Date.parse(shopTime(value).format('YYYY-MM-DDTHH:mm:ss.SSS[Z]'))
  const ahead = (ms: number) => Date.parse(`${clockAt(ms).replace(' ', 'T')}Z`) - Math.floor(ms / 1000) * 1000
  return utc - ahead(utc - ahead(utc))
}

const places: Record<string, [number, number]> = {
  yyyy: [0, 4],
  mm: [5, 7],
  dd: [8, 10],
  hh: [11, 13],
  MM: [14, 16],
  ss: [17, 19],
}

/** Fills a pattern like "yyyy-mm-dd hh:MM:ss"; every other character stays. */
export function dateFormatter(value: DateInput, pattern: string) {
  const time = shown(value)
  return /^\d/.test(time) ? pattern.replace(/yyyy|mm|dd|hh|MM|ss/g, (token) => time.slice(...places[token]!)) : ''
}

/** A field may still be empty, hold its placeholder, or hold a text already: these stay as they are. */
const formatter =
  <Value extends DateInput>(pattern: string, read: (value: Value) => DateInput = (value) => value) =>
  (value?: Value | null) => {
    if (!value) return ''
    if (typeof value === 'string' && (value.includes('-') || value === '请选择')) return value as string
    return dateFormatter(read(value), pattern)
  }

const fromSeconds = (value: number | string) => clockAt(Number(value) * 1000)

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
export const getWeek = (value: number | string) => `周${'日一二三四五六'[shopTime(fromSeconds(value)).day()]}`

/** The day after ("next") or before ("prev") this one. */
export function getCustomDate(date: DateInput, step: string): string
export function getCustomDate(date: DateInput, step?: undefined): undefined
export function getCustomDate(date: DateInput, step?: string) {
  if (!step) return undefined
  return datetimes2(shopTime(date).add({ next: 1, prev: -1 }[step] ?? 0, 'day'))
}

/** The same day some months ago, or that month's last day where it has none so late. */
export const getPreNMonthDate = (months: number, start?: DateInput) =>
  datetimes2(shopTime(start).subtract(months, 'month'))

/** 2024-05-01 for any day of that month */
export function getFirstDay(value?: DateInput | null) {
  const month = yearMonth(value)
  return /^\d{4}-\d\d$/.test(month) ? `${month}-01` : month
}

export const getCurrentMonthFirst = (value?: DateInput) => momentOf(shopTime(value).startOf('month'))
export const getCurrentMonthLast = (value?: DateInput) => momentOf(shopTime(value).endOf('month'))
export const getCurrentYearFirst = (value?: DateInput) => momentOf(shopTime(value).startOf('year'))
export const getCurrentYearLast = (value?: DateInput) => momentOf(shopTime(value).endOf('year'))

/** Weeks run from Monday to Sunday. */
export function getCurrentWeekStartTimeAndEndTime(value?: DateInput) {
  const date = shopTime(value)
  const monday = date.subtract((date.day() + 6) % 7, 'day')
  return { startTime: momentOf(monday.startOf('day')), endTime: momentOf(monday.add(6, 'day').endOf('day')) }
}
