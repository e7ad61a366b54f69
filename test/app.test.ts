import { afterAll, beforeAll, expect, test } from 'vitest'
import { openRoute, startShop, type RunningShop } from './harness.ts'
import { routes as allRoutes, samples } from './samples.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop({ withHistory: true })))
afterAll(() => shop.close())

test('every page opens for a sample record, without an error or a refused call', async () => {
  const { stored, queries, ofOthers } = samples(shop.shop)
  // Login pages belong before a session.
  const routes = allRoutes.filter(
    (route) => !route.startsWith('pages/login/') && !Object.values(ofOthers).flat().includes(route),
  )
  const failed: string[] = []

  const visit = async (routes: string[], user = 'laoban') => {
    const phone = await shop.phone({ user })
    phone.on('response', async (response) => {
      if (!response.url().includes('/api/')) return
      // The last answers come when all has been seen, and the phone is put away.
      const unread = () => ({ code: Number(!phone.isClosed()), data: 'no answer in JSON' })
      const { code, data } = await response.json().catch(unread)
      if (code !== 0) phone.errors.push(`${new URL(response.url()).pathname}: ${data}`)
    })
    for (let route = routes.shift(); route; route = routes.shift()) {
      phone.errors.length = 0
      await phone.evaluate((stored) => {
        for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value))
      }, stored)
      await phone.evaluate(openRoute, `/app/${route}?${queries[route] ?? ''}`)
      await phone.settle()
      if (!phone.url().includes(route)) phone.errors.push('leaves by itself')
      for (const error of phone.errors) failed.push(`${route}: ${error}`)
      await phone.goBack()
    }
  }
  await Promise.all([
    ...[1, 2, 3].map(() => visit(routes)),
    ...Object.entries(ofOthers).map(([user, routes]) => visit(routes, user)),
  ])
  expect(failed).toEqual([])
})
