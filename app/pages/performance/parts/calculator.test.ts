/*
 * Checks how `businessFor` splits the business needed for an income into tiers, each with its
 * turnover and what that earns in yuan.
 */
import { expect, test } from 'vitest'
import type { TierText } from '#contract/performance.ts'
import { businessFor } from './calculator.ts'

const tier = (aim: number, bonus: number, ratio: 0 | 1 = 1): TierText => ({ aim, bonus, ratio })
const rising = [tier(0, 5), tier(10_000, 8)]

// Rows hold title, tiers, share in percent, income and expected steps. For 1000 at full share,
// 10,000 at 5% brings 500, and the other 500 needs 6250 at 8%.
test.for([
  [
    'through two tiers',
    rising,
    100,
    1000,
    [
      [10_000, 500],
      [6250, 500],
    ],
  ],
  [
    'with a share of it',
    rising,
    40,
    1000,
    [
      [10_000, 200],
      [25_000, 800],
    ],
  ],
  ['the first tier is enough', rising, 100, 300, [[6000, 300]]],
  ['only what lies above the first target', [tier(3000, 5)], 100, 100, [[2000, 100]]],
  [
    'a sum comes with its target',
    [tier(0, 1), tier(10_000, 200, 0)],
    100,
    250,
    [
      [10_000, 100],
      [0, 200],
    ],
  ],
  ['more than the rule ever brings', [tier(100, 2, 0)], 100, 50, undefined],
  ['no share', rising, 0, 50, undefined],
] as const)('%s', ([, tiers, share, income, steps]) => {
  const found = businessFor([...tiers], share, income)
  // Earnings are rounded to cents before comparing; an undefined result passes through as it is.
  expect(found?.map(({ total, aim }) => [total, Number(aim.toFixed(2))])).toEqual(steps)
})
