import { ref, watch } from 'vue'
import { bookPeriod, type BookPeriod } from '#contract/codes.ts'
import { today } from '#app/composables/today.ts'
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

/** This month at first. As long as its day is today, it moves on with the calendar. */
export function useBooksPeriod() {
  const period = ref<BooksPeriod>({ date: bookPeriod.month, start: today.value, end: today.value })
  watch(today, (now, before) => {
    const { date, start } = period.value
    if (date !== bookPeriod.span && start === before) period.value = { date, start: now, end: now }
  })
  return period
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
