import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { seed } from './db/seed/index.ts'
import { hashPassword } from './shop/passwords.ts'
import { openShop } from './shop/shop.ts'
import { sign } from './testing.ts'

interface Session {
  token: string
  secret: string
}

/** Starts the server as `npm start` does, on a free port; gives its address and what kills it without warning. */
async function start(data: string, env = {}) {
  const child = spawn(process.execPath, ['server/main.ts'], { env: { ...process.env, DATA: data, PORT: '0', ...env } })
  let printed = ''
  const address = await new Promise<string>((resolve, reject) => {
    child.stdout.on('data', (text) => {
      printed += text
      const url = /(https?:\/\/\S+)\/app\//.exec(printed)
      if (url) resolve(url[1]!)
    })
    child.stderr.on('data', (text) => (printed += text))
    child.on('exit', () => reject(new Error(printed)))
  })
  const kill = () => new Promise((resolve) => child.on('exit', resolve).kill('SIGKILL'))
  return { address, kill }
}

async function post(address: string, path: string, body: object, session?: Session) {
  const headers = { Authorization: session ? sign(path, session) : '' }
  const response = await fetch(`${address}/api/${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
  return (await response.json()) as { code: number; data: Session }
}

test('whatever was answered is still there after the server was killed', { timeout: 60_000 }, async () => {
  const data = mkdtempSync(join(tmpdir(), 'varnoli-'))
  const shop = openShop(join(data, 'shop.db'), [])
  seed(shop, await hashPassword('secret1'), { withHistory: false })
  shop.close()

  const answered: Session[] = []
  for (let round = 0; round < 4; round++) {
    const { address, kill } = await start(data)
    const { data: login } = await post(address, 'login/login/', { phone: 'laoban', password: 'secret1' })
    const enter = async () => {
      for (;;) {
        const { code, data } = await post(address, 'login/enter/', { token: login.token, store_id: 1 })
        if (code === 0) answered.push(data)
      }
    }
    const phones = Promise.allSettled([enter(), enter(), enter()])
    // Killed in the middle of its work, however slow this machine is.
    do await new Promise((resolve) => setTimeout(resolve, 20 + 30 * round))
    while (answered.length < 6 * (round + 1))
    await kill()
    await phones
  }

  const { address, kill } = await start(data)
  for (const session of answered) expect((await post(address, 'user/getuser/', {}, session)).code).toBe(0)
  await kill()
  rmSync(data, { recursive: true })
})
