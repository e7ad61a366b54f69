import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { pages } from '#app/pages.ts'
import { shortcutsByName } from './shortcuts.ts'

test('every shortcut has its picture and leads to a page of the app', () => {
  const routes = new Set(pages.map(({ path }) => path))
  const lost = Object.entries(shortcutsByName).filter(
    ([, [picture, to]]) => !existsSync(`app/public/static/${picture}`) || (to && !routes.has(to)),
  )
  expect(lost).toEqual([])
})
