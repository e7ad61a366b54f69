import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import dayjs, { type Dayjs } from 'dayjs'
import { settings } from '../server/settings.ts'

/**
 * Finds the days on which a new shop doesn't start, or with `--tests` the moments at which tests fail:
 * `npm run days -- --tests "2027-12-31 23:59:55" server/calls/salary.test.ts test/pay.test.ts`. Without days it starts on
 * those of the next three years, and runs the tests at the moments that are hardest on them.
 */
process.env.TZ = settings.timeZone

const wanted = process.argv.slice(2)
const given = wanted.filter((word) => /^\d{4}-/.test(word))
const files = wanted.filter((word) => word.includes('.test.'))
// Vitest keeps all cores busy by itself.
const [attempt, sideBySide, usual] = wanted.includes('--tests')
  ? ([test, 1, hardest] as const)
  : ([start, 3, nextYears] as const)
const moments = given.length ? given.map((day) => dayjs(day)) : usual()

/**
 * An ordinary night on which few guests have sat down since midnight; a day and a month that have just begun, one that ends,
 * a year that ends meanwhile, and one whose first hour it is.
 */
function hardest() {
  const tonight = dayjs().endOf('day')
  const next = dayjs().startOf('month').add(1, 'month')
  return [
    tonight.add(40, 'minutes'),
    tonight.add(70, 'minutes'),
    next.minute(5),
    next.date(3).hour(10),
    next.endOf('month').startOf('day').hour(23).minute(30),
    dayjs().endOf('year').startOf('day').hour(23).minute(58),
    dayjs().endOf('year').add(30, 'minutes'),
  ]
}

/**
 * Each month's first and last day, 29 February among them, at hours that change, and some days in between. Of a year it is
 * the first hour, whose guests came in the last one.
 */
function nextYears() {
  const edges = ['00:00:01', '23:59:55', '11:00', '23:58', '00:05', '18:30', '09:00']
  const month = dayjs().startOf('month')
  return Array.from({ length: 37 }, (_, index) => month.add(index, 'months'))
    .flatMap((first) => [first, first.add(6 + ((first.month() * 5) % 20), 'days'), first.endOf('month')])
    .map((day, index) => {
      const date = day.format('YYYY-MM-DD')
      return dayjs(`${date} ${date.endsWith('-01-01') ? '00:30' : edges[index % edges.length]}`)
    })
}

/** What was said until the program ended, or until it said what was waited for. */
function run(at: Dayjs, options: string[], env: Record<string, string>, until?: RegExp) {
  const ahead = String(at.valueOf() - Date.now())
  const clock = `--import=${new URL('days/preload.ts', import.meta.url).href}`
  const child = spawn(process.execPath, options, {
    env: { ...process.env, NO_COLOR: '1', ...env, CLOCK_AHEAD: ahead, NODE_OPTIONS: clock },
  })
  return new Promise<{ passed: boolean; said: string }>((resolve) => {
    let said = ''
    let passed = false
    for (const stream of [child.stdout, child.stderr])
      stream.on('data', (text) => {
        said += text
        if (!until?.test(said)) return
        passed = true
        child.kill()
      })
    child.on('close', (code) => resolve({ passed: passed || code === 0, said }))
  })
}

async function start(at: Dayjs) {
  const data = mkdtempSync(join(tmpdir(), 'varnoli-days-'))
  const { passed, said } = await run(at, ['server/main.ts'], { DATA: data, PORT: '0', HOST: '127.0.0.1' }, /\/app\//)
  rmSync(data, { recursive: true })
  return { passed, faults: said.match(/^(\w*Error|Refusal)?: .*$|^.*。$/gm) ?? [said] }
}

async function test(at: Dayjs) {
  const { passed, said } = await run(at, ['node_modules/vitest/vitest.mjs', 'run', ...files], {})
  return { passed, faults: [...new Set(said.match(/^ *FAIL .*\n.*$/gm) ?? [said])] }
}

let failed = 0
const waiting = [...moments]
async function walk() {
  for (let at = waiting.shift(); at; at = waiting.shift()) {
    const { passed, faults } = await attempt(at)
    const day = at.format('YYYY-MM-DD HH:mm:ss')
    if (passed) console.log(`${day} passed`)
    else console.log(`${day} FAILED`, faults.join('\n  '))
    if (!passed) failed++
  }
}
await Promise.all(Array.from({ length: sideBySide }, walk))
console.log(`${failed} of ${moments.length} days failed`)
process.exitCode = failed ? 1 : 0
