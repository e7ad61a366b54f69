import { hash } from 'node:crypto'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { Hono, type Context, type MiddlewareHandler } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import type { ZodObject } from 'zod'
import { calls, type Path } from '#contract/index.ts'
import type { ApiReply } from '#contract/reply.ts'
import { callerOf } from './addresses.ts'
import { check, parse } from './body.ts'
import { type Handler } from './call.ts'
import { Refusal } from './shop/refusal.ts'
import { handlers } from './calls/index.ts'
import { complete } from './changes.ts'
import { diskFull, isFull } from './disk.ts'
import { logFault } from './log.ts'
import { answerOnce, firstAnswer, type Answer } from './repeats.ts'
import { signedBy, trimPath, type Signed } from './sessions.ts'
import { ensureMay } from './shop/people/access.ts'
import type { Shop } from './shop/shop.ts'

const kilobyte = 1024
const byPath = new Map(Object.keys(calls).map((path) => [trimPath(path), path as Path]))

/** All that happens around every handler: the session, the right, the body, one transaction, the envelope. */
export function api(shop: Shop) {
  const app = new Hono()
  const pathOf = (c: Context) => trimPath(c.req.path.replace(/^\/api\//, ''))
  const signerOf = (c: Context) => signedBy(shop, c.req.header('Authorization') ?? '', pathOf(c))
  // To read a large body takes its time, and before a login anybody in the wifi can send one. What says how long it is
  // waits unread until the session is known.
  app.use((c, next) => {
    const call = byPath.get(pathOf(c))
    const isStaffs = call && handlers[call].right !== 'anyone' && (c.req.header('Content-Length') || signerOf(c))
    return (isStaffs ? forStaff : forAnyone)(c, next)
  })

  app.post('/*', (c) => {
    const call = byPath.get(pathOf(c))
    return call ? answerCall(c, call, signerOf(c), shop) : c.json(refused('应用版本过旧，请重新打开'), 404)
  })
  app.onError((error, c) => {
    if (error instanceof Refusal) return c.json({ ...refused(error.message), ...(error.asks && { asks: true }) })
    logFault(pathOf(c), error)
    return c.json(refused(isFull(error) ? diskFull : '服务器出错，请稍后重试'), 500)
  })
  return app
}

function atMost(maxSize: number): MiddlewareHandler {
  // Counts what arrives, which takes its time: only for those who don't say how much they send.
  const counted = bodyLimit({ maxSize, onError: (c) => c.json(refused('内容太多，请删减后提交')) })
  return (c, next) => (Number(c.req.header('Content-Length')) <= maxSize ? next() : counted(c, next))
}
const forStaff = atMost(1024 * kilobyte)
const forAnyone = atMost(16 * kilobyte)

const refused = (data: string): ApiReply => ({ code: 1, data })
const ended: ApiReply = { code: -1, data: '登录已过期，请重新登录' }

async function answerCall(c: Context, call: Path, signer: Signed | undefined, shop: Shop) {
  const { right, before, answer, held } = handlers[call] as Handler<object, unknown>
  const signed = right === 'anyone' ? undefined : signer
  if (right !== 'anyone') {
    if (!signed) return c.json(ended)
    ensureMay({ ...shop, ...signed }, right)
  }

  const sent = await c.req.text()
  const digest = hash('sha256', sent, 'base64url')
  const number = c.req.header('Request-Id') ?? ''
  // Whoever works in two stores may send the same number to both.
  const id = number && signed ? `${signed.staff.store_id} ${number}` : number
  const request = { id, path: trimPath(call), account: signed?.staff.id, body: digest }
  const context = { ...shop, ...signed, request: id, address: callerOf(c), colleague: signer?.staff.id } as never

  const schema = calls[call].body as ZodObject
  const wanted = parse(sent)
  const body = () => {
    const record = held?.(check(schema.partial(), wanted), context)
    return check(schema, record ? complete(schema, wanted as object, record, context) : wanted)
  }

  const first = before && firstAnswer(shop, request)
  if (first) return send(c, first)
  const prepared = (await before?.(body(), context)) as never
  const reply = () => envelope(answer(body(), context, prepared))
  // Asked inside the transaction, and so once more: the same request may have overtaken this one.
  return send(
    c,
    shop.transaction(() => firstAnswer(shop, request) ?? answerOnce(shop, request, reply)),
  )
}

const compressed = promisify(gzip)

/** What fits into a few packets arrives no sooner when it is compressed. */
async function send(c: Context, { reply, changed }: Answer) {
  const headers = { 'Content-Type': 'application/json', ...(changed && { Changed: 'yes' }) }
  if (reply.length < 4096 || !c.req.header('Accept-Encoding')?.includes('gzip')) return c.body(reply, 200, headers)
  return c.body(await compressed(reply), 200, { ...headers, 'Content-Encoding': 'gzip' })
}

const envelope = (data: unknown) => JSON.stringify({ code: 0, data } satisfies ApiReply)
