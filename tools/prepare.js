// Makes a fresh clone ready: installs the packages, builds the app, finds a browser. Each only when something changed.
// Plain JavaScript, since it runs on whatever Node the machine has, before ours is there.
import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { findBrowser } from './browser.js'

const time = (file) => (existsSync(file) ? statSync(file).mtimeMs : 0)
const newest = (path) =>
  existsSync(path) && statSync(path).isDirectory()
    ? Math.max(time(path), ...readdirSync(path).map((name) => newest(join(path, name))))
    : time(path)

// Two starts at once take turns. Whoever has theirs keeps touching this file; where one was killed, it names the program
// that may still be at work.
const turn = 'build/preparing'
function isTaken() {
  try {
    writeFileSync(turn, '', { flag: 'wx' })
    return false
  } catch {
    const touched = time(turn)
    const silent = (seconds) => touched > 0 && Date.now() - touched > seconds * 1000
    if (silent(60) || (silent(5) && !runs(readFileSync(turn, 'utf8')))) rmSync(turn, { force: true })
    return true
  }
}
function runs(pid) {
  try {
    return pid !== '' && process.kill(Number(pid), 0)
  } catch {
    return false
  }
}
mkdirSync('build', { recursive: true })
while (isTaken()) await new Promise((resolve) => setTimeout(resolve, 200))
setInterval(() => utimesSync(turn, new Date(), new Date()), 1000).unref()
process.on('exit', () => rmSync(turn, { force: true }))

async function run(command, ...args) {
  const child = spawn(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  writeFileSync(turn, String(child.pid))
  for (const signal of ['SIGINT', 'SIGTERM'])
    process.once(signal, () => {
      child.kill()
      process.exit(1)
    })
  const status = await new Promise((resolve) => child.on('close', resolve).on('error', resolve))
  if (status !== 0) process.exit(1)
}

const installed = 'node_modules/.package-lock.json'
if (newest('package-lock.json') > time(installed)) {
  await run('npm', 'ci', '--loglevel=error')
  utimesSync(installed, new Date(), new Date())
}

const sources = ['app', 'contract', 'tools/build', 'vite.config.ts', installed]
// Settings that become part of the app
const wanted = JSON.stringify(
  Object.entries(process.env)
    .filter(([name]) => name.startsWith('VITE_'))
    .sort(),
)
// Written last: a build that was broken off doesn't count.
const built = 'build/settings.json'
if (Math.max(...sources.map(newest)) > time(built) || readFileSync(built, 'utf8') !== wanted) {
  rmSync(built, { force: true })
  await run('node_modules/.bin/node', 'node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn')
  writeFileSync(built, wanted)
}

if (process.argv.includes('--browser') && !findBrowser()) {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    console.error('The browser tests need Chromium: install it, or name it in CHROMIUM.')
    process.exit(1)
  }
  await run('apt-get', 'update', '-qq')
  await run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', 'chromium', 'fonts-noto-cjk')
}
