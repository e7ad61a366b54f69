import { readFileSync } from 'node:fs'
import { pages } from '../app/pages.ts'

/** What each page is, by its file's first line. */
for (const { path } of pages) {
  const [, line] = /^<!-- (.*) -->/.exec(readFileSync(`app${path}.vue`, 'utf8')) ?? []
  console.log(`${path.slice(1).padEnd(52)}${line}`)
}
