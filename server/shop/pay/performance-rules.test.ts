/*
 * Checks what payOf pays for a total, tier by tier, and then for one person's share of a station.
 * Totals and pay are written in yuan or pieces and become hundredths only at the call.
 */
import { expect, test } from 'vitest'
import { ruleMeasure, tierPay } from '#contract/codes.ts'
import { payOf, type Tier } from '#contract/rules/pay-tiers.ts'

/** As people type them: yuan, per cent, dishes and guests. */
const tier = (aim: number, bonus: number, ratio: Tier['ratio'] = tierPay.percentage) => ({
  aim: aim * 100,
  bonus: bonus * 100,
  ratio,
})
const { amount, dishes, guests } = ruleMeasure
const { sum } = tierPay

/**
 * The higher threshold stands first, so 11,000 comes out right only if the tiers are put in order:
 * 5% of 6999.5, then 8% of 1000.
 */
const rising = [tier(10_000, 8), tier(3000.5, 5)]
/**
 * From 10,000 to 20,000 no percentage runs, so 21,000 adds only 2% of its last 1000.
 */
const bonuses = [tier(0, 1), tier(10_000, 200, sum), tier(20_000, 2)]
const perPiece = [tier(10, 2, sum), tier(20, 3, sum)]

test.for([
  ['below the first threshold', amount, rising, 3000.5, 0],
  ['in the first band', amount, rising, 4000.5, 50],
  ['each band at its own percentage, in numeric order', amount, rising, 11_000, 349.98 + 80],
  ['to the fen', amount, [tier(0, 2.5)], 33.33, 0.83],
  ['a sum is paid once, at its threshold', amount, bonuses, 10_000, 100 + 200],
  ['… and not before it', amount, bonuses, 9999.99, 100],
  ['… and stays when the next tier begins', amount, bonuses, 21_000, 100 + 200 + 20],
  ['nothing for nothing', amount, [tier(0, 100, sum)], 0, 0],
  ['dishes one by one, also weighed ones', dishes, perPiece, 20.5, 20 + 1.5],
  ['guests one by one', guests, perPiece, 25, 20 + 15],
] as const)('%s', ([, type, tiers, total, pay]) => {
  expect(payOf({ type, tiers }, total * 100)).toBe(Math.round(pay * 100))
})

test('one of a station’s people gets their share', () => {
  // The share is in hundredths of a percent: 4000 is 40%, which makes 17,199 fen.
  expect(payOf({ type: amount, tiers: rising }, 1_100_000, 4000)).toBe(Math.round(42_998 * 0.4))
})
