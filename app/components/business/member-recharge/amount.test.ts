/*
 * Checks what a member pays for an activity, alone or with the rest of the meal's bill.
 */
import { activityType } from '#contract/codes.ts'
import { expect, test } from 'vitest'
import { amountOf } from './amount.ts'

/**
 * Excludes dish 3, which is the third price in a row of the table.
 */
const plain = { balance_pay_sum: 0, exclude_dishes: [3] }
/** What a bill is made of: dishes of these prices, the second never cheaper */
const dishes = (...amounts: number[]) =>
  amounts.map((amount, place) => ({ id: place + 1, amount, discountable: Number(place !== 1) }))

/**
 * With checkout, a bill of 200 gives 500 + (200 − 50) = 650.00; one of 20 leaves no rest to add.
 */
const fixed = { type: activityType.meal, double_recharge: 0, pay_sum: 500, offset_sum: 50, ...plain }
/**
 * Here pay_sum multiplies the bill and offset_sum is a percentage: if only 50 of 200 counts, 2 ×
 * 50 + (200 − 5) = 295.00.
 */
const twice = { type: activityType.meal, double_recharge: 1, pay_sum: 2, offset_sum: 10, ...plain }

// After the name come activity, bill, checkout and expected amount; without dish prices, the whole
// bill is one discountable dish.
test.for([
  ['a gift on top costs what it says', { ...fixed, type: activityType.gift }, 200, true, '500'],
  ['a fixed sum, whatever the bill', fixed, 186.5, false, '500'],
  ['a fixed sum and the rest of the bill', fixed, 200, true, '650.00'],
  ['a bill that the offer covers', fixed, 20, true, '500.00'],
  ['a part of what may be discounted', twice, 200, true, '295.00', [50, 150]],
  ['a dish that has no part in the offer', twice, 200, true, '295.00', [50, 75, 75]],
  ['a bill of nothing else', fixed, 80, true, '580.00', [0, 0, 80]],
  ['a rest that the balance pays', { ...fixed, balance_pay_sum: 600 }, 200, true, '500.00'],
  ['times the bill', twice, 186.5, false, '373.00'],
  ['times the bill and the rest of it', { ...twice, balance_pay_sum: 150 }, 200, true, '430.00'],
  ['half a fen counts as one', { ...twice, pay_sum: 1.5 }, 10.01, false, '15.02'],
] as const)('%s', ([, activity, bill, checkout, amount, parts = [bill]]) => {
  expect(amountOf(activity, bill, dishes(...parts), checkout)).toBe(amount)
})
