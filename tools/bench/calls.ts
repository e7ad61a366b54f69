import { mkdtempSync, rmSync } from 'node:fs'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { listeners } from '../../server/listeners.ts'
import { openShop } from '../../server/shop/shop.ts'
import { seed } from '../../server/db/seed/index.ts'
import { sign } from '../../server/testing.ts'

const phones = 50
const session = { token: 'bench', secret: 'bench' }

/** How many calls the server answers in a second, beside the least that could read the same from the same database. */
export async function calls() {
  const folder = mkdtempSync(join(tmpdir(), 'varnoli-'))
  const file = join(folder, 'shop.db')
  const shop = openShop(file, listeners)
  seed(shop, '', { withHistory: false })
  shop.sql
    .run`insert into sessions (token, secret, account_id, store_id, create_time) values ('bench', 'bench', 1, 1, 0)`
  const { order_sn } = shop.sql.get<{ order_sn: string }>`
    select order_sn from orders join order_lines on order_id = orders.id
    where store_id = 1 group by orders.id order by count(*) desc limit 1`!
  shop.close()

  const [app, least] = await Promise.all(['shop', 'bare'].map((kind) => startServer(kind, file)))
  const measured: Record<string, object> = {}
  for (const [name, path, body] of [
    ['the smallest', 'area/index/', {}],
    ['an order', 'order/view/', { order_sn }],
  ] as const) {
    const request = (root: string) => {
      const sent = JSON.stringify(body)
      return [
        `POST ${root}${path} HTTP/1.1`,
        'Host: localhost',
        'Content-Type: application/json',
        'Accept-Encoding: gzip, deflate, br',
        `Authorization: ${sign(path, session)}`,
        'Request-Id: bench',
        `Content-Length: ${sent.length}\r\n\r\n${sent}`,
      ].join('\r\n')
    }
    // In turns, since a machine is busier at one time than at another.
    let [ours, most] = [0, 0]
    for (let round = 0; round < 3; round++) {
      ours = Math.max(ours, await rate(app!.port, request('/api/')))
      most = Math.max(most, await rate(least!.port, request('/')))
    }
    measured[`calls a second: ${name}`] = { app: ours, floor: most, ratio: (most / ours).toFixed(1) }
  }
  await Promise.all([app!.worker.terminate(), least!.worker.terminate()])
  rmSync(folder, { recursive: true })
  return measured
}

async function startServer(kind: string, file: string) {
  const worker = new Worker(new URL('servers.ts', import.meta.url), { workerData: { kind, file } })
  const port = await new Promise<number>((resolve, reject) => worker.once('message', resolve).once('error', reject))
  return { worker, port }
}

/** Phones that ask again as soon as they have their answer, for a second. */
async function rate(port: number, request: string) {
  const seconds = 1.5
  let answered = 0
  const end = performance.now() + seconds * 1000
  await Promise.all(
    Array.from(
      { length: phones },
      () =>
        new Promise<void>((resolve, reject) => {
          const socket = connect(port, '127.0.0.1', () => socket.write(request))
          let received = ''
          socket.setEncoding('latin1').on('error', reject)
          socket.on('data', (data) => {
            received += data
            if (!isWhole(received)) return
            if (!received.startsWith('HTTP/1.1 200')) reject(new Error(received))
            answered++
            received = ''
            if (performance.now() < end) socket.write(request)
            else socket.end(resolve)
          })
        }),
    ),
  )
  return Math.round(answered / seconds)
}

function isWhole(answer: string) {
  const head = answer.indexOf('\r\n\r\n')
  if (head < 0) return false
  const length = /content-length: (\d+)/i.exec(answer.slice(0, head))
  return length ? answer.length >= head + 4 + Number(length[1]) : answer.endsWith('0\r\n\r\n')
}
