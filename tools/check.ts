import { spawn } from 'node:child_process'

/** Everything that a change has to pass, side by side; or the checks that are named, and the tests whose paths are. */
const everything = {
  // The build writes down what each of the app's components takes.
  types: ['node tools/prepare.js', 'vue-tsc --noEmit'],
  lint: ['eslint --cache --cache-location build/eslint --max-warnings 0 .'],
  format: ['oxfmt --check .'],
  tests: ['vitest run'],
}

const chosen = process.argv.slice(2)
const paths = chosen.filter((word) => !(word in everything))
const checks = Object.entries(everything).filter(
  ([name]) => !chosen.length || chosen.includes(name) || (name === 'tests' && paths.length),
)

const started = Date.now()
const seconds = () => `${((Date.now() - started) / 1000).toFixed(1)} s`

const results = checks.map(async ([name, steps]) => {
  let output = ''
  const passes = async (step: string) => {
    const [command, ...options] = step.split(' ')
    const child = spawn(command!, [...options, ...(name === 'tests' ? paths : [])], {
      env: { ...process.env, FORCE_COLOR: '0' },
    })
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (data) => (output += data))
    return (await new Promise((resolve) => child.on('close', resolve))) === 0
  }
  let passed = true
  for (const step of steps) passed &&= await passes(step)
  if (!passed || name === 'tests') console.log(output.trim())
  console.log(`${passed ? 'passed' : 'FAILED'}: ${name} (${seconds()})`)
  return passed
})

process.exitCode = (await Promise.all(results)).every(Boolean) ? 0 : 1
