import { expect, test } from 'vitest'
import { partsOf } from './amounts.ts'

test.each([
  ['1234567.89', '1|234|567|.89'],
  ['￥-4744.00', '￥|-|4|744|.00'],
  ['¥1500 起', '¥|1|500| 起'],
  ['充值5000元', '充值|5|000|元'],
  ['0.00', '0|.00'],
  ['10000000004', '10000000004'],
  ['2026-12-25 18:24', '2026-12-25 18:24'],
  ['终止：2026.11.30', '终止：2026.11.30'],
  ['', ''],
])('%s is drawn as %s, and stays the same text', (text, drawn) => {
  const parts = partsOf(text).map(({ text }) => text)
  expect(parts.join('|')).toBe(drawn)
  expect(parts.join('')).toBe(text)
})
