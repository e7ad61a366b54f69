/*
 * Splits texts into the parts they are drawn in, and checks that joining these gives back the same
 * text.
 */
import { expect, test } from 'vitest'
import { partsOf } from './amounts.ts'

// A bar marks each border between parts. 32300 has no sign, decimals or unit and stays whole;
// ￥2.3.28 has a sign, but two points are no amount.
test.each([
  ['1234567.89', '1|234|567|.89'],
  ['￥-4744.00', '￥|-|4|744|.00'],
  ['¥1500 起', '¥|1|500| 起'],
  ['充值5000元', '充值|5|000|元'],
  ['0.00', '0|.00'],
  ['10000000004', '10000000004'],
  ['2026-12-25 18:24', '2026-12-25| 18:24'],
  ['终止：2026.11.30', '终止：|2026.11.30'],
  ['订单 20261225066300', '订单 |20261225066300'],
  ['32300', '32300'],
  ['共 1500.', '共 1500.'],
  ['版本 2.3.28', '版本 2.3.28'],
  ['￥2.3.28', '￥|2.3.28'],
  ['', ''],
])('%s is drawn as %s, and stays the same text', (text, drawn) => {
  const parts = partsOf(text).map(({ text }) => text)
  expect(parts.join('|')).toBe(drawn)
  expect(parts.join('')).toBe(text)
})

test('whoever knows that a number is money has whole yuan drawn like all others', () => {
  const drawn = (text: string) => partsOf(text, true).map(({ text }) => text)
  expect(['32300', '-1500', '12.5', '-'].map(drawn)).toEqual([['32', '300'], ['-', '1', '500'], ['12', '.5'], ['-']])
})
