import { readFileSync } from 'node:fs'
import { pages } from '../app/pages.ts'

/** What each page is, by its file's first line. Screens that only show how they are meant to look come last. */
const lines = pages.map(({ path }) => {
  const [, line = ''] = /^<!-- (.*) -->/.exec(readFileSync(`app${path}.vue`, 'utf8')) ?? []
  return { text: `${path.slice(1).padEnd(55)}${line}`, fixed: line.startsWith('Fixed screen') }
})
for (const { text } of lines.sort((one, other) => Number(one.fixed) - Number(other.fixed))) console.log(text)
