import { existsSync } from 'node:fs'
import { pages } from '../app/pages.ts'

/** The pages that are registered and not built yet. */
const missing = pages.filter(({ path }) => !existsSync(`app${path}.vue`))
for (const { path, title } of missing) console.log(path.slice(1), title)
console.log(`${pages.length - missing.length} of ${pages.length} pages are built.`)
