import { spawn } from 'node:child_process'

/** Everything that a change has to pass, side by side; or the tests alone whose paths are named. */
const chosen = process.argv.slice(2)
const everything = {
  types: ['vue-tsc', '--noEmit'],
  lint: ['eslint', '--cache', '--cache-location', 'build/eslint', '--max-warnings', '0', '.'],
  format: ['oxfmt', '--check', '.'],
  tests: ['vitest', 'run'],
}

const checks = chosen.length ? { tests: [...everything.tests, ...chosen] } : everything

const started = Date.now()
const seconds = () => `${((Date.now() - started) / 1000).toFixed(1)} s`

const results = Object.entries(checks).map(async ([name, [command, ...options]]) => {
  const child = spawn(`node_modules/.bin/${command}`, options, { env: { ...process.env, FORCE_COLOR: '0' } })
  let output = ''
  child.stdout.on('data', (data) => (output += data))
  child.stderr.on('data', (data) => (output += data))
  const passed = (await new Promise((resolve) => child.on('close', resolve))) === 0
  if (!passed || name === 'tests') console.log(output.trim())
  console.log(`${passed ? 'passed' : 'FAILED'}: ${name} (${seconds()})`)
  return passed
})

process.exitCode = (await Promise.all(results)).every(Boolean) ? 0 : 1
