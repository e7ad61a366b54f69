/*
 * Answers HTTP in a worker thread over the database file named in workerData, either with the
 * whole shop server or with two bare routes that just query and send, the floor for calls.ts.
 */
import { DatabaseSync } from 'node:sqlite'
import { parentPort, workerData } from 'node:worker_threads'
import { serve } from '@hono/node-server'
import { Hono } from 'hono'
import { shopServer } from '../../server/app.ts'
import { listeners } from '../../server/listeners.ts'
import { openShop } from '../../server/shop/shop.ts'

const { kind, file } = workerData as { kind: 'shop' | 'bare'; file: string }

/** Reads what is asked for and sends it, with no session, right, check or transaction around it. */
function bare() {
  const db = new DatabaseSync(file)
  const areas = db.prepare('select id, name from areas where store_id = ?')
  const order = db.prepare('select * from orders where order_sn = ?')
  const lines = db.prepare('select * from order_lines where order_id = ?')
  const app = new Hono()
  app.post('/area/index/', async (c) => {
    // The body is read although nothing in it is used, so that the floor pays for parsing, too.
    await c.req.json()
    return c.json({ code: 0, data: areas.all(1) })
  })
  app.post('/order/view/', async (c) => {
    const { order_sn } = await c.req.json<{ order_sn: string }>()
    const found = order.get(order_sn) as { id: number }
    return c.json({ code: 0, data: { ...found, dishes: lines.all(found.id) } })
  })
  return app
}

const { fetch } = kind === 'bare' ? bare() : shopServer(openShop(file, listeners), { app: '', pictures: '' })
// Port 0 lets the system pick a free one; the message with its number is what startServer waits
// for.
serve({ fetch, port: 0, hostname: '127.0.0.1' }, ({ port }) => parentPort!.postMessage(port))
