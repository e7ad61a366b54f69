/*
 * Turns a tapped range into its first and last day, reckoned from the shop's time at each call
 * rather than once at loading.
 */
import dayjs from 'dayjs'
import { shopTime } from '#app/utils/date.ts'

export interface Days {
  /** YYYY-MM-DD */
  start: string
  end: string
}

/** The ranges that one tap chooses, by their places. */
export const ranges: [name: string, days: () => Days][] = [
  ['今日', () => of(shopTime(), 'day')],
  ['本月', () => of(shopTime(), 'month')],
  ['上月', () => of(shopTime().subtract(1, 'month'), 'month')],
]

/**
 * Set after the ranges that use it, which works because they call it only when asked.
 */
const of = (day: dayjs.Dayjs, unit: 'day' | 'month'): Days => ({
  start: day.startOf(unit).format('YYYY-MM-DD'),
  end: day.endOf(unit).format('YYYY-MM-DD'),
})

/**
 * Relies on 今日 staying first.
 */
export const today = () => ranges[0]![1]()
