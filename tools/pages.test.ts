/*
 * Compares the listed page paths with the .vue files on disk, in any order, without `parts`
 * folders.
 */
import { globSync } from 'node:fs'
import { expect, test } from 'vitest'
import { pages } from '../app/pages.ts'

test('the list of pages names every file, and no other', () => {
  const files = globSync('app/pages/**/*.vue', { exclude: ['**/parts/**'] })
  expect(pages.map(({ path }) => `app${path}.vue`).sort()).toEqual(files.sort())
})
