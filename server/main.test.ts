/*
 * Runs the real server and the backup tool as child processes on throwaway folders, and checks
 * what is left when they are killed, stopped, started twice or short of room. Most tests fill a
 * folder with makeShop, start a server on it, talk to it over HTTP and end it; then they read the
 * folder directly or through a server started again. The output of a process is the only sign of
 * its progress: launch lets a test wait for it, and start takes from it the address that post
 * needs.
 */
import { execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { copyFileSync, mkdirSync, mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import { expect, test as base } from 'vitest'
import { seed } from './db/seed/index.ts'
import { hashPassword } from './shop/passwords.ts'
import { openShop } from './shop/shop.ts'
import { receiptPrinter } from './testing/printer.ts'
import { sign } from './testing.ts'

interface Session {
  token: string
  secret: string
}

/** A folder of its own for each test. They run side by side, since they mostly wait for servers. */
const test = base.extend<{ data: string }>({
  data: async ({}, use) => {
    const data = mkdtempSync(join(tmpdir(), 'varnoli-'))
    // The folder goes as soon as the test is over, so a test waits for its servers to end before
    // it returns.
    await use(data)
    rmSync(data, { recursive: true })
  },
})

/**
 * Made in this process before any launch, so that the server finds a shop and doesn't spend time
 * on making one. The password is the one that the tests log in with.
 */
async function makeShop(data: string) {
  const shop = openShop(join(data, 'shop.db'), [])
  seed(shop, await hashPassword('secret1'), { withHistory: false })
  shop.close()
}

/** Starts the server as `npm start` does, on a free port. */
function launch(data: string, settings: Record<string, string> = {}) {
  // The given settings come last, so that a test can replace the port too.
  const env = { ...process.env, DATA: data, PORT: '0', DEMO_PASSWORD: 'secret1', ...settings }
  const child = spawn(process.execPath, ['server/main.ts'], { env })
  const ended = new Promise((resolve) => child.on('close', resolve))
  let printed = ''
  /** Waits until the server has printed this; fails with all that it said if it ends before. */
  const says = (pattern: RegExp) =>
    new Promise<string>((resolve, reject) => {
      // Gives the first group of the pattern, or an empty text if it has none.
      const look = () => pattern.test(printed) && resolve(pattern.exec(printed)![1] ?? '')
      for (const stream of [child.stdout, child.stderr])
        stream.on('data', (text) => {
          // Gathered, since a chunk may end in the middle of what is looked for.
          printed += text
          look()
        })
      // Without effect once the pattern was found, because a settled promise stays as it is.
      void ended.then(() => reject(new Error(printed)))
    })
  // Resolves when the process has ended and its output is closed. SIGKILL leaves the server no
  // chance to tidy up; tests of an orderly stop pass SIGTERM.
  const kill = (signal: NodeJS.Signals = 'SIGKILL') => (child.kill(signal), ended)
  return { says, kill }
}

async function start(data: string, settings = {}) {
  const { says, kill } = launch(data, settings)
  return { address: await says(/(https?:\/\/\S+)\/app\//), kill }
}

async function post(address: string, path: string, body: object, session?: Session) {
  const headers = { Authorization: session ? sign(path, session) : '' }
  const response = await fetch(`${address}/api/${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
  return (await response.json()) as { code: number; data: Session }
}

/** Three phones that enter the store again and again until the server is gone, and the sessions that they were given. */
async function enterForEver(address: string, answered: Session[]) {
  const { data: login } = await post(address, 'login/login/', { phone: 'laoban', password: 'secret1' })
  const enter = async () => {
    for (;;) {
      const { code, data } = await post(address, 'login/enter/', { token: login.token, store_id: 1 })
      // Only an answer that arrived whole counts as a promise of the server.
      if (code === 0) answered.push(data)
    }
  }
  // The loops have no end of their own: each stops when a request fails because the server is
  // gone, which is why rejections are accepted here.
  const phones = Promise.allSettled([enter(), enter(), enter()])
  // Handed over behind a function: if the promise itself were returned, awaiting enterForEver
  // would last until the server is gone.
  return { gone: () => phones }
}

test.concurrent('whatever was answered is still there after the server was killed', async ({ data }) => {
  await makeShop(data)
  const answered: Session[] = []
  // All rounds use the same folder. The pauses are 20, 50, 80 and 110 ms, repeated until 6, 12, 18
  // and 24 sessions have been answered in total.
  for (let round = 0; round < 4; round++) {
    const { address, kill } = await start(data)
    const { gone } = await enterForEver(address, answered)
    // Killed in the middle of its work, however slow this machine is.
    do await sleep(20 + 30 * round)
    while (answered.length < 6 * (round + 1))
    await kill()
    // An answer may still be on its way through the loops after the kill; the list is complete
    // only now.
    await gone()
  }

  const { address, kill } = await start(data)
  for (const session of answered) expect((await post(address, 'user/getuser/', {}, session)).code).toBe(0)
  await kill()
})

test.concurrent('a server that is killed while it prints loses no ticket, and prints none twice without saying so', async ({
  data,
  expect,
}) => {
  await makeShop(data)
  // The printer gets a wrapper around this variable, so that each round can put its own function
  // here.
  let cut = () => {}
  const printer = receiptPrinter(() => cut())
  await printer.plugIn()
  const settings = { PRINTERS: `127.0.0.1:${printer.port}` }
  const ordered: string[] = []
  for (let round = 0; round < 4; round++) {
    const { address, kill } = await start(data, settings)
    const { data: login } = await post(address, 'login/login/', { phone: 'fuwuyuan', password: 'secret1' })
    const { data: session } = await post(address, 'login/enter/', { token: login.token, store_id: 1 })
    const ask = async (path: string, body: object) => {
      const { code, data } = await post(address, path, body, session)
      // Path and data are compared along with the code, so that a failure shows which call was
      // refused and why.
      expect({ path, code, data }).toMatchObject({ code: 0 })
      return data as never
    }
    const [table] = (await ask('table/', { status: 0 })) as { id: number }[]
    const { order_sn } = (await ask('table/open/', { id: table!.id, number: 2 })) as { order_sn: string }
    const dish = { id: 1, num: 1 }
    const printed = new Promise<void>((resolve) => (cut = resolve))
    for (const number of [1, 2, 3]) {
      // Different for each of the twelve orders, so that a sheet can be traced to its order.
      const remark = `第${round}桌第${number}份`
      await ask('order/order/', { order_sn, dishes: [{ ...dish, remark: [remark] }] })
      ordered.push(remark)
    }
    // Rounds 0 and 2 kill right after the last order was answered, rounds 1 and 3 only after the
    // printer has called back.
    if (round % 2) await printed
    await kill()
  }
  // Nothing is ordered from this last server: what it prints was left over by those before it.
  const { kill } = await start(data, settings)
  const sheetsOf = (remark: string) =>
    printer.sheets.map((rows) => rows.map(({ text }) => text).join('')).filter((text) => text.includes(remark))
  for (const remark of ordered) {
    // Polled, since the server goes on printing after it has told its address.
    await expect.poll(() => sheetsOf(remark).length).toBeGreaterThan(0)
    // The first sheet may be an ordinary one, but each further sheet with the same remark must say
    // 重打.
    expect(
      sheetsOf(remark)
        .slice(1)
        .filter((text) => !text.includes('重打')),
    ).toEqual([])
  }
  await kill('SIGTERM')
  await printer.pullOut()
})

test.concurrent('a backup made while people work is whole, and a server that stops leaves one file', async ({
  data,
}) => {
  await makeShop(data)
  const answered: Session[] = []
  const { address, kill } = await start(data)
  const { gone } = await enterForEver(address, answered)

  /** Of this file alone, without what may lie beside it. */
  const sessionsIn = (file: string) => {
    // SQLite looks for a write-ahead log by the name of the database. Beside copy.db there is
    // none, so rows that were only in the log of the original would be missing.
    const copy = join(data, 'copy.db')
    copyFileSync(file, copy)
    const db = new DatabaseSync(copy)
    const rows = db.prepare('select token from sessions').all()
    db.close()
    return rows.map(({ token }) => token)
  }
  const tokens = () => answered.map(({ token }) => token)
  for (let round = 0; round < 3; round++) {
    // Noted before the backup begins: sessions answered while it runs may be in it or not, but
    // these must be.
    const before = tokens()
    const backup = [process.execPath, ['tools/backup.ts', join(data, `backup ${round}`)]] as const
    const { stdout } = await promisify(execFile)(...backup, { env: { ...process.env, DATA: data } })
    // The tool's output ends with the folder of the backup, after a full-width colon.
    expect(sessionsIn(join(stdout.trim().split('：').at(-1)!, 'shop.db'))).toEqual(expect.arrayContaining(before))
  }
  await kill('SIGTERM')
  await gone()
  // After an orderly stop the database file alone must hold every session, including the last ones
  // answered.
  expect(sessionsIn(join(data, 'shop.db'))).toEqual(expect.arrayContaining(tokens()))
})

test.concurrent('nobody else on this machine reads the shop or its pictures, older ones neither', async ({ data }) => {
  await makeShop(data)
  for (const name of ['pictures', 'sending']) mkdirSync(join(data, name), { mode: 0o755 })
  // Half an identity card, from a server that was killed
  writeFileSync(join(data, 'sending', 'a'), 'a')
  const { kill } = await start(data)
  // The mask keeps the rights of group and others: 755 would leave 055, while 700 leaves 0.
  for (const name of ['shop.db', 'pictures', 'sending']) expect(statSync(join(data, name)).mode & 0o077).toBe(0)
  expect(readdirSync(join(data, 'sending'))).toEqual([])
  await kill()
})

test.concurrent('a first start that is killed leaves nothing behind; of two at once, one leaves it to the other', async ({
  data,
}) => {
  const { says, kill } = launch(data)
  // The accounts are printed before the demo is seeded, so the kill half a second later is aimed
  // at the work that follows.
  await says(/新同事/)
  await sleep(500)
  await kill()
  // Anything that it had left behind would be in the way of this.
  await makeShop(data)

  const both = [launch(data), launch(data)]
  const results = await Promise.allSettled(both.map(({ says }) => says(/(https?:\/\/\S+)\/app\//)))
  await Promise.all(both.map(({ kill }) => kill()))
  // Sorted, because either of the two may come first.
  expect(results.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  const refused = results.find(({ status }) => status === 'rejected')
  // The error carries all that the loser printed, so this also shows that it said nothing else.
  expect(refused).toMatchObject({ reason: new Error(`${data} 中的门店已经启动，或正在启动。\n`) })
})

test.concurrent('where the port is taken no restaurant is made, whose password nobody would see again', async ({
  data,
}) => {
  const other = createServer().listen(0, '127.0.0.1')
  await once(other, 'listening')
  const port = String((other.address() as AddressInfo).port)
  // The pattern would match an address, but the server ends first. Its whole output must be the
  // one sentence about the port, hence no password was shown.
  const refused = launch(data, { OWNER: '13900001111', PORT: port }).says(/(https?:.*)/)
  await expect(refused).rejects.toThrow(new Error(`端口 ${port} 已被占用，可以用 PORT 指定其他端口。\n`))
  other.close()
  const { says, kill } = launch(data, { OWNER: '13900001111' })
  // A password is printed only while the folder has no shop, so this proves that the refused start
  // made none. The pattern spans several lines.
  expect(await says(/密码 (\d{8})[^]*已启动/)).toMatch(/\d/)
  await kill()
})

test.concurrent('a backup for which there is no room leaves nothing, and says why in a sentence', async ({ data }) => {
  await makeShop(data)
  const copies = join(data, 'copies')
  // No file may grow beyond 100 kB.
  const limited = `trap '' XFSZ; ulimit -f 100; exec "${process.execPath}" tools/backup.ts "${copies}"`
  // With the signal ignored, a write beyond the limit fails with an error that the tool can
  // report, instead of ending the process.
  const backup = promisify(execFile)('bash', ['-c', limited], { env: { ...process.env, DATA: data } })
  await expect(backup).rejects.toMatchObject({
    code: 1,
    stderr: expect.stringMatching(/^\S+ 读写出错，请检查磁盘。\n$/),
  })
  // The folder for the copies may stay, but no half-made backup in it.
  expect(readdirSync(copies)).toEqual([])
})
