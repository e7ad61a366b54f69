import dayjs, { type Dayjs } from 'dayjs'

/** Where the next day begins, whatever clocks do that night: then 23:59 can come twice. */
export const nextDay = (day: Dayjs) => day.startOf('day').add(1, 'day').startOf('day').unix()

/** The days that a log is narrowed down to, in Unix seconds up to `to`: an empty text leaves that end open. */
export const between = (start = '', end = '') => ({
  from: start ? dayjs(start).unix() : 0,
  to: end ? nextDay(dayjs(end)) : Number.MAX_SAFE_INTEGER,
})
