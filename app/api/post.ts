import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import type { BodyOf, Calls, Path, ReplyOf } from '#contract/index.ts'
import type { ApiReply } from '#contract/reply.ts'
import { emit } from '../bridge/events.ts'
import { isOffline } from '../bridge/network.ts'
import { read } from '../bridge/storage.ts'
import { baseUrl } from '../config.ts'

const failure: ApiReply<never> = { code: 1, data: '请求错误，请稍后重试' }

const base64url = (bytes: Uint8Array) =>
  btoa(String.fromCharCode(...bytes)).replace(/[+/=]/g, (sign) => ({ '+': '-', '/': '_' })[sign] ?? '')
const encode = (text: string) => new TextEncoder().encode(text)
const part = (claims: object) => base64url(encode(JSON.stringify(claims)))

/** Signs one call with the session's secret; nothing before there is a session. */
export function jwt(method: string) {
  const secret = read('keys')
  if (!secret) return ''
  const claims = { method, time: Math.floor(Date.now() / 1000), token: read('token') ?? '' }
  const signed = `${part({ alg: 'HS256', typ: 'JWT' })}.${part(claims)}`
  return `${signed}.${base64url(hmac(sha256, encode(secret), encode(signed)))}`
}

/**
 * Calls whose reply was lost. The server may have carried them out, so the same call made again goes under the
 * same number, and gets the first answer instead of ordering or paying twice.
 */
const lost = new Map<string, { body: string; id: string }>()

const newId = () => base64url(crypto.getRandomValues(new Uint8Array(12)))

interface Sending {
  headers: HeadersInit
  /** ms */
  timeout: number
}

/** Sends a signed call and gives whatever came back; throws when nothing did. */
export async function send(path: string, data: object, { headers, timeout }: Sending): Promise<unknown> {
  const body = JSON.stringify(data)
  const before = lost.get(path)
  const id = before?.body === body ? before.id : newId()
  const signal = AbortSignal.timeout(timeout)
  const attempt = () =>
    fetch(baseUrl + path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...headers, 'Request-Id': id },
      body,
      signal,
    }).then((response) => response.text())

  lost.set(path, { body, id })
  // A connection that breaks is tried once more; the number keeps the server from doing anything twice.
  const reply = parse(await attempt().catch((error) => (signal.aborted ? Promise.reject(error) : attempt())))
  if (typeof reply === 'object' && lost.get(path)?.id === id) lost.delete(path)
  return reply
}

const parse = (text: string): unknown => {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** Every call of the app goes through here. It never rejects: a failure is a reply too. */
export async function post<Data>(path: string, data: object = {}): Promise<ApiReply<Data>> {
  if (isOffline()) return failure
  const token = read('token')
  try {
    const reply = (await send(path, data, {
      headers: { Authorization: jwt(path) },
      timeout: 10_000,
    })) as ApiReply<Data>
    if (reply?.code === -1) emit('session-ended', { token, message: '登录信息失效', after: 1000 })
    return reply
  } catch {
    return failure
  }
}

/** Calls that need no body may be made without one. */
type Arguments<Body> = string extends keyof Body ? [] : Partial<Body> extends Body ? [body?: Body] : [body: Body]

/** `reqOpenTable = request('table/open/')`: one function per call, typed by the contract. */
export const request =
  <P extends Path>(path: P) =>
  (...[body]: Arguments<BodyOf<Calls[P]>>) =>
    post<ReplyOf<Calls[P]>>(path, body as object)
