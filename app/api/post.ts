import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import type { BodyOf, Calls, Path, ReplyOf } from '#contract/index.ts'
import type { ApiReply } from '#contract/reply.ts'
import { emit } from '../bridge/events.ts'
import { isOffline } from '../bridge/network.ts'
import { read } from '../bridge/storage.ts'
import { baseUrl } from '../config.ts'
import { newId } from '../utils/id.ts'
import { endAfter } from './end-after.ts'
import { sentByForm } from './form.ts'

const failure: ApiReply<never> = { code: 1, data: '请求错误，请稍后重试', unanswered: true }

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
 * Calls without a reply, by their path. The server may have carried them out, so the same call made again goes under
 * the same number, and gets the first answer instead of ordering or paying twice. Not for long: two minutes after the
 * reply was lost, or once something else has changed in the shop, the same words mean something new.
 */
const unanswered = new Map<string, { body: string; id: string; lost?: number }>()
const repeatable = 120_000

interface Sending {
  headers: HeadersInit
  /** ms */
  timeout: number
}

/** Sends a signed call; throws when no reply of the shop came back, but nothing, or what a proxy has to say. */
export async function send<Data>(path: string, data: object, { headers, timeout }: Sending) {
  const body = JSON.stringify(data)
  const before = unanswered.get(path)
  const isRepeated = before?.body === body && Date.now() < (before.lost ?? Infinity) + repeatable
  const sent = sentByForm()
  const id = sent?.get(path) ?? (isRepeated ? before.id : newId())
  sent?.set(path, id)
  unanswered.set(path, { body, id })

  const signal = endAfter(timeout)
  const attempt = async () => {
    const request = { 'Content-Type': 'application/json', ...headers, 'Request-Id': id }
    const response = await fetch(baseUrl + path, { method: 'POST', headers: request, body, signal })
    const reply = (await response.json()) as ApiReply<Data> | null
    if (typeof reply?.code !== 'number') throw new TypeError('This is no reply of the shop.')
    return { reply, changed: response.headers.has('Changed') }
  }
  try {
    // A connection that breaks is tried once more; the number keeps the server from doing anything twice.
    const { reply, changed } = await attempt().catch((error) => (signal.aborted ? Promise.reject(error) : attempt()))
    sent?.delete(path)
    if (unanswered.get(path)?.id === id) unanswered.delete(path)
    if (changed) for (const [path, { lost }] of unanswered) if (lost) unanswered.delete(path)
    return reply
  } catch (error) {
    unanswered.set(path, { body, id, lost: Date.now() })
    throw error
  }
}

/** Every call of the app goes through here. It never rejects: a failure is a reply too. */
export async function post<Data>(path: string, data: object = {}): Promise<ApiReply<Data>> {
  if (isOffline()) return failure
  const token = read('token')
  try {
    const reply = await send<Data>(path, data, { headers: { Authorization: jwt(path) }, timeout: 10_000 })
    if (reply.code === -1) emit('session-ended', { token, message: '登录信息失效', after: 1000 })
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
