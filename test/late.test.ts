import type { Route } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { personOf } from '../server/db/seed/persona.ts'
import { linesOf } from '../server/shop/dining/order-view.ts'
import { closeTable } from '../server/shop/dining/tables.ts'
import { placeLines } from '../server/shop/orders/lines.ts'
import { findOrder } from '../server/shop/orders/orders.ts'
import { setMember } from '../server/shop/payments/order-member.ts'
import { front, startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

const atMap = async (user = 'fuwuyuan') => {
  const phone = await shop.phone({ user })
  await tap(phone, '桌台')
  return phone
}
const tapTable = (phone: Phone, name: string) =>
  front(phone, 'reservation/table').getByText(name, { exact: true }).click()

/** The shop answers this call, and the phone hears of it when the test says so. */
async function slow(phone: Phone, call: string) {
  const { promise: heard, resolve: answer } = Promise.withResolvers<void>()
  const { promise: done, resolve: served } = Promise.withResolvers<void>()
  await phone.route(
    `**/${call}`,
    async (route) => {
      const response = await route.fetch()
      served()
      await heard
      await route.fulfill({ response })
    },
    { times: 1 },
  )
  return {
    done,
    async answer() {
      answer()
      await phone.settle()
    },
  }
}

const orderAt = (table: string) =>
  shop.shop.sql.get<{ id: number; order_sn: string }>`
    select orders.id, order_sn from orders join tables on order_id = orders.id
    where name = ${table} and tables.store_id = 1`!

/** What the guests at a table have ordered */
const ordered = (table: string) =>
  linesOf(personOf(shop.shop, 'fuwuyuan', 1), orderAt(table).id).map(({ name }) => name)

async function open(phone: Phone, table: string, guests = '2') {
  await tapTable(phone, table)
  await phone.getByLabel('用餐人数').fill(guests)
  await tap(phone, '开台')
}

async function order(phone: Phone, dish: string) {
  const menu = front(phone, 'ordering/index')
  await menu.locator('.dish-line:visible').filter({ hasText: dish }).last().getByLabel('增加').click()
  await tap(phone, '提交菜单')
  await tap(phone, '下单')
  await phone.waitForURL('**/reservation/table')
}

test.concurrent('two tables opened one after the other on a slow network: each dish is on its own bill', async () => {
  const phone = await atMap()
  const opened = await slow(phone, 'table/open/')
  await open(phone, 'A09')
  await opened.done
  // Nothing comes, and other guests are waiting.
  await phone.goBack()
  await open(phone, 'A06')
  await phone.getByText('大厅 A06 点餐').waitFor()
  await opened.answer()
  await told(phone, '开台成功')
  expect(await front(phone).getByText('大厅 A06 点餐').count()).toBe(1)
  await order(phone, '水煮鱼')

  await tapTable(phone, 'A09')
  await order(phone, '松鼠桂鱼')
  expect([ordered('A06'), ordered('A09')]).toEqual([['水煮鱼'], ['松鼠桂鱼']])

  // The order of one table is looked up while the waiter taps another.
  const found = await slow(phone, 'order/find/')
  await tapTable(phone, 'A09')
  await found.done
  await tapTable(phone, 'A06')
  await phone.getByText('大厅_A06 用餐人数').waitFor()
  await found.answer()
  expect(await front(phone).getByText('大厅_A06 用餐人数').count()).toBe(1)

  // Later the phone serves another table; this page is about its own all the same, also after a reload.
  await phone.evaluate(() => (localStorage.orderSn = '"1"'))
  await phone.reload()
  await tap(phone, '+ 继续加菜')
  await order(phone, '毛血旺')
  expect([ordered('A06'), ordered('A09')]).toEqual([['水煮鱼', '毛血旺'], ['松鼠桂鱼']])
  expect(phone.errors).toEqual([])
})

test.concurrent('of two reservations in a row the second one stays as it is typed, and nobody is asked for ￥0', async () => {
  const phone = await atMap()
  await phone.locator('nav').getByText('预约', { exact: true }).last().click()
  await phone.getByLabel('后一天').click()
  const enter = (label: string, text: string) => phone.getByLabel(label, { exact: true }).fill(text)
  const reserve = async (table: string, name: string, deposit: string) => {
    await tapTable(phone, table)
    await enter('姓名', name)
    await enter('联系方式', '10000000123')
    await enter('预约人数', '2')
    await enter('押金', deposit)
  }
  const reserved = await slow(phone, 'appointment/scattered/')
  await reserve('A08', '周', '100')
  await phone.getByRole('dialog').getByRole('button', { name: '预约', exact: true }).click()
  await reserved.done
  await phone.goBack()
  await reserve('A10', '郑', '')
  await reserved.answer()
  await told(phone, '预约成功')
  expect(await phone.getByLabel('姓名', { exact: true }).inputValue()).toBe('郑')
  await phone.getByRole('dialog').getByRole('button', { name: '预约', exact: true }).click()
  await phone.getByText('预约: 大厅 A10').waitFor({ state: 'hidden' })
  expect(new URL(phone.url()).pathname).toMatch(/reservation\/table$/)
})

test.concurrent('a payment from a balance is told, though its answer is lost, and leads nobody away who has left', async () => {
  const phone = await atMap('shouyin')
  const pay = async (table: string) => {
    await open(phone, table)
    await order(phone, '水煮鱼')
    const { order_sn } = orderAt(table)
    const cashier = personOf(shop.shop, 'shouyin', 1)
    setMember(cashier, findOrder(cashier, order_sn), 1)
    await phone.open(`pages/schedule/createOrder/member_payment?_=${order_sn}`)
    await tap(phone, '余额支付')
  }
  const unheard = async (route: Route) => {
    await route.fetch()
    await route.abort()
  }
  await phone.route('**/order/pay/', unheard)
  await pay('A05')
  await phone.getByText('收款成功！').waitFor()
  await phone.unroute('**/order/pay/', unheard)
  await tap(phone, '返回')

  const paid = await slow(phone, 'order/pay/')
  await pay('A07')
  await paid.done
  await phone.goBack()
  await tapTable(phone, 'A01')
  // On the map this text stands, too: the heading 大厅_, and its first table.
  await front(phone, 'createOrder/indexView').getByText('大厅_A01').waitFor()
  await paid.answer()
  await told(phone, '支付成功')
  expect(await front(phone).getByText('大厅_A01').count()).toBe(1)
})

test.concurrent('what was collected covers the bill no more once a colleague has ordered another dish', async ({
  expect,
}) => {
  const phone = await atMap('shouyin')
  await open(phone, 'A04')
  // Nobody finds the table free that they have just opened, however long its map takes.
  const mapped = await slow(phone, 'table/')
  await order(phone, '水煮鱼')
  await tapTable(phone, 'A04')
  await phone.getByText('大厅_A04 用餐人数').waitFor()
  await mapped.answer()
  await tap(phone, '收款')
  await phone.getByText('扫一扫').click()
  await phone.getByLabel('编码').fill('111111111111111110')
  await tap(phone, '确定')
  await told(phone, '收款成功')
  await phone.goBack()
  const bar = front(phone, 'createOrder/indexView').locator('.group .sum')
  await expect.poll(() => bar.innerText()).toMatch(/已收齐\s*￥88.00/)

  const { order_sn } = orderAt('A04')
  const waiter = personOf(shop.shop, 'fuwuyuan', 1)
  const { id } = shop.shop.sql.get<{ id: number }>`select id from dishes where name = '毛血旺' and store_id = 1`!
  placeLines(waiter, findOrder(waiter, order_sn), [{ id, num: 1 }])
  await tap(phone, '催菜')
  await tap(phone, '确定')
  await tap(phone, '确定')
  await expect.poll(() => bar.innerText()).toMatch(/已收￥88.00，待收\s*￥68.00/)
})

test.concurrent('what is typed while the page is being saved is saved the next time', async ({ expect }) => {
  const phone = await shop.phone({ user: 'laoban' })
  await phone.open('pages/warehouse/warehouseList/wearhouseDetail?id=4')
  await phone.getByText('岗位权限').click()
  await phone.settle()
  const discount = phone.getByLabel('员工折扣')
  const stored = () => shop.shop.sql.get`select discount from staff where account_id = 4 and store_id = 1`
  const saved = await slow(phone, 'manager/account/charge/')
  await discount.fill('88')
  await tap(phone, '保存')
  await saved.done
  await discount.fill('77')
  await saved.answer()
  await tap(phone, '保存')
  await expect.poll(stored).toEqual({ discount: 77 })
  expect(phone.errors).toEqual([])
})

test.concurrent('on a slow network a weight, a phone number and a tick stay as somebody has put them', async ({
  expect,
}) => {
  const phone = await atMap('shouyin')
  await open(phone, 'A12')
  const menu = front(phone, 'ordering/index')
  const fish = menu.locator('.dish-line:visible').filter({ hasText: '清蒸鲈鱼' }).last()
  const weigh = async (before: string, weight: string) => {
    await fish.getByText(before).click()
    await phone.getByLabel('重量').fill(weight)
  }
  const flick = () => menu.locator('.list').evaluate((list) => list.scrollTo(0, list.scrollHeight))
  await tap(phone, '海鲜河鲜')
  await fish.getByLabel('增加').click()
  await weigh('1.00', '2.6')
  await phone.goBack()
  await tapTable(phone, 'A12')
  const brought = await slow(phone, 'dishes/index/')
  await tap(phone, '海鲜河鲜')
  await weigh('2.60', '3.7')
  await brought.answer()
  await flick()
  await phone.getByLabel('重量').waitFor({ state: 'detached' })
  await tap(phone, '提交菜单')
  await tap(phone, '下单')
  await phone.waitForURL('**/reservation/table')
  expect(linesOf(personOf(shop.shop, 'shouyin', 1), orderAt('A12').id)).toMatchObject([{ quantity: 3.7 }])

  const owner = await shop.phone({ user: 'laoban' })
  await owner.open(`pages/bossIndex/order_details?order_sn=${orderAt('A12').order_sn}`)
  const billed = await slow(owner, 'order/payable/')
  await tap(owner, '收款')
  await owner.getByRole('radio', { name: '会员' }).click()
  const number = owner.getByPlaceholder('请输入会员手机号码')
  await number.fill('10000000123')
  await billed.answer()
  expect(await number.inputValue()).toBe('10000000123')

  await owner.open('pages/revenue/bonus/transferPerformance')
  const pick = async (name: string) => {
    await owner.getByText('调拨', { exact: true }).click()
    await owner.getByRole('checkbox', { name }).click()
  }
  await pick('孙磊')
  await tap(owner, '确定')
  const listed = await slow(owner, 'account/index/')
  await pick('马军')
  await listed.answer()
  await tap(owner, '确定')
  await front(owner).locator('.list-row').getByText('马军').waitFor()
})

test.concurrent('a cart that loads for guests who have left leads to the map, whatever is opened meanwhile', async () => {
  const phone = await atMap()
  await open(phone, 'A10', '3')
  await front(phone, 'ordering/index').locator('.dish-line:visible').first().getByLabel('增加').click()
  const viewed = await slow(phone, 'order/view/')
  const { order_sn } = orderAt('A10')
  const { id } = shop.shop.sql.get<{ id: number }>`select id from tables where name = 'A10' and store_id = 1`!
  closeTable(personOf(shop.shop, 'jingli', 1), id, order_sn)
  await tap(phone, '提交菜单')
  await viewed.done
  await tap(phone, '更多')
  await viewed.answer()
  await told(phone, '该桌已清台')
  await phone.waitForURL('**/reservation/table')
})

test.concurrent('a code that is asked for on a slow network doesn’t open once its sheet is closed', async ({
  expect,
}) => {
  const phone = await atMap('shouyin')
  await open(phone, 'A11')
  await order(phone, '水煮鱼')
  await phone.open(`pages/bossIndex/order_details?order_sn=${orderAt('A11').order_sn}`)
  await tap(phone, '收款')
  const summed = await slow(phone, '/v2/order/payable/')
  await tap(phone, '收付款码')
  await summed.done
  await phone.goBack()
  await summed.answer()
  expect(new URL(phone.url()).pathname).toMatch(/order_details$/)
})
