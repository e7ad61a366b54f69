/*
 * Holds the date, numbering and tap helpers to exact results under a fake clock that is set anew
 * for each test. Dates are compared as texts or as milliseconds. The time zone is state that the
 * date functions share, so the one test that changes it also sets it back. The timing tests move
 * the clock by hand and count calls, so nothing really waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as date from './date.ts'
import { useDebounce2, useDebounceAsync, useThrottle } from './hooks.ts'
import { chineseIndex } from './ordinals.ts'
import { seqFormatter } from './sequence.ts'

/**
 * A text with a time but no offset is read in the zone of the machine that runs the tests.
 */
const ms = (text: string) => new Date(text).getTime()
const seconds = (text: string) => ms(text) / 1000
/**
 * Month, day, hour, minute and second are all below ten, so a lost leading zero shows.
 */
const may = '2024-05-01T08:05:09'

// Calls without a date count from this day. It is the 31st, so a month back has to stop at 29
// February.
beforeEach(() => void vi.useFakeTimers({ now: ms('2024-03-31T12:00:00') }))
afterEach(() => void vi.useRealTimers())

test('dates, ordinals and places', () => {
  const cases: [found: unknown, expected: unknown][] = [
    // What a field may hold before it has a date stays as it is.
    ...[date.datetimes, date.datetimes3, date.datetimes4, date.datetimes5, date.yearMonth, date.getFirstDay].flatMap(
      (format): typeof cases => [
        [format(0), ''],
        [format(''), ''],
        [format(undefined), ''],
        [format('请选择'), '请选择'],
        [format('2024-05-17'), '2024-05-17'],
      ],
    ),
    [date.datetimes(seconds(may)), '2024-05-01'],
    [date.datetimes(String(seconds(may))), '2024-05-01'],
    [date.datetimes3(seconds(may)), '2024.05.01'],
    [date.datetime(seconds(may)), '2024-05-01 08:05:09'],
    [date.yearMonth(ms(may)), '2024-05'],
    [date.getFirstDay(new Date(may)), '2024-05-01'],
    [date.datetimes4(new Date(may)), '2024年05月'],
    [date.datetimes5(ms(may)), '202405'],
    // The formatter tells seconds, milliseconds and texts apart by itself.
    ...[seconds(may), String(seconds(may)), ms(may), new Date(may), may].map((value): [string, string] => [
      date.datetime2(value),
      '2024-05-01 08:05:09',
    ]),
    [date.datetimes2('2024-05-01'), '2024-05-01'],
    [date.dateFormatter(ms(may), 'yyyy-mm-dd hh:00'), '2024-05-01 08:00'],
    [date.getWeek(seconds('2024-05-05T23:59:59')), '周日'],
    [date.getWeek(String(seconds('2024-05-06T00:00:00'))), '周一'],
    [date.getCustomDate('2024-02-28', 'next'), '2024-02-29'],
    [date.getCustomDate('2024-01-01', 'prev'), '2023-12-31'],
    [date.getCustomDate('2024-01-01', 'today'), '2024-01-01'],
    [date.getCustomDate('2024-01-01'), undefined],
    [date.getPreNMonthDate(1), '2024-02-29'],
    [date.getPreNMonthDate(1, '2023-03-31'), '2023-02-28'],
    [date.getPreNMonthDate(2, '2024-01-15'), '2023-11-15'],
    [seqFormatter(1, 5), '01'],
    [seqFormatter(3, 120), '003'],
    [seqFormatter(100, 99), '100'],
    [chineseIndex.length, 24],
    [[0, 9, 10, 19, 23].map((index) => chineseIndex[index]).join(), '一,十,十一,二十,二十四'],
  ]
  // Compared as two whole lists, so one run shows every mismatch instead of stopping at the first.
  expect(cases.map(([found]) => found)).toEqual(cases.map(([, expected]) => expected))
})

test('ranges run from the first to the last millisecond', () => {
  const sunday = '2024-03-03'
  const week = date.getCurrentWeekStartTimeAndEndTime(sunday)
  // A week runs from Monday to Sunday: 3 March closes the one that began on 26 February.
  expect(week).toEqual({ startTime: ms('2024-02-26T00:00:00.000'), endTime: ms('2024-03-03T23:59:59.999') })
  expect(date.getCurrentWeekStartTimeAndEndTime('2024-02-26')).toEqual(week)
  expect(date.getCurrentMonthFirst('2024-02-10')).toBe(ms('2024-02-01T00:00:00.000'))
  expect(date.getCurrentMonthLast(new Date('2024-02-10'))).toBe(ms('2024-02-29T23:59:59.999'))
  expect(date.getCurrentYearFirst()).toBe(ms('2024-01-01T00:00:00.000'))
  expect(date.getCurrentYearLast(ms(may))).toBe(ms('2024-12-31T23:59:59.999'))
})

test('a phone elsewhere shows the days and hours of the shop, and means them', () => {
  date.setTimeZone('America/New_York')
  try {
    // The clocks there change on 10 March 2024.
    const evening = Date.UTC(2024, 2, 10, 3, 30)
    expect([date.datetime2(evening), date.datetimes(evening / 1000), date.getWeek(evening / 1000)]).toEqual([
      ...['2024-03-09 22:30:00', '2024-03-09', '周六'],
    ])
    // The days around both clock changes: 10 March has 23 hours there and 3 November 25, so adding
    // 24 hours to a midnight would miss the next one.
    const days = ['2024-01-01', '2024-03-10', '2024-03-11', '2024-11-03', '2024-11-04']
    expect(days.map((day) => date.datetime2(date.momentOf(day)))).toEqual(days.map((day) => `${day} 00:00:00`))
    // Midnight is at 4:00 UTC from this day on, and at 5:00 the day before.
    expect(date.momentOf('2024-03-11')).toBe(Date.UTC(2024, 2, 11, 4))
    expect(date.getCurrentMonthLast(evening)).toBe(Date.UTC(2024, 3, 1, 4) - 1)
    // In UTC it is the 10th already, but there still the 9th, so the next day is the 10th.
    expect(date.getCustomDate(evening, 'next')).toBe('2024-03-10')
    // As the calendars on the screen give it
    expect(date.datetimes2(new Date(2024, 2, 10))).toBe('2024-03-10')
  } finally {
    // In `finally`, so that a failed expectation doesn't leave later tests in the other zone.
    date.setTimeZone('Asia/Shanghai')
  }
})

test('useDebounce2 drops what follows too soon', () => {
  const work = vi.fn()
  const { exec } = useDebounce2(3000)
  // Calls come at 0, 1000 and 3500 ms. The second is dropped and doesn't restart the delay: the
  // third counts from 0, not from 1000, and runs.
  for (const pause of [1000, 2500, 0]) {
    exec(work)
    vi.advanceTimersByTime(pause)
  }
  expect(work).toHaveBeenCalledTimes(2)
})

test('useDebounceAsync runs again once the work has ended, well or not, and 1.5 s have passed', async () => {
  // The first run fails after 100 ms, well within the 1.5 s, and later ones after 5 s, well beyond
  // it, so each of the two conditions is once the one that holds the lock.
  const work = vi.fn(() => new Promise((_, reject) => setTimeout(reject, work.mock.calls.length === 1 ? 100 : 5000)))
  const { execAsync } = useDebounceAsync(work)
  const ended = vi.fn()
  const tapEvery = async (pause: number, times: number) => {
    for (let tap = 0; tap < times; tap++) {
      // Not awaited, since the next taps must come while the work still runs. A dropped tap
      // resolves to `undefined`, so `ended` counts only the runs that failed.
      execAsync().catch(ended)
      // The async variant lets promise callbacks run between timers; the lock is opened in one.
      await vi.advanceTimersByTimeAsync(pause)
    }
  }
  // Taps at 0, 500 and 1000 ms: the work has ended at 100, yet the lock holds until 1500.
  await tapEvery(500, 3)
  expect([work.mock.calls.length, ended.mock.calls.length]).toEqual([1, 1])
  // Taps from 1500 to 5500 ms: the second run lasts until 6500, long after its 1.5 s are over, and
  // the tap after that starts the third.
  await tapEvery(1000, 5)
  expect(work).toHaveBeenCalledTimes(2)
  await tapEvery(0, 1)
  expect(work).toHaveBeenCalledTimes(3)
})

test('useThrottle runs the last call of a burst', () => {
  const search = vi.fn()
  const throttle = useThrottle(500)
  for (const text of ['鱼', '鱼香', '鱼香肉']) {
    throttle(search, text)
    vi.advanceTimersByTime(100)
  }
  // The last call came at 200 ms and the clock stands at 300, so its 500 ms end at 700: 399 more
  // is one short.
  vi.advanceTimersByTime(399)
  expect(search).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(search.mock.calls).toEqual([['鱼香肉']])
})
