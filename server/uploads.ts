import { hash, randomUUID } from 'node:crypto'
import { createWriteStream, openAsBlob } from 'node:fs'
import { open, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { Hono } from 'hono'
import type { ApiReply } from '#contract/reply.ts'
import { isFull, diskFull } from './disk.ts'
import { logFault } from './log.ts'
import { pictureOf } from './pictures.ts'
import { signedBy } from './sessions.ts'
import { Refusal, refuse } from './shop/refusal.ts'
import type { Shop } from './shop/shop.ts'

const megabyte = 1024 ** 2
const largest = 10 * megabyte
/** Points on a side: a small file can hold a picture that no phone has the memory to show. */
const longestSide = 2000
/** Of one person, in a day */
const mostPictures = 1000

/** Takes a picture from one of the staff and answers with its address, once the picture would outlive a power cut. */
export function uploads(shop: Shop, folder: string, sending = folder) {
  const app = new Hono()
  app.post('/image/', async (c) => {
    const signed = signedBy(shop, c.req.header('Authorization') ?? '', 'upload/image')
    const sent = join(sending, randomUUID())
    try {
      // It waits on the disk until it is whole: many phones on a bad network would fill the memory.
      const body = upTo(signed ? largest + megabyte : 0, c.req.raw.body ?? new Blob().stream())
      await pipeline(body, createWriteStream(sent, { mode: 0o600 }))
      if (!signed) return c.json(failure('登录已过期，请重新登录', -1))

      const mine = `pictures of ${signed.staff.id}`
      if (!shop.limits.allows(mine, mostPictures, 24 * 3600)) refuse('今天上传的图片过多，请明天再传')
      const name = await shop.limits.inTurn('pictures', () => keep(sent, c.req.header('Content-Type') ?? '', folder))
      shop.limits.count(mine)
      return c.json({ code: 0, data: `/pictures/${name}` } satisfies ApiReply)
    } catch (error) {
      if (error instanceof Refusal) return c.json(failure(error.message))
      logFault('upload/image', error)
      return c.json(failure(isFull(error) ? diskFull : '图片保存失败，请稍后重试'))
    } finally {
      await rm(sent, { force: true })
    }
  })
  return app
}

const failure = (data: string, code: 1 | -1 = 1): ApiReply => ({ code, data })

/** What goes beyond is read and dropped: a phone hears an answer only after it has sent everything. */
async function* upTo(most: number, body: AsyncIterable<Uint8Array>) {
  let size = 0
  for await (const chunk of body) if ((size += chunk.length) <= most) yield chunk
}

/**
 * Named by its content: the same picture is stored once, and nothing ever overwrites another. It takes its name when it is
 * whole, since phones keep what they find there for a year.
 */
async function keep(sent: string, type: string, folder: string) {
  const form = new Response(await openAsBlob(sent), { headers: { 'Content-Type': type } }).formData()
  const file = await form.then((fields) => fields.get('file')).catch(() => undefined)
  const picture = file instanceof File ? Buffer.from(await file.arrayBuffer()) : Buffer.alloc(0)
  const known = pictureOf(picture)
  if (!known || picture.length > largest) return refuse('图片打不开或超过10MB，请换一张')
  if (Math.max(known.width, known.height) > longestSide) refuse('图片尺寸过大，请裁剪后再传')
  const name = `${hash('sha256', picture).slice(0, 32)}.${known.extension}`
  await writeFile(sent, picture, { flush: true })
  await rename(sent, join(folder, name))
  await writeDown(folder)
  return name
}

/** The names in it, too. Windows can't be asked to. */
async function writeDown(folder: string) {
  if (process.platform === 'win32') return
  const names = await open(folder)
  await names.sync().finally(() => names.close())
}
