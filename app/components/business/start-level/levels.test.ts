/*
 * Checks the table of levels at its borders, and how a total finds its level.
 */
import { expect, test } from 'vitest'
import { levelOf, pointsLevels } from './levels.ts'

test('every total has its level', () => {
  expect(pointsLevels).toHaveLength(11)
  expect(pointsLevels.map(({ score }) => score).slice(-3)).toEqual(['6001-7500', '7501-9000', '9000以上'])
  // Between 300 and 301 the lower level holds; text is read up to its first non-digit, and an
  // empty one gives NaN, which reaches no level.
  const cases = {
    '-1': undefined,
    '': undefined,
    0: '1级',
    300.5: '1级',
    301: '2级',
    1500: '5级',
    1501: '6级',
    '650分': '3级',
    9000: '10级',
    9000.5: '11级',
  }
  for (const [points, level] of Object.entries(cases)) expect([points, levelOf(points)?.name]).toEqual([points, level])
})
