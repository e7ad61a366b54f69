import dayjs, { type Dayjs } from 'dayjs'

/** Where the next day begins, whatever clocks do that night: then 23:59 can come twice. */
export const nextDay = (day: Dayjs) => day.startOf('day').add(1, 'day').startOf('day').unix()

/** The last second of the day, for what is good until then. */
export const endOfDay = (day: Dayjs) => nextDay(day) - 1

/** When the day of this time began, or one so many days before it. */
export const dayBefore = (time: number, days = 0) =>
  dayjs.unix(time).startOf('day').subtract(days, 'day').startOf('day').unix()

/** How many days lie between the beginnings of two, in Unix seconds: some last an hour more than others, or less. */
export const daysBetween = (from: number, to: number) => Math.round((to - from) / (24 * 3600))

/** The days that a log is narrowed down to, in Unix seconds up to `to`: an empty text leaves that end open. */
export const between = (start = '', end = '') => ({
  from: start ? dayjs(start).unix() : 0,
  to: end ? nextDay(dayjs(end)) : Number.MAX_SAFE_INTEGER,
})
