/*
 * Feeds offers of both activity types to `generosity` and compares its exact words; an empty
 * string means that there is nothing to ask about.
 */
import { expect, test } from 'vitest'
import { activityType } from '#contract/codes.ts'
import { blankOffer, generosity } from './offer.ts'

const { gift, meal } = activityType
const fixed = { double_recharge: '0' } as const
const ofBill = { double_recharge: '1' } as const

// The limit is strict and counted per recharge: 0.5 times the bill takes 50, so giving 60 exceeds
// 25. A discount of 12 reads as 1.2折, and counts only for gifts.
test.for([
  [gift, { pay_sum: '50', gift_sum: '500' }, '充50送500'],
  [gift, { pay_sum: '500', gift_sum: '50' }, ''],
  [gift, { pay_sum: '9', gift_sum: '10', offset_sum: '1' }, '充9送10'],
  [gift, { pay_sum: '500', discount: '12' }, '此后余额用餐1.2折'],
  [gift, { pay_sum: '500', discount: '88' }, ''],
  [gift, { pay_sum: '', gift_sum: '500' }, ''],
  [meal, { ...fixed, pay_sum: '5', offset_sum: '60', gift_sum: '' }, '充5当餐立减60'],
  [meal, { ...fixed, pay_sum: '500', offset_sum: '60' }, ''],
  [meal, { ...ofBill, times: '0.5', offset_ratio: '60' }, '充0.5倍餐费减60%'],
  [meal, { ...ofBill, times: '1', offset_ratio: '90' }, '充1倍餐费减90%'],
  [meal, { ...ofBill, times: '2', offset_ratio: '20', discount: '12' }, ''],
  [meal, { ...ofBill, times: '5', offset_ratio: '100' }, ''],
] as const)('an offer far out of the ordinary is asked about: %j', ([type, offer, words]) => {
  // Fields that a row leaves out stay blank and count as 0.
  expect(generosity(type, { ...blankOffer(), ...offer })).toBe(words)
})
