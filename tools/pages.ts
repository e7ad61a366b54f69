import { existsSync, readFileSync } from 'node:fs'
import { pages } from '../app/pages.ts'

/** What each page is, by its file's first line, and which ones are not built yet. */
const lines = pages.map(({ path, title }) => {
  const file = `app${path}.vue`
  const line = existsSync(file) && readFileSync(file, 'utf8').match(/^<!-- (.*) -->/)?.[1]
  return { route: path.slice(1), title, line }
})
const built = lines.filter(({ line }) => line)
for (const { route, line } of built) console.log(`${route.padEnd(52)}${line}`)
console.log('\nNot built yet:')
for (const { route, title, line } of lines) if (!line) console.log(route, title)
console.log(`\n${built.length} of ${pages.length} pages are built.`)
