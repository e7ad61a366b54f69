// Makes a fresh clone ready: installs the packages, builds the app and, with `--browser`, finds one. Each only when
// something changed. `--packages` leaves it at those.
// Plain JavaScript, since it runs on whatever Node the machine has, before ours is there.
import { spawn, spawnSync } from 'node:child_process'
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { delimiter, join, resolve } from 'node:path'
import { findBrowser } from './browser.js'
import { exchange } from './build/exchange.js'

// The shop's own Node, or where there is none for a machine, that one's: both are `node`.
process.env.PATH = resolve('node_modules/.bin') + delimiter + process.env.PATH

const time = (file) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0
const newest = (path) =>
  statSync(path, { throwIfNoEntry: false })?.isDirectory()
    ? Math.max(time(path), ...readdirSync(path).map((name) => newest(join(path, name))))
    : time(path)

const ownNode = 'node_modules/.bin/node'
const listed = 'node_modules/.package-lock.json'
// Both are written last: what was broken off doesn't count.
const installed = 'node_modules/.installed'
const built = 'build/settings.json'

const sources = ['app', 'contract', 'tools/build', 'vite.config.ts', installed]
// Settings that become part of the app
const wanted = JSON.stringify(
  Object.entries(process.env)
    .filter(([name]) => name.startsWith('VITE_'))
    .sort(),
)

const isOutdated = () => time('package-lock.json') > time(listed)
const lacksPackages = () => isOutdated() || !existsSync(installed)
const version = Number.parseInt(JSON.parse(readFileSync('package.json', 'utf8')).optionalDependencies.node)
/** Of the one that others find by now: an update takes away the one that runs this. */
const ofNode = (what) => spawnSync('node', ['-p', `process.${what}`], { encoding: 'utf8' }).stdout?.trim()
const lacksNode = () => !existsSync(ownNode) && !(Number.parseInt(ofNode('versions.node')) >= version)
const lacksApp = () =>
  !process.argv.includes('--packages') &&
  (Math.max(...sources.map(newest)) > time(built) || readFileSync(built, 'utf8') !== wanted)
const lacksBrowser = () => process.argv.includes('--browser') && !findBrowser()

// Whoever may only read here can start all the same, once somebody else has prepared it.
if (!lacksPackages() && !lacksNode() && !lacksApp() && !lacksBrowser()) process.exit()

// Two starts at once take turns. Whoever has theirs keeps touching this file; where one was killed, it names the program
// that may still be at work.
const turn = 'build/preparing'
function isTaken() {
  try {
    writeFileSync(turn, '', { flag: 'wx' })
    return false
  } catch (error) {
    if (error.code !== 'EEXIST') throw error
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
try {
  mkdirSync('build', { recursive: true })
  while (isTaken()) await new Promise((resolve) => setTimeout(resolve, 200))
} catch (error) {
  console.error(`无法准备 Varnoli（${error.message}），请先用可以写入 ${resolve()} 的账号运行一次 npm start。`)
  process.exit(1)
}
setInterval(() => utimesSync(turn, new Date(), new Date()), 1000).unref()
const passOn = () => rmSync(turn, { force: true })
process.on('exit', passOn)

async function run(command, ...args) {
  const child = spawn(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  writeFileSync(turn, String(child.pid))
  for (const signal of ['SIGINT', 'SIGTERM'])
    process.once(signal, () => {
      // It still clears up: the next start waits until it has gone.
      process.off('exit', passOn)
      child.kill()
      process.exit(1)
    })
  const status = await new Promise((resolve) => child.on('close', resolve).on('error', resolve))
  if (status !== 0) process.exit(1)
}

// Both take their time, and say nothing by themselves.
if (lacksPackages()) console.log('正在安装程序包，需要一两分钟…')
if (isOutdated()) await run('npm', 'ci', '--loglevel=error')
if (lacksNode()) {
  // npm leaves it out where the download fails, too: the next start tries again.
  rmSync(listed, { force: true })
  console.error(`没有装上 Node.js ${version}：请检查网络后重试，或先自行安装 Node.js ${version} 或更新版本。`)
  process.exit(1)
}
if (lacksPackages()) {
  // npm leaves out what asks for a newer Node than the machine's. By now ours is there, and it brings the rest.
  await run('npm', 'install', '--no-save', '--loglevel=error')
  // Only the download has failed, and the machine's does as well: the service knows it by this name, and may read only here.
  if (process.platform === 'linux' && !existsSync(ownNode)) copyFileSync(ofNode('execPath'), ownNode)
  writeFileSync(installed, '')
}

if (lacksApp()) {
  console.log('正在生成手机应用…')
  // What is changed while the app is being built isn't in it.
  const begun = Date.now()
  // Tests have another one, with which phones would get the libraries as they are for developers.
  process.env.NODE_ENV = 'production'
  await run('node', 'node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn')
  const lastBegun = time(built)
  rmSync(built, { force: true })
  exchange('build/next', 'build/app', { begun, lastBegun })
  writeFileSync(built, wanted)
  utimesSync(built, begun / 1000, begun / 1000)
}

if (lacksBrowser()) {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    console.error('The browser tests need Chromium: install it, or name it in CHROMIUM.')
    process.exit(1)
  }
  await run('apt-get', 'update', '-qq')
  await run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', 'chromium', 'fonts-noto-cjk')
}
