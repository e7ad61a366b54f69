import { createHash } from 'node:crypto'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Hono, type Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import type { ApiReply } from '#contract/reply.ts'
import { signedBy } from './sessions.ts'
import type { Shop } from './shop/shop.ts'

const megabytes = 10
const accepted = `请选择 ${megabytes}MB 以内的 JPG、PNG、WebP 或 GIF 图片`

/** What a picture is, told by its first bytes: neither its name nor what the phone says of it counts. */
const kinds: [extension: string, start: RegExp][] = [
  ['jpg', /^\xff\xd8\xff/],
  ['png', /^\x89PNG\r\n\x1a\n/],
  ['webp', /^RIFF[^]{4}WEBP/],
  ['gif', /^GIF8[79]a/],
]

/** Takes a picture from one of the staff and answers with its address. */
export function uploads(shop: Shop, folder: string) {
  const app = new Hono()

  app.post('/image/', bodyLimit({ maxSize: (megabytes + 1) * 1024 ** 2, onError: (c) => refused(c, accepted) }))
  app.post('/image/', async (c) => {
    if (!signedBy(shop, c.req.header('Authorization') ?? '', 'upload/image'))
      return refused(c, '登录已过期，请重新登录', -1)

    const { file } = await c.req.parseBody().catch(() => ({ file: undefined }))
    if (!(file instanceof File) || file.size > megabytes * 1024 ** 2) return refused(c, accepted)
    const picture = Buffer.from(await file.arrayBuffer())
    const start = picture.toString('latin1', 0, 16)
    const extension = kinds.find(([, pattern]) => pattern.test(start))?.[0]
    if (!extension) return refused(c, accepted)

    // Named by its content: the same picture is stored once, and nothing ever overwrites another.
    const name = `${createHash('sha256').update(picture).digest('hex').slice(0, 32)}.${extension}`
    try {
      await writeFile(join(folder, name), picture)
    } catch (error) {
      console.error('upload/image:', error)
      return refused(c, '图片保存失败，请稍后重试')
    }
    return c.json({ code: 0, data: `/pictures/${name}` } satisfies ApiReply)
  })
  return app
}

/** A phone hears an answer only after it has sent everything, so the rest of a picture is read and dropped. */
async function refused(c: Context, data: string, code: 1 | -1 = 1) {
  await c.req.raw.body?.pipeTo(new WritableStream()).catch(() => {})
  return c.json({ code, data } satisfies ApiReply)
}
