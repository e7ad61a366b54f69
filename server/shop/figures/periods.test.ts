/*
 * Checks the calendar arithmetic of periods against a clock that stands still, without a shop or a
 * database. What `periodOf` returns is handed on to `periodBefore` and `partsOf`, with the same
 * `now` for both steps, since that decides whether a period still runs. Times are read and written
 * in the local zone, which the last test changes for each of its rows.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { growth, partsOf, periodBefore, periodOf, type KnownPeriod, type Period } from './periods.ts'

/**
 * The text is parsed anew whenever `now` is called, so it follows the zone set at that moment.
 */
const at = (time: string) => ({ now: () => dayjs(time).unix() })
const days = ({ from, to }: Period) => [from, to].map((time) => dayjs.unix(time).format('YYYY-MM-DD HH'))
/**
 * `next` is the day after the last one, as a period ends where it no longer holds.
 */
const range = (first: string, next: string) => [`${first} 00`, `${next} 00`]

test.each([
  // Sunday belongs to the week that began the Monday before.
  [{ type: 1, day: '2026-03-15' }, '2026-03-15', range('2026-03-09', '2026-03-16')],
  [{ type: 0, day: '2026-03-01', step: -1 }, '2026-02-28', range('2026-02-28', '2026-03-01')],
  [{ type: 2, day: '2024-01-31', step: 1 }, '2024-02-29', range('2024-02-01', '2024-03-01')],
  [{ type: 3, day: '2024-02-29', step: -1 }, '2023-02-28', range('2023-01-01', '2024-01-01')],
  [{ type: 4, day: '2026-3-5', end: '2026-03-06' }, '2026-03-05', range('2026-03-05', '2026-03-07')],
  [{ type: 0 }, '2026-12-25', range('2026-12-25', '2026-12-26')],
] as const)('%o', (asked, date, expected) => {
  const period = periodOf(at('2026-12-25 18:30'), asked)
  expect([period.date, days(period)]).toEqual([date, expected])
})

test('growth is against the period before, and of a running one against as much of it', () => {
  const before = (now: string, type: KnownPeriod['kind'], day: string) =>
    days(periodBefore(at(now), periodOf(at(now), { type, day })))
  expect(before('2026-04-30 12:00', 0, '2026-03-15')).toEqual(range('2026-03-08', '2026-03-09'))
  expect(before('2026-03-15 12:00', 0, '2026-03-15')).toEqual(['2026-03-08 00', '2026-03-08 12'])
  // The day asked for only picks the month. Nine and a half days of March have passed, so February
  // counts up to noon of the 10th.
  expect(before('2026-03-10 12:00', 2, '2026-03-15')).toEqual(['2026-02-01 00', '2026-02-10 12'])
  const some = { type: 4, day: '2026-03-09', end: '2026-03-10' } as const
  const noon = at('2026-03-10 12:00')
  // The range began 36 hours ago, and so do the two days before it count for 36 hours.
  expect(days(periodBefore(noon, periodOf(noon, some)))).toEqual(['2026-03-07 00', '2026-03-08 12'])
  // Three days longer than February
  expect(before('2026-03-30 12:00', 2, '2026-03-15')).toEqual(range('2026-02-01', '2026-03-01'))
  expect([growth(0, 0), growth(5, 0), growth(-5, 0), growth(3, 2), growth(0, 8)]).toEqual([0, 100, -100, 50, -100])
})

test('a chart has parts that sort in time, up to now', () => {
  const keys = (type: KnownPeriod['kind'], day: string, end = '') => {
    const parts = partsOf(at('2026-03-10 12:30'), periodOf(at('2026-03-10 12:30'), { type, day, end }))
    return [parts.length, parts[0]?.key, parts.at(-1)?.key]
  }
  // The hour that has just begun gets a part too: 0 to 12 make 13.
  expect(keys(0, '2026-03-10')).toEqual([13, '0', '12'])
  expect(keys(1, '2026-01-01')).toEqual([7, '20251229', '20260104'])
  expect(keys(2, '2026-03-10')).toEqual([10, '20260301', '20260310'])
  expect(keys(3, '2025-03-10')).toEqual([12, '202501', '202512'])
  // These 77 days are more than the 62 that are shown day by day, so they become months, the first
  // and the last of them cut short.
  expect(keys(4, '2025-12-15', '2026-03-01')).toEqual([4, '202512', '202603'])
  // A month that hasn't begun has no parts at all.
  expect(keys(2, '2026-04-10')).toEqual([0, undefined, undefined])
})

test.each([
  // 2:00 comes twice, or never; half past one comes twice; midnight comes twice, or never; a day that never was.
  ['Asia/Shanghai', '1990-09-16', 24, 25],
  ['Europe/Berlin', '2027-10-31', 24, 25],
  ['Europe/Berlin', '2027-03-28', 23, 23],
  ['Australia/Lord_Howe', '2027-04-04', 24, 24.5],
  ['America/Havana', '2027-11-07', 24, 25],
  ['America/Sao_Paulo', '2018-02-17', 24, 25],
  ['America/Sao_Paulo', '2018-11-04', 23, 23],
  ['Pacific/Apia', '2011-12-29', 24, 24],
])('in %s %s has %i hours in a chart, which last %f', (zone, day, count, hours) => {
  const home = process.env.TZ
  process.env.TZ = zone
  try {
    // Later than all the days above, so that no part is cut off by the present.
    const now = at('2030-01-01')
    const period = periodOf(now, { type: 0, day })
    const parts = partsOf(now, period)
    expect([parts.length, (period.to - period.from) / 3600]).toEqual([count, hours])
    // Each part ends where the next begins, and the last with the period: no second is lost or
    // counted twice, even if a part lasts two hours.
    expect([parts[0]!.from, ...parts.map(({ to }) => to)]).toEqual([...parts.map(({ from }) => from), period.to])
    const month = periodOf(now, { type: 2, day })
    expect(partsOf(now, month).at(-1)!.to).toBe(month.to)
  } finally {
    process.env.TZ = home
  }
})
