/*
 * Collects the shortcuts whose file is missing, so a failure names them. The paths are relative to
 * the folder that holds `app`.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { shortcutsByName } from './shortcuts.ts'

test('every shortcut has its picture and leads to a page of the app', () => {
  const lost = Object.entries(shortcutsByName).filter(
    ([, [picture, to]]) => !existsSync(`app/public/static/${picture}`) || (to && !existsSync(`app${to}.vue`)),
  )
  expect(lost).toEqual([])
})
