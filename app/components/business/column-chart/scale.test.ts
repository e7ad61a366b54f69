/*
 * Pins down the rounding of the chart's axis and labels with worked figures.
 */
import { expect, test } from 'vitest'
import { divisionsOf, partName, short } from './scale.ts'

test('an axis ends above its highest column, in even parts', () => {
  expect(divisionsOf(0)).toEqual([0, 1, 2, 3, 4, 5])
  // A fifth of 137 is 27.4; in tens, 2.5 falls short and 3 reaches it, so each part is 30.
  expect(divisionsOf(137)).toEqual([0, 30, 60, 90, 120, 150])
  expect(divisionsOf(9385)).toEqual([0, 2000, 4000, 6000, 8000, 10000])
})

test('figures and parts of a period fit over and under a column', () => {
  expect([0, 980, 12.54, 12_345.6, 3_500_000].map(short)).toEqual(['0', '980', '12.5', '1.2万', '350万'])
  expect(['18', '20260304', '202612'].map(partName)).toEqual(['18时', '3.4', '12月'])
})
