import { randomInt } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { createServer } from 'node:https'
import { join } from 'node:path'
import { serve, type ServerType } from '@hono/node-server'
import { addresses, isLocal } from './addresses.ts'
import { shopServer } from './app.ts'
import { certificate } from './certificate.ts'
import { lock } from './db/lock.ts'
import { isEmpty, seed } from './db/seed/index.ts'
import { people } from './db/seed/people.ts'
import { listeners } from './listeners.ts'
import { settings } from './settings.ts'
import { endContests } from './shop/contests/contests.ts'
import { releaseMissed } from './shop/dining/reservations.ts'
import { handOut } from './shop/people/access.ts'
import { hashPassword } from './shop/passwords.ts'
import { catchUp } from './shop/payments/collecting.ts'
import { Refusal } from './shop/refusal.ts'
import { openShop, type Shop } from './shop/shop.ts'

const { data, host, port } = settings

async function start() {
  const pictures = join(data, 'pictures')
  mkdirSync(pictures, { recursive: true })
  const held = lock(data)
  const shop = openShop(join(data, 'shop.db'), listeners)
  if (isEmpty(shop)) await makeDemo(shop)
  // An update brought pages and buttons that this shop doesn't know yet.
  shop.transaction(() => handOut(shop))

  // Phones give the camera, the clipboard and a key store only to secure pages, so the network gets HTTPS.
  const secure = isLocal ? {} : { createServer, serverOptions: await certificate(settings) }
  const { fetch } = shopServer(shop, { app: join(import.meta.dirname, '../build/app'), pictures })
  const server = serve({ fetch, port, hostname: host, ...secure }, ({ port }) => {
    for (const address of addresses(port)) console.log(`Varnoli 已启动：${address}/app/`)
  })
  server.on('error', (error: NodeJS.ErrnoException) => {
    if (error.code !== 'EADDRINUSE') throw error
    console.error(`端口 ${port} 已被占用，可以用 PORT 指定其他端口。`)
    process.exit(1)
  })

  every(5, () => catchUp(shop))
  every(60, () => shop.transaction(() => releaseMissed(shop)))
  every(60, () => shop.transaction(() => endContests(shop)))
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.once(signal, () =>
      stop(server, () => {
        shop.close()
        held.close()
      }),
    )
}

async function makeDemo(shop: Shop) {
  console.log('正在准备演示门店…')
  const password = settings.demoPassword ?? String(randomInt(1e7, 1e8))
  // Said first: a shop that was made, but whose password nobody saw, would be lost.
  console.log(`演示账号（密码均为 ${password}，仅显示这一次）：`)
  for (const { name, username, position } of people.slice(0, 9))
    console.log(`  ${username.padEnd(12)} ${position ?? '新同事，尚无职位'} ${name}`)
  seed(shop, await hashPassword(password))
}

/** Work that fails waits for its next turn. */
const every = (seconds: number, work: () => unknown) =>
  setInterval(() => void Promise.resolve().then(work).catch(console.error), seconds * 1000).unref()

/** What phones have asked for is still answered, unless it takes too long. */
function stop(server: ServerType, close: () => void) {
  server.close(() => {
    close()
    process.exit()
  })
  if ('closeAllConnections' in server) setTimeout(() => server.closeAllConnections(), 2000)
}

await start().catch((error) => {
  if (!(error instanceof Refusal)) throw error
  console.error(`${error.message}。`)
  process.exit(1)
})
