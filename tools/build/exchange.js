import { mkdirSync, readdirSync, renameSync, rmSync, statSync, utimesSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'

const time = (file) => statSync(file).mtimeMs
const mark = (file, at) => utimesSync(file, at / 1000, at / 1000)
const filesIn = (folder) =>
  readdirSync(folder, { withFileTypes: true }).flatMap((entry) =>
    entry.isDirectory() ? filesIn(join(folder, entry.name)) : join(folder, entry.name),
  )
const isDocument = (file) => /\.html(\.|$)/.test(file)

/**
 * Brings a build to where phones are served from meanwhile. Those that have the app open go on with their version: no file
 * is ever missing or half there, and what the last five builds had stays. All files of a build have its time.
 */
export function exchange(next, app, { begun, lastBegun }) {
  mkdirSync(app, { recursive: true })
  // Earlier versions gave each file a time of its own.
  for (const file of filesIn(app)) if (time(file) > lastBegun) mark(file, lastBegun)

  // Documents name the other files, and so come last.
  for (const file of filesIn(next).sort((a, b) => isDocument(a) - isDocument(b))) {
    const place = join(app, relative(next, file))
    mark(file, begun)
    mkdirSync(dirname(place), { recursive: true })
    renameSync(file, place)
  }
  const builds = [...new Set(filesIn(app).map(time))].sort((a, b) => b - a)
  for (const file of filesIn(app)) if (builds.indexOf(time(file)) >= 5) rmSync(file)
}
