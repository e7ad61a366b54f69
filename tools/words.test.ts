/*
 * Holds docs/words.md to the code: backticked names in its table rows must exist in the way their
 * column demands, then backticked paths anywhere in it must exist. Paths are relative to the
 * working directory.
 */
import { existsSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

test('the map of words leads to what there is', () => {
  const tables = readFileSync('server/db/tables.sql', 'utf8')
  /** What a column of the map names, by the place where it has to be */
  const places: ((name: string) => boolean)[] = [
    (page) => existsSync(`app/pages/${page}.vue`) || existsSync(`app/pages/${page}`),
    (area) => ['contract', 'app/api', 'server/calls'].every((folder) => existsSync(`${folder}/${area}.ts`)),
    (rule) => existsSync(`server/shop/${rule}`) || existsSync(rule),
    (table) => new RegExp(`create (table|view) ${table}\\b`).test(tables),
  ]
  const map = readFileSync('docs/words.md', 'utf8')
  const rows = map.matchAll(/^\| [^|-].*\|$/gm)
  // Splitting leaves an empty string before the first bar, so slice(3, 7) takes the third to sixth
  // cells; the fourth cell gets column 1, the area check.
  const lost = [...rows].flatMap(([row]) =>
    row
      .split('|')
      .slice(3, 7)
      .flatMap((cell, column) => [...cell.matchAll(/`(.+?)`/g)].filter(([, name = '']) => !places[column]!(name))),
  )
  expect(lost.map(([, name]) => name)).toEqual([])
  const named = [...map.matchAll(/`(.+?)`/g)].map(([, name = '']) => name)
  // Names without one of these folders in front, such as bare table names, are passed over here.
  const files = named.filter((name) => /^(app|contract|server|test|tools)\//.test(name))
  expect(files.filter((file) => !existsSync(file))).toEqual([])
})
