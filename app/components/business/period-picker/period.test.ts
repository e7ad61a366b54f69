import { expect, test } from 'vitest'
import { coverageOf, daysOf, dayWith, stepPeriod } from './period.ts'

test.each([
  [0, '2026-03-15', ['2026-03-15', '2026-03-15']],
  // A Sunday
  [1, '2026-03-15', ['2026-03-09', '2026-03-15']],
  [2, '2024-02-10', ['2024-02-01', '2024-02-29']],
  [3, '2024-02-10', ['2024-01-01', '2024-12-31']],
] as const)('a period of kind %i around %s', (type, day, days) => expect(daysOf({ type, day })).toEqual(days))

test.each([
  [0, '2026-12-26', '2026-12-26'],
  [1, '2026-12-26', '12月21日至26日'],
  [1, '2026-12-02', '11月30日至12月6日'],
  [1, '2026-01-01', '12月29日至1月4日'],
  [2, '2026-12-26', '12月1日至26日'],
  [2, '2026-11-26', '11月'],
  [2, '2025-12-26', '2025年12月'],
  [3, '2026-12-26', '1月1日至12月26日'],
  [3, '2025-12-26', '2025年'],
] as const)('on 26 December the period of kind %i around %s is %s', (type, day, name) =>
  expect(coverageOf({ type, day }, '2026-12-26').join('')).toBe(name),
)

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
