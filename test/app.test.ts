import { afterAll, beforeAll, expect, test } from 'vitest'
import { pages } from '../app/pages.ts'
import { openRoute, startShop, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('every page opens without an error', async () => {
  // Login pages belong before a session.
  const routes = pages.map(({ path }) => path.slice(1)).filter((route) => !route.startsWith('pages/login/'))
  const failed: string[] = []
  const visit = async () => {
    const phone = await shop.phone({ user: 'laoban' })
    for (let route = routes.shift(); route; route = routes.shift()) {
      phone.errors.length = 0
      await phone.evaluate(openRoute, `/app/${route}`)
      await phone.settle()
      if (phone.errors.length) failed.push(`${route}: ${phone.errors.join('; ')}`)
      // Some leave by themselves when they are not told which order or member they are for.
      await phone.evaluate((route) => {
        if (location.pathname.endsWith(route)) history.back()
      }, route)
    }
  }
  await Promise.all([visit(), visit(), visit(), visit()])
  expect(failed).toEqual([])
})
