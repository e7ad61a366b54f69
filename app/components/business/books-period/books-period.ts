import { bookPeriod, type BookPeriod } from '#contract/codes.ts'
import {
  datetimes2,
  getCurrentMonthFirst,
  getCurrentMonthLast,
  getCurrentYearFirst,
  getCurrentYearLast,
} from '#app/utils/date.ts'

/** What a page of the books is about. A change of its kind keeps the day. */
export interface BooksPeriod {
  date: BookPeriod
  /** A day of the month or year, or the first one of the span */
  start: string
  /** The last day of the span */
  end: string
}

export const thisMonth = (): BooksPeriod => {
  const today = datetimes2(Date.now())
  return { date: bookPeriod.month, start: today, end: today }
}

/** Its first and last day */
export function daysOf({ date, start, end }: BooksPeriod) {
  const days = {
    [bookPeriod.month]: () => [getCurrentMonthFirst(start), getCurrentMonthLast(start)],
    [bookPeriod.year]: () => [getCurrentYearFirst(start), getCurrentYearLast(start)],
    [bookPeriod.span]: () => [start, end],
  }
  const [first, last] = days[date]().map((day) => datetimes2(day))
  return { start: first!, end: last! }
}
