import { createHmac } from 'node:crypto'
import type { BodyOf, Calls, Path, ReplyOf } from '#contract/index.ts'
import type { ApiReply } from '#contract/reply.ts'
import { shopServer } from './app.ts'
import { isEmpty, seed } from './db/seed/index.ts'
import { listeners } from './listeners.ts'
import { connected } from './shop/payments/provider.ts'
import { newToken } from './shop/people/logins.ts'
import { Refusal } from './shop/refusal.ts'
import { openShop, type Shop } from './shop/shop.ts'

// No shop made here moves real money, whoever is connected.
delete connected.provider

/** A whole shop in memory (or in a file that outlives it), for tests that speak to it as the phones do. */
export function testShop(file = ':memory:', { withHistory = false } = {}) {
  const shop = openShop(file, listeners)
  if (isEmpty(shop)) seed(shop, '', { withHistory })
  const server = shopServer(shop, { app: '', pictures: '' })

  async function post(path: string, body: unknown, headers: Record<string, string> = {}) {
    const init = { method: 'POST', headers, body: typeof body === 'string' ? body : JSON.stringify(body) }
    const response = await server.request(`/api/${path}`, init)
    return { status: response.status, reply: (await response.json()) as ApiReply }
  }

  /** The phone of one of the shop's people, logged in. `call` gives the data, or throws the refusal. */
  function phone(username: string, store_id = 1) {
    const { id } = shop.sql.get<{ id: number }>`select id from accounts where username = ${username}`!
    const session = { token: newToken(), secret: newToken() }
    shop.sql.run`
      insert into sessions (token, secret, account_id, store_id, create_time)
      values (${session.token}, ${session.secret}, ${id}, ${store_id}, ${shop.now()})`

    async function ask<P extends Path>(path: P, body: BodyOf<Calls[P]>, requestId = newToken()) {
      const { reply } = await post(path, body, { Authorization: sign(path, session), 'Request-Id': requestId })
      return reply as ApiReply<ReplyOf<Calls[P]>>
    }
    async function call<P extends Path>(path: P, body: BodyOf<Calls[P]>) {
      const reply = await ask(path, body)
      if (reply.code !== 0) throw new Error(reply.data)
      return reply.data
    }
    return { id, ask, call, session }
  }
  return { shop, post, phone }
}

/** What a manager does without asking anybody, unless the shop refuses. */
export function decree(shop: Shop, work: () => unknown) {
  try {
    shop.transaction(work)
    return true
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return false
  }
}

/** The code that the shop sends to a member's phone meanwhile. */
export async function sentCode(shop: Shop, send: () => Promise<unknown>) {
  const { sms } = shop
  let said = ''
  shop.sms = { send: async (_phone, content) => void (said = content) }
  await send()
  shop.sms = sms
  return /\d{6}/.exec(said)![0]
}

export function sign(method: string, { token, secret }: { token: string; secret: string }) {
  const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')
  const signed = `${part({ alg: 'HS256', typ: 'JWT' })}.${part({ method, time: Math.floor(Date.now() / 1000), token })}`
  return `${signed}.${createHmac('sha256', secret).update(signed).digest('base64url')}`
}
