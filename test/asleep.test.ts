import type { Route } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { personOf } from '../server/db/seed/persona.ts'
import { openTable } from '../server/shop/dining/seating.ts'
import { closeTable } from '../server/shop/dining/tables.ts'
import { placeLines } from '../server/shop/orders/lines.ts'
import { findOrder } from '../server/shop/orders/orders.ts'
import { customer } from '../server/testing/checkout.ts'
import { front, startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

const idOf = (table: string) =>
  shop.shop.sql.get<{ id: number }>`select id from tables where name = ${table} and store_id = 1`!.id

/** Guests have sat down, and ordered a fish. */
function dine(table: string) {
  const cashier = personOf(shop.shop, 'shouyin', 1)
  const { order_sn } = openTable(cashier, { id: idOf(table), number: 2 })
  const { id } = shop.shop.sql.get<{ id: number }>`select id from dishes where name = '水煮鱼' and store_id = 1`!
  placeLines(cashier, findOrder(cashier, order_sn), [{ id, num: 1 }])
  return order_sn
}

const map = '**/reservation/table'
const table = (phone: Phone, name: string) => front(phone, 'table').getByRole('group', { name, exact: true })
const add = (phone: Phone, dish: string) =>
  front(phone, 'ordering/index').getByRole('group', { name: dish, exact: true }).getByLabel('增加').click()
const sees = (phone: Phone, text: string) => front(phone).getByText(text, { exact: true }).first().waitFor()
async function scan(phone: Phone, code: string) {
  await front(phone).getByText('扫一扫').click()
  await phone.getByLabel('编码').fill(code)
  await tap(phone, '确定')
}

async function whileAsleep(phone: Phone, work: () => Promise<unknown>) {
  await phone.context().setOffline(true)
  await work()
  await phone.context().setOffline(false)
}

test('a phone that slept while a colleague moved, collected and cleared knows who sits there now', async () => {
  const order_sn = dine('A06')
  const [one, colleague] = await Promise.all([shop.phone({ user: 'fuwuyuan' }), shop.phone({ user: 'jingli' })])
  await one.open('pages/schedule/reservation/table')
  await table(one, 'A06').getByRole('button').first().click()
  await tap(one, '+ 继续加菜')
  await sees(one, '大厅 A06 点餐')

  await whileAsleep(one, async () => {
    await colleague.open(`pages/schedule/createOrder/change_table?_=${order_sn}&room_id=${idOf('A06')}`)
    await colleague.getByText('选择桌台', { exact: true }).click()
    await colleague.locator('[data-route$=TableView]').getByRole('button', { name: 'A09' }).click()
    await colleague.getByRole('button', { name: '换桌' }).last().click()
    await colleague.waitForURL(map)
  })
  await told(one, '客人已换到A09')
  await sees(one, '大厅 A09 点餐')
  await add(one, '宫保鸡丁')
  await tap(one, '提交菜单')
  await tap(one, '下单')
  await one.waitForURL(map)

  // One waits at the checkout, the other with the menu open.
  const [till, menu] = [one, await shop.phone({ user: 'shouyin' })]
  await table(till, 'A09').getByRole('button').first().click()
  await tap(till, '收款')
  await sees(till, '扫一扫')
  await sees(till, '¥130.00')
  await menu.open(`pages/schedule/ordering/index?_=${order_sn}`)
  await add(menu, '毛血旺')
  await whileAsleep(till, () =>
    whileAsleep(menu, async () => {
      await colleague.open(`pages/schedule/checkout/index?order_sn=${order_sn}`)
      await scan(colleague, customer.pays)
      await tap(colleague, '确认结账')
      await colleague.waitForURL(map)
      await table(colleague, 'A09').getByRole('button', { name: '清台' }).click()
      await tap(colleague, '确定')
      await told(colleague, '清台成功')
      dine('A09')
    }),
  )
  await sees(till, '已清台')
  await sees(till, '付款记录')
  expect(await front(till).getByRole('button', { name: '确认结账' }).count()).toBe(0)

  await told(menu, '该桌已清台')
  await menu.waitForURL(map)
  await table(menu, 'A09').getByRole('button').first().click()
  await tap(menu, '+ 继续加菜')
  // Nothing of what was chosen for those who have left
  await menu.getByRole('button', { name: '提交菜单', disabled: true }).waitFor()
})

test('whoever scanned a payment finds it again on a page that was loaded anew, and nobody else is asked to wait', async () => {
  const page = `pages/schedule/checkout/index?order_sn=${dine('A08')}`
  const [till, colleague] = await Promise.all([shop.phone({ user: 'shouyin' }), shop.phone({ user: 'jingli' })])
  await till.open(page)
  // The customer confirms when the test says so.
  const scanned = shop.shop.now()
  shop.shop.now = () => scanned
  await scan(till, customer.waits)
  await till.getByText('等待用户确认付款中').waitFor()
  // The sums are there before the order is.
  const late = async (route: Route) => {
    await till.waitForResponse('**/v2/order/payable/').then((sums) => sums.finished())
    await route.continue()
  }
  await till.route('**/order/view/', late, { times: 1 })
  await till.reload()
  await sees(till, '查询付款状态')
  await colleague.open(page)
  await sees(colleague, '¥88.00')
  for (const phone of [till, colleague]) expect(await phone.getByText('等待用户确认付款中').isVisible()).toBe(false)
  expect(await colleague.getByText('查询付款状态').isVisible()).toBe(false)

  shop.shop.now = () => scanned + 10
  await tap(till, '查询付款状态')
  await told(till, '收款成功')
  await sees(till, '已收齐')

  // Others leave before they have anything: nobody is asked to collect that.
  const waiter = personOf(shop.shop, 'shouyin', 1)
  const { order_sn } = openTable(waiter, { id: idOf('A10'), number: 2 })
  await till.open(`pages/schedule/checkout/index?order_sn=${order_sn}`)
  await sees(till, '扫一扫')
  await whileAsleep(till, async () => closeTable(waiter, idOf('A10'), order_sn))
  await sees(till, '已清台')
  expect(
    await front(till)
      .getByText(/扫一扫|确认结账/)
      .count(),
  ).toBe(0)
})
