import { afterAll, beforeAll, expect, test } from 'vitest'
import { catalogue } from '../server/rights/index.ts'
import { openRoute, startShop, type Phone, type RunningShop } from './harness.ts'
import { routes as allRoutes, samples } from './samples.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop({ withHistory: true })))
afterAll(() => shop.close())

/** Runs on the phone: some pages are about what was last looked at. */
function remember(stored: Record<string, unknown>) {
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value))
}

/** What the server refuses counts as an error of the page that asked. */
function hearRefusals(phone: Phone) {
  phone.on('response', async (response) => {
    if (!response.url().includes('/api/')) return
    // The last answers come when all has been seen, and the phone is put away.
    const unread = () => ({ code: Number(!phone.isClosed()), data: 'no answer in JSON' })
    const { code, data } = await response.json().catch(unread)
    if (code !== 0) phone.errors.push(`${new URL(response.url()).pathname}: ${data}`)
  })
}

test('every page opens for a sample record, without an error or a refused call', async () => {
  const { stored, queries, ofOthers } = samples(shop.shop)
  // Login pages belong before a session.
  const routes = allRoutes.filter(
    (route) => !route.startsWith('pages/login/') && !Object.values(ofOthers).flat().includes(route),
  )
  const failed: string[] = []

  const visit = async (routes: string[], user = 'laoban') => {
    const phone = await shop.phone({ user })
    hearRefusals(phone)
    for (let route = routes.shift(); route; route = routes.shift()) {
      phone.errors.length = 0
      await phone.evaluate(remember, stored)
      await phone.evaluate(openRoute, `/app/${route}?${queries[route] ?? ''}`)
      await phone.settle()
      if (!phone.url().includes(route)) phone.errors.push('leaves by itself')
      for (const error of phone.errors) failed.push(`${route}: ${error}`)
      // A step back may come to nothing while the page is busy: people try again.
      for (let tries = 0; await phone.evaluate(() => history.state.layers.length > 1); tries++) {
        if (tries === 5) throw new Error(`${route}: nothing leads back`)
        await phone.goBack({ timeout: 10_000 }).catch(() => {})
        // The app takes steps of its own after that, which would undo the next page.
        await phone.settle()
      }
    }
  }
  await Promise.all([
    ...[1, 2, 3].map(() => visit(routes)),
    ...Object.entries(ofOthers).map(([user, routes]) => visit(routes, user)),
  ])
  expect(failed).toEqual([])
})

test('each tile of the workbench and each bottom tab opens its page for somebody who was given nothing else', async () => {
  const { sql } = shop.shop
  const { stored } = samples(shop.shop)
  const tiles = catalogue.filter(({ name, is_button }) => is_button !== 1 && !name.startsWith('示例·'))
  const failed: string[] = []

  const visit = async (user: string) => {
    const { lastInsertRowid: position } = sql.run`
      insert into departments (store_id, name, type, level) values (1, ${user}, 0, 0)`
    sql.run`
      update staff set department_id = ${position}
      where store_id = 1 and account_id = (select id from accounts where username = ${user})`
    const workbench = 'pages:/pages/index/index'
    sql.run`insert into grants values (${position}, ${workbench})`
    const phone = await shop.phone({ user })
    await phone.evaluate(remember, stored)
    hearRefusals(phone)
    for (let tile = tiles.shift(); tile; tile = tiles.shift()) {
      sql.run`delete from grants where department_id = ${position} and router <> ${workbench}`
      sql.run`insert or ignore into grants values (${position}, ${tile.router})`
      // The workbench hears of it as it is seen again.
      await phone.open('pages/about/about')
      await phone.goBack()
      await phone.settle()
      phone.errors.length = 0
      await phone.open(tile.router.replace(/^.*?\//, ''))
      for (const error of phone.errors) failed.push(`${tile.name}: ${error}`)
      await phone.goBack()
    }
  }
  await Promise.all(['xinren', 'majun', 'lianghong'].map(visit))
  expect(failed).toEqual([])
})
