/*
 * Replays key presses through `pressed` and checks finished texts with `isAmount`.
 */
import { expect, test } from 'vitest'
import { isAmount, pressed } from './amount.ts'

test('keys make an amount, with one point and never a bare one', () => {
  // Starts from empty text, so '.5' becomes '0.5' and '1.2.3' loses its second point.
  const type = (keys: string) => [...keys].reduce(pressed, '')
  expect(['.5', '1.2.3', '0', '..'].map(type)).toEqual(['0.5', '1.23', '0', '0.'])
  expect(['0', '7', '120', '3.5', '0.25', '0.00', '12.34'].filter((typed) => !isAmount(typed))).toEqual([])
  expect(['', '05', '1.', '0.', '12.345'].filter(isAmount)).toEqual([])
})
