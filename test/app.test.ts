import { afterAll, beforeAll, expect, test } from 'vitest'
import { pages } from '../app/pages.ts'
import { startShop } from './harness.ts'

let shop: Awaited<ReturnType<typeof startShop>>
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('every page opens without an error', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  const failed: string[] = []
  for (const { path } of pages) {
    // Login pages belong before a session.
    if (path.startsWith('/pages/login/')) continue
    phone.errors.length = 0
    await phone.open(path.slice(1)).catch((error) => phone.errors.push(String(error)))
    if (phone.errors.length) failed.push(`${path}: ${phone.errors.join('; ')}`)
  }
  expect(failed).toEqual([])
})
