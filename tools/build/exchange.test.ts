/*
 * Brings seven builds into one folder, each by a child process, and reads that folder all the
 * while. The exchange works synchronously, so only from another process can reads fall in the
 * middle of it.
 */
import { spawn } from 'node:child_process'
import { mkdirSync, mkdtempSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

const exchange = new URL('exchange.js', import.meta.url).href

test('phones find every file whole while the shop gets a new build, and those of the last five', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'builds-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const [next, app] = [join(folder, 'next'), join(folder, 'app')]
  const read = (name: string) => readFileSync(join(app, name), 'utf8')

  for (let build = 1; build <= 7; build++) {
    mkdirSync(join(next, 'assets'), { recursive: true })
    // Large enough to be caught half written
    writeFileSync(join(next, 'index.html'), `${build}`.repeat(3_000_000))
    // Each build brings this name again, so it takes the newest time and outlives its first build.
    writeFileSync(join(next, 'assets/same.js'), 'same')
    for (let part = 0; part < 200; part++) writeFileSync(join(next, `assets/${build}-${part}.js`), 'whole')

    const times = { begun: build * 1000, lastBegun: (build - 1) * 1000 }
    const work = `(await import('${exchange}')).exchange('${next}', '${app}', ${JSON.stringify(times)})`
    const child = spawn(process.execPath, ['--input-type=module', '-e', work], { stdio: 'inherit' })
    let done = false
    child.on('exit', () => (done = true))
    while (!done) {
      await new Promise(setImmediate)
      // Until the first build has arrived there may be nothing to read.
      if (build === 1) continue
      const document = read('index.html')
      expect(document.length).toBe(3_000_000)
      // The first digit tells whose document it is. That build's last part must be there already,
      // since documents are moved last.
      expect([read('assets/same.js'), read(`assets/${document[0]}-199.js`)]).toEqual(['same', 'whole'])
    }
    expect(read('index.html')[0]).toBe(String(build))
  }
  // `3-17.js` counts as `3`, while `same.js` has no dash and stays whole.
  const kept = new Set(readdirSync(join(app, 'assets')).map((name) => name.split('-')[0]))
  expect([...kept].sort()).toEqual(['3', '4', '5', '6', '7', 'same.js'])
})
