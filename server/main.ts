import { accessSync, chmodSync, constants, mkdirSync, rmSync } from 'node:fs'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { serve, type ServerType } from '@hono/node-server'
import { addresses, isLocal } from './addresses.ts'
import { shopServer } from './app.ts'
import { certificate } from './certificate.ts'
import { lock } from './db/lock.ts'
import { inWords, isFull } from './disk.ts'
import { makeShop } from './first-start.ts'
import { listeners } from './listeners.ts'
import { tellTimes } from './log.ts'
import { settings } from './settings.ts'
import { endContests } from './shop/contests/ending.ts'
import { releaseMissed } from './shop/dining/reservations.ts'
import { sendNotices } from './shop/payments/notices.ts'
import { handOut } from './shop/people/access.ts'
import { lookAfterPrinters, stopPrinters } from './shop/printers/queue.ts'
import { unknownNames, withoutPrinter } from './shop/printers/printers.ts'
import { catchUp, closeFailed } from './shop/payments/collecting.ts'
import { updateOpenBills } from './shop/payments/open-bills.ts'
import { quit, refuse, Refusal } from './shop/refusal.ts'
import { openShop } from './shop/shop.ts'

const { data, host, port } = settings

const notHere = `HOST=${host} 不是这台电脑的地址，请填 0.0.0.0，或者不设置`
/** What keeps a server from listening, by the system's code. */
const faults: Record<string, string> = {
  EADDRINUSE: `端口 ${port} 已被占用，可以用 PORT 指定其他端口`,
  EACCES: `没有权限使用端口 ${port}，请用 PORT 指定1024以上的端口`,
  EADDRNOTAVAIL: notHere,
  ENOTFOUND: notHere,
  EAI_AGAIN: notHere,
}

async function start() {
  const pictures = folder('pictures')
  const held = lock(data)
  // Whatever was still being sent when the server was killed
  rmSync(join(data, 'sending'), { recursive: true, force: true })
  const sending = folder('sending')
  // Phones give the camera, the clipboard and a key store only to secure pages, so the network gets HTTPS.
  const secure = isLocal ? {} : { createServer, serverOptions: await certificate(settings) }
  // The port is taken first: the password of a new shop is printed once, and has to be of use then.
  const answers = Promise.withResolvers<Fetch>()
  const server = await listen(async (...call) => (await answers.promise)(...call), secure)
  const shop = openShop(join(data, 'shop.db'), listeners)
  await makeShop(shop)
  if (settings.tryPayments) console.log('正在试用收款：扫码和二维码都是模拟的，不会真的收到钱。')
  // An update brought pages and buttons that this shop doesn't know yet.
  shop.transaction(() => handOut(shop))
  shop.transaction(() => updateOpenBills(shop))

  answers.resolve(shopServer(shop, { app: join(import.meta.dirname, '../build/app'), pictures, sending }).fetch)
  tellTimes()
  const { port } = server.address() as AddressInfo
  for (const address of addresses(port)) console.log(`Varnoli 已启动：${address}/app/`)

  for (const name of unknownNames(shop)) console.log(`PRINTERS：没有叫“${name}”的档口或店铺`)
  for (const names of withoutPrinter(shop)) console.log(`PRINTERS：${names}没有打印机`)
  every(10, () => lookAfterPrinters(shop))
  every(5, () => catchUp(shop))
  every(60, () => closeFailed(shop))
  every(5, () => sendNotices(shop))
  shop.transaction(() => releaseMissed(shop, 0))
  every(60, () => shop.transaction(() => releaseMissed(shop)))
  every(60, () => shop.transaction(() => endContests(shop)))
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.once(signal, () =>
      stop(server, async () => {
        await stopPrinters(shop)
        shop.close()
        held.close()
      }),
    )
}

type Fetch = ReturnType<typeof shopServer>['fetch']

/** Takes the port. Who calls before there is a shop waits for it. */
const listen = (fetch: Fetch, secure: object) =>
  new Promise<ServerType>((resolve, reject) => {
    const server = serve({ fetch, port, hostname: host, ...secure }, () => resolve(server))
    server.on('error', (error: NodeJS.ErrnoException) => {
      const fault = faults[error.code!]
      reject(fault ? new Refusal(fault) : error)
    })
  })

/** A folder of the shop's data, made if need be. */
function folder(name: string) {
  const path = join(data, name)
  try {
    mkdirSync(path, { recursive: true })
    for (const each of [data, path]) accessSync(each, constants.W_OK)
    // Identity cards are among them.
    chmodSync(path, 0o700)
    return path
  } catch (error) {
    if (isFull(error)) throw error
    const { path } = error as NodeJS.ErrnoException
    return refuse(`无法写入 ${path}，请检查文件夹权限，或用 DATA 指定其他文件夹`)
  }
}

/** Begins at once: much may have come due while no server ran. Work that fails waits for its next turn. */
function every(seconds: number, work: () => unknown) {
  const attempt = () => void Promise.resolve().then(work).catch(console.error)
  attempt()
  setInterval(attempt, seconds * 1000).unref()
}

/** What phones have asked for is still answered, unless it takes too long. */
function stop(server: ServerType, close: () => Promise<void>) {
  server.close(async () => {
    await close()
    process.exit()
  })
  if ('closeAllConnections' in server) setTimeout(() => server.closeAllConnections(), 2000)
}

await start().catch((error) => quit(inWords(error, data)))
