/*
 * Posts pictures as multipart forms to a server within the test process and checks the replies and
 * what is left on disk. All tests share one shop and one temporary folder, and they run in order:
 * the first leaves a single file there, the second removes its own, and the third counts on
 * finding just that one.
 */
import { mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, expect, test } from 'vitest'
import { shopServer } from './app.ts'
import { sign, testShop } from './testing.ts'

const pictures = mkdtempSync(join(tmpdir(), 'pictures-'))
afterAll(() => rmSync(pictures, { recursive: true }))

const { shop, phone } = testShop()
const server = shopServer(shop, { app: '', pictures })
const { session } = phone('fuwuyuan')
const { session: other, id } = phone('huangli')
const drawn = (width: number, height: number) => sharp({ create: { width, height, channels: 3, background: '#fff' } })
const png = await drawn(3, 2).png().toBuffer()

/**
 * The default signature is made anew for each call. With undefined content the form goes out
 * without a file field.
 */
async function upload(content: BlobPart | undefined, name = 'a.png', authorization = sign('/upload/image/', session)) {
  const body = new FormData()
  if (content) body.set('file', new File([content], name, { type: 'image/png' }))
  body.set('mode', '0')
  const headers = { Authorization: authorization }
  const response = await server.request('/api/upload/image/', { method: 'POST', headers, body })
  return (await response.json()) as { code: number; data: string }
}

test('a picture is kept under a name of the server’s own, and served as what it is', async () => {
  const { code, data } = await upload(png, '../../evil.html')
  // The name is 32 digits of the content's hash, and the extension follows the content, so nothing
  // of the .html path sent survives.
  expect([code, data]).toEqual([0, expect.stringMatching(/^\/pictures\/\w{32}\.png$/)])
  expect((await upload(png)).data).toBe(data)
  expect(readdirSync(pictures)).toHaveLength(1)

  const served = await server.request(data)
  expect(served.headers.get('content-type')).toBe('image/png')
  expect(served.headers.get('x-content-type-options')).toBe('nosniff')
  expect(Buffer.from(await served.arrayBuffer())).toEqual(png)
})

test('a picture that is sent again is whole at every moment', async () => {
  // Uncompressed, this is about 12 MB and over the limit, so only the first 9,000,000 bytes are
  // sent.
  const large = await sharp({ create: { width: 1999, height: 1999, channels: 3, background: '#fff' } })
    .png({ compressionLevel: 0 })
    .toBuffer()
  // As phones do when the answer got lost
  const { data } = await upload(large.subarray(0, 9_000_000))
  const file = join(pictures, data.split('/').at(-1)!)
  let done = false
  // Not awaited, so that the loop can look at the stored file between steps of the upload; writing
  // straight to the final name would show up as a shorter size.
  const again = upload(large.subarray(0, 9_000_000)).finally(() => (done = true))
  while (!done) {
    expect(statSync(file).size).toBe(9_000_000)
    await new Promise(setImmediate)
  }
  expect((await again).data).toBe(data)
  rmSync(file)
})

test('whatever is no picture, too large, or from a stranger leaves nothing behind', async () => {
  const wrong = { code: 1, data: '图片打不开或超过10MB，请换一张' }
  expect(await upload('<svg onload="alert(1)"/>')).toEqual(wrong)
  expect(await upload(undefined)).toEqual(wrong)
  // With 10 MB of padding the body still fits the 11 MB that are read, and the file's own size
  // refuses it. With 12 MB the body is cut short and no longer parses as a form.
  expect(await upload(Buffer.concat([png, Buffer.alloc(10 * 1024 ** 2)]))).toEqual(wrong)
  expect(await upload(Buffer.concat([png, Buffer.alloc(12 * 1024 ** 2)]))).toEqual(wrong)
  expect(await upload(png, 'a.png', '')).toMatchObject({ code: -1 })
  expect(await upload(png, 'a.png', sign('user/getuser/', session))).toMatchObject({ code: -1 })
  expect(readdirSync(pictures)).toHaveLength(1)
})

test('a small file with a picture that no phone could show is refused', async () => {
  const tooLarge = { code: 1, data: '图片尺寸过大，请裁剪后再传' }
  for (const [width, height] of [
    [2000, 5],
    [5, 2001],
  ] as const) {
    const picture = drawn(width, height)
    // The formats keep their dimensions in different places, and the long Exif text moves those of
    // the JPEG further from its start.
    const files = {
      jpg: picture
        .clone()
        .withExif({ IFD0: { Artist: 'x'.repeat(500) } })
        .jpeg(),
      png: picture.clone().png(),
      webp: picture.clone().webp(),
      lossless: picture.clone().webp({ lossless: true }),
      transparent: picture.clone().ensureAlpha(0.5).webp(),
      gif: picture.clone().gif(),
    }
    for (const [kind, file] of Object.entries(files))
      expect(await upload(await file.toBuffer()), kind).toEqual(
        height > 2000 ? tooLarge : { code: 0, data: expect.any(String) },
      )
  }
  // A head that says less than its first frame has
  const gif = await drawn(5, 2001).gif().toBuffer()
  // Bytes 8 and 9 of a GIF hold the height of its canvas: it now says 5, while the frame still has
  // 2001 rows.
  gif.writeUInt16LE(5, 8)
  expect(await upload(gif)).toEqual(tooLarge)
})

test('nobody fills the disk', async () => {
  // The key has to match the one the upload route counts under. After 999 of 1000, one more
  // picture passes and the next is refused, while a colleague can still send theirs.
  for (let count = 0; count < 999; count++) shop.limits.count(`pictures of ${id}`)
  const again = () => upload(png, 'a.png', sign('/upload/image/', other))
  expect([(await again()).code, (await again()).code]).toEqual([0, 1])
  expect(await upload(png)).toMatchObject({ code: 0 })
})
