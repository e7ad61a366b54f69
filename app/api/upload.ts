/*
 * Uploads a picture as a form instead of JSON, past `send`, so there is no request number and no
 * second attempt.
 */
import type { ApiReply } from '#contract/reply.ts'
import { emit } from '../bridge/events.ts'
import { read } from '../bridge/storage.ts'
import { baseUrl } from '../config.ts'
import { shrink } from '../utils/shrink.ts'
import { endAfter } from './end-after.ts'
import { jwt } from './post.ts'

/** Stores a picture; `data` is its address. `mode` says what it is for. */
export async function uploadFile(file: File, mode = ''): Promise<ApiReply<string>> {
  // Read before the first wait, so that `session-ended` names the session in which the upload
  // began.
  const token = read('token')
  const body = new FormData()
  body.append('file', await shrink(file))
  body.append('mode', mode)
  try {
    // No Content-Type is given: the browser sets it for a `FormData` body, with the boundary
    // between its parts.
    const response = await fetch(`${baseUrl}upload/image/`, {
      method: 'POST',
      headers: { Authorization: jwt('/upload/image/') },
      body,
      signal: endAfter(60_000),
    })
    const reply = (await response.json()) as ApiReply<string>
    if (reply.code === -1) emit('session-ended', { token, message: '登录信息失效', after: 1000 })
    return reply
  } catch {
    return { code: 1, data: '图片上传失败，请稍后重试' }
  }
}
