import { emit } from '../bridge/events.ts'
import { read } from '../bridge/storage.ts'
import { showToast } from '../bridge/dialogs.ts'
import type { BodyOf, Calls, Path, ReplyOf } from '#contract/index.ts'
import { jwt, send } from './post.ts'
import { Refusal } from './refusal.ts'

/**
 * The second way to call the server, for checkout and payment: it gives the data itself,
 * and rejects with a `Refusal` after it has told the user why not. A broken connection rejects without a word,
 * since only the caller knows what is at stake.
 */
export async function post<Data>(path: string, data: object = {}): Promise<Data> {
  const token = read('token')
  const headers = { Authorization: jwt(path), Way: 'APP' }
  const reply = await send<Data>(path, data, { headers, timeout: 60_000 })
  if (reply.code === 0) return reply.data
  const message = reply.data || '请求失败，请稍后重试或联系管理员'
  if (reply.code === -1) emit('session-ended', { token, message: '登录已过期，请重新登录', after: 0 })
  else void showToast(message, { duration: 3000 })
  throw new Refusal(message)
}

/** `request` of the first way gives the whole reply; this gives its data. */
export const dataOf =
  <P extends Path>(path: P) =>
  (body: BodyOf<Calls[P]>) =>
    post<ReplyOf<Calls[P]>>(path, body as object)
