import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { shopServer } from './app.ts'
import { sign, testShop } from './testing.ts'

const pictures = mkdtempSync(join(tmpdir(), 'pictures-'))
afterAll(() => rmSync(pictures, { recursive: true }))

const { shop, phone } = testShop()
const server = shopServer(shop, { app: '', pictures })
const { session } = phone('fuwuyuan')
const { session: other } = phone('huangli')
const png = Buffer.from('\x89PNG\r\n\x1a\n and the rest', 'latin1')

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
  expect([code, data]).toEqual([0, expect.stringMatching(/^\/pictures\/\w{32}\.png$/)])
  expect((await upload(png)).data).toBe(data)
  expect(readdirSync(pictures)).toHaveLength(1)

  const served = await server.request(data)
  expect(served.headers.get('content-type')).toBe('image/png')
  expect(served.headers.get('x-content-type-options')).toBe('nosniff')
  expect(Buffer.from(await served.arrayBuffer())).toEqual(png)
})

test('whatever is no picture, too large, or from a stranger leaves nothing behind', async () => {
  const wrong = { code: 1, data: '请选择 10MB 以内的 JPG、PNG、WebP 或 GIF 图片' }
  expect(await upload('<svg onload="alert(1)"/>')).toEqual(wrong)
  expect(await upload(undefined)).toEqual(wrong)
  expect(await upload(Buffer.concat([png, Buffer.alloc(10 * 1024 ** 2)]))).toEqual(wrong)
  expect(await upload(Buffer.concat([png, Buffer.alloc(12 * 1024 ** 2)]))).toEqual(wrong)
  expect(await upload(png, 'a.png', '')).toMatchObject({ code: -1 })
  expect(await upload(png, 'a.png', sign('user/getuser/', session))).toMatchObject({ code: -1 })
  expect(readdirSync(pictures)).toHaveLength(1)
})

test('nobody fills the disk', async () => {
  const answers = []
  for (let count = 0; count < 201; count++)
    answers.push((await upload(png, 'a.png', sign('/upload/image/', other))).code)
  expect([answers.lastIndexOf(0), answers.at(-1)]).toEqual([199, 1])
  expect(await upload(png)).toMatchObject({ code: 0 })
})
