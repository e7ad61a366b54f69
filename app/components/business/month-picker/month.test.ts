import { expect, test, vi } from 'vitest'
import { momentOf, yearMonth } from '#app/utils/date.ts'
import { monthBeside } from './month.ts'

test.each([
  // Today, the month that is shown, the chip, and the month that it opens
  ['2027-01-20', '2027-01', 12, '2026-12'],
  ['2027-01-20', '2026-12', 1, '2027-01'],
  ['2027-01-20', '2026-12', 7, '2026-07'],
  ['2027-01-20', '2025-03', 12, '2025-12'],
  ['2026-12-31', '2026-12', 1, '2026-01'],
  ['2026-12-31', '2026-12', 11, '2026-11'],
])('on %s, beside %s, “%i月” opens %s', (today, shown, chip, opened) => {
  vi.setSystemTime(`${today} 12:00`)
  expect(yearMonth(monthBeside(momentOf(`${shown}-15`) / 1000, chip - 1))).toBe(opened)
})
