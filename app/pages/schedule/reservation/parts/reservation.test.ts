/*
 * Checks that `bodyOf` adds the title only to a name that lacks one, and drops trailing spaces.
 */
import { expect, test } from 'vitest'
import { bodyOf, emptyReservation } from './reservation.ts'

test('guests are addressed once, however their name was typed', () => {
  const names = ['周', '周女士', '周女士 '].map(
    (name) => bodyOf({ ...emptyReservation(), name, title: '女士' }, 1).name,
  )
  expect(names).toEqual(['周女士', '周女士', '周女士'])
})
