import { expect, test } from 'vitest'
import { daysOf, dayWith, stepPeriod } from './period.ts'

test.each([
  [0, '2026-03-15', ['2026-03-15', '2026-03-15']],
  // A Sunday
  [1, '2026-03-15', ['2026-03-09', '2026-03-15']],
  [2, '2024-02-10', ['2024-02-01', '2024-02-29']],
  [3, '2024-02-10', ['2024-01-01', '2024-12-31']],
] as const)('a period of kind %i around %s', (type, day, days) => expect(daysOf({ type, day })).toEqual(days))

test('a step keeps the day where the next month has it', () => {
  expect(stepPeriod({ type: 2, day: '2024-01-31' }, 1).day).toBe('2024-02-29')
  expect(stepPeriod({ type: 1, day: '2024-01-01' }, -1).day).toBe('2023-12-25')
})

test.each([
  [['2026', '02'], '2026-03-31', '2026-02-28'],
  [['2026', '12'], '2025-12-31', '2026-12-26'],
  [['2014'], '2026-03-31', '2015-01-01'],
  [['2026', '02', '03'], '2026-03-31', '2026-02-03'],
])('with %j turned, %s becomes %s', (turned, day, expected) =>
  expect(dayWith(turned, day, ['2015-01-01', '2026-12-26'])).toBe(expected),
)
