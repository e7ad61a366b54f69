// Makes a fresh clone ready: installs the packages, builds the app, finds a browser. Each only when something changed.
// Plain JavaScript, since it runs on whatever Node the machine has, before ours is there.
import { spawnSync } from 'node:child_process'
import { existsSync, readdirSync, readFileSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { findBrowser } from './browser.js'

const time = (file) => (existsSync(file) ? statSync(file).mtimeMs : 0)
const newest = (path) =>
  existsSync(path) && statSync(path).isDirectory()
    ? Math.max(time(path), ...readdirSync(path).map((name) => newest(join(path, name))))
    : time(path)

function run(command, ...args) {
  const { status } = spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  if (status !== 0) process.exit(status ?? 1)
}

const installed = 'node_modules/.package-lock.json'
if (newest('package-lock.json') > time(installed)) {
  run('npm', 'ci', '--loglevel=error')
  utimesSync(installed, new Date(), new Date())
}

const built = 'build/app/index.html'
const sources = ['app', 'contract', 'tools/build', 'vite.config.ts', installed]
// Settings that become part of the app
const wanted = JSON.stringify(
  Object.entries(process.env)
    .filter(([name]) => name.startsWith('VITE_'))
    .sort(),
)
const builtWith = 'build/settings.json'
const settings = existsSync(builtWith) ? readFileSync(builtWith, 'utf8') : '[]'
if (Math.max(...sources.map(newest)) > time(built) || settings !== wanted) {
  run('node_modules/.bin/node', 'node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn')
  writeFileSync(builtWith, wanted)
}

if (process.argv.includes('--browser') && !findBrowser()) {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    console.error('The browser tests need Chromium: install it, or name it in CHROMIUM.')
    process.exit(1)
  }
  run('apt-get', 'update', '-qq')
  run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', 'chromium', 'fonts-noto-cjk')
}
