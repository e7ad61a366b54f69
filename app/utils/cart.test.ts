/*
 * Checks the arithmetic of cart quantities as a table of rule, result and expected value, then the
 * shortage rule for today and for a later day. The results are computed while the table is built,
 * so a call that throws there stops the file, not one row.
 */
import { expect, test } from 'vitest'
import { forLater, held, isShort, stepDown, stepUp, weigh } from './cart.ts'

/**
 * Counted stock: a step up from 0 gives the minimum of 2, and one from 5 would need 6, so it gives
 * undefined.
 */
const portion = { by_weight: 0, minimum: 2, stocks: 5, limited: 1 }
const fish = { by_weight: 1, minimum: 1, stocks: 3.5, limited: 1 }

test.each([
  ['the first is the least quantity', stepUp(portion, 0), 2],
  ['then one more', stepUp(portion, 4), 5],
  ['up to the stock', stepUp(portion, 5), undefined],
  ['also when the stock has fallen since', stepUp(portion, 8), undefined],
  ['what nobody has counted has no end', stepUp({ ...portion, limited: 0 }, 119), 120],
  ['but is sold out where the kitchen says so', stepUp({ ...portion, limited: 0, stocks: 0 }, 0), undefined],
  ['a dish without a least quantity starts at 1', stepUp({ ...portion, minimum: 0 }, 0), 1],
  ['one less', stepDown(portion, 5), 4],
  ['never less than the least quantity', stepDown(portion, 2), 0],
  ['nothing below none', stepDown({ ...portion, minimum: 0 }, 0), 0],
  ['what is weighed starts at 1', stepUp({ ...fish, minimum: 2 }, 0), 1],
  ['grows by whole units', stepUp(fish, 1.25), 2.25],
  ['and goes at once', stepDown(fish, 2.25), 0],
  ['a typed weight has two decimals', weigh('2.456'), 2.46],
  [
    'an empty one is none, a senseless one is told apart',
    ['', ' ', '-1', '1..5', 'x'].map(weigh),
    [0, 0, NaN, NaN, NaN],
  ],
  ['the stock holds it, or not', [held(fish, 3.5), held(fish, 3.51)], [3.5, undefined]],
])('%s', (_rule, result, expected) => expect(result).toEqual(expected))

test('a dish is short when its stock does not give one order', () => {
  // With a minimum of 2, a stock of 1 is short only while the stock is counted; uncounted, it
  // takes 0.
  expect([0, 1, 2].map((stocks) => isShort({ ...portion, stocks }))).toEqual([true, true, false])
  expect([0, 1].map((stocks) => isShort({ ...portion, stocks, limited: 0 }))).toEqual([true, false])
  // Guests of tomorrow take nothing from those of today, but for bottles.
  const soldOut = { ...portion, stocks: 0 }
  // forLater gives the first dish an uncounted stock of 100, while the product keeps its 0 and
  // stays short.
  expect([0, 1].map((is_product) => isShort(forLater({ ...soldOut, is_product })))).toEqual([false, true])
})
