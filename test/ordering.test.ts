import { afterAll, beforeAll, expect, test } from 'vitest'
import { pay, personOf } from '../server/db/seed/persona.ts'
import { lineStatus } from '#contract/codes.ts'
import { complain } from '../server/shop/dining/complaints.ts'
import { linesOf } from '../server/shop/dining/order-view.ts'
import { findOrder } from '../server/shop/orders/orders.ts'
import { openTable } from '../server/shop/dining/seating.ts'
import { startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

/** Guests have just sat down at a table, and a waiter or two take their order. */
function seat(table: string, store = 1, user = 'fuwuyuan') {
  const waiter = personOf(shop.shop, user, store)
  const { id } = shop.shop.sql.get<{ id: number }>`select id from tables where name = ${table} and store_id = ${store}`!
  const { order_sn } = openTable(waiter, { id, number: 3 })
  const order = findOrder(waiter, order_sn)
  return {
    order,
    waiter,
    /** What the kitchen has been told: dish, quantity, status, remark. */
    lines: () =>
      linesOf(waiter, order.id).map(({ name, quantity, status, remark }) => [name, quantity, status, remark]),
    async phone(who = user) {
      const phone = await shop.phone({ user: who, store })
      await phone.open('pages/schedule/reservation/table')
      await phone.getByText(table, { exact: true }).click()
      await phone.waitForURL('**/ordering/index*')
      return phone
    },
  }
}

const dish = (phone: Phone, name: string) => phone.locator('.dish-line:visible').filter({ hasText: name }).last()
const add = (phone: Phone, name: string) => dish(phone, name).getByLabel('增加').click()
const closeDialog = (phone: Phone) =>
  phone
    .locator('.van-overlay:visible')
    .last()
    .click({ position: { x: 100, y: 100 } })
const toMap = (phone: Phone) => phone.waitForURL('**/reservation/table')

test.concurrent('two waiters order for one table, each with a cart of their own', async () => {
  const table = seat('A06')
  const [one, other] = [await table.phone(), await table.phone('jingli')]

  await add(one, '松鼠桂鱼')
  await tap(one, '海鲜河鲜')
  await add(one, '蒜蓉粉丝蒸扇贝')
  expect(await dish(one, '蒜蓉粉丝蒸扇贝').innerText()).toMatch(/4$/)

  // A fish is weighed: a tap on its quantity, or a long press, takes the weight, also where the keyboard then lies.
  await add(one, '清蒸鲈鱼')
  await dish(one, '清蒸鲈鱼').evaluate((row) => row.scrollIntoView({ block: 'end' }))
  await dish(one, '清蒸鲈鱼').getByText('1.00').click()
  await one.setViewportSize({ width: 390, height: 400 })
  await one.settle()
  await one.getByLabel('重量').fill('1。35')
  await one.keyboard.press('Enter')
  await one.setViewportSize({ width: 390, height: 844 })

  // The battery dies; the cart is where it was.
  await one.reload()
  await one.getByText('请输入菜名').click()
  await one.keyboard.type('GBJD')
  await add(one, '宫保鸡丁')
  // The keyboard is still there for the next dish.
  await one.keyboard.type('kele')
  await add(one, '可乐')
  await one.goBack()
  await tap(one, '查看菜单')
  expect(await one.getByRole('dialog').locator('.quantity').allInnerTexts()).toEqual(
    expect.arrayContaining(['1', '4', '1.35']),
  )
  await tap(one, '关闭')
  await tap(one, '提交菜单')

  const line = (name: string) => one.getByRole('listitem').filter({ hasText: name })
  await line('宫保鸡丁').getByText('添加备注').click()
  await tap(one, '少辣')
  await tap(one, '常温')
  await tap(one, '确定')
  await one.getByText('等叫', { exact: true }).filter({ visible: true }).last().click()
  for (const name of ['松鼠桂鱼', '蒜蓉粉丝蒸扇贝', '可乐', '清蒸鲈鱼']) await line(name).getByRole('checkbox').click()
  await one.goBack()
  await tap(one, '招牌菜')
  await add(one, '水煮鱼')
  await tap(one, '提交菜单')
  await line('宫保鸡丁').getByText('少辣常温').waitFor()
  await one.getByText('￥413.80').last().waitFor()

  await add(other, '水煮鱼')
  await tap(other, '提交菜单')
  await Promise.all([tap(one, '下单'), tap(other, '下单')])
  await Promise.all([toMap(one), toMap(other)])
  expect(table.lines().sort()).toEqual(
    [
      ['松鼠桂鱼', 1, 0, ''],
      ['水煮鱼', 1, 0, ''],
      ['水煮鱼', 1, 0, ''],
      ['可乐', 1, 0, ''],
      ['宫保鸡丁', 1, 6, '少辣常温'],
      ['清蒸鲈鱼', 1.35, 0, ''],
      ['蒜蓉粉丝蒸扇贝', 4, 0, ''],
    ].sort(),
  )
  expect([...one.errors, ...other.errors]).toEqual([])
})

test.concurrent('a cart that opens while the network is gone for a moment has its dishes once it is back', async () => {
  const table = seat('A11')
  const phone = await table.phone()
  await add(phone, '水煮鱼')
  await phone.route('**/order/view/', (route) => route.abort())
  // However busy this machine is, the moment ends before the page leads back.
  await phone.clock.install()
  await phone.clock.pauseAt(Date.now() + 60_000)
  await tap(phone, '提交菜单')
  await told(phone, '请求错误，请稍后重试')
  await phone.context().setOffline(true)
  await phone.unroute('**/order/view/')
  await phone.context().setOffline(false)
  await phone.clock.resume()
  // Longer than a page without an answer waits before it leads back.
  await phone.waitForTimeout(1500)
  await tap(phone, '下单')
  await toMap(phone)
  expect(table.lines()).toEqual([['水煮鱼', 1, 0, '']])
})

/** The server takes the order, and the phone never hears so. */
async function orderUnheard(phone: Phone) {
  await phone.route('**/order/order/', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await tap(phone, '下单')
  await told(phone, '请求错误，请稍后重试')
  await phone.unroute('**/order/order/')
}

test.concurrent('an order whose reply is lost can be sent again, and is placed once', async () => {
  const table = seat('A07')
  const phone = await table.phone()
  await add(phone, '水煮鱼')
  await tap(phone, '提交菜单')
  await orderUnheard(phone)
  // Taps that follow the first within three seconds don't count.
  await phone.waitForTimeout(3000)
  await tap(phone, '下单')
  await toMap(phone)
  expect(table.lines()).toEqual([['水煮鱼', 1, 0, '']])
})

test.concurrent('who notes an allergy after a lost reply hears that the kitchen doesn’t know of it', async () => {
  const table = seat('B02')
  const phone = await table.phone()
  await add(phone, '水煮鱼')
  await tap(phone, '提交菜单')
  await orderUnheard(phone)
  await phone.getByRole('listitem').filter({ hasText: '水煮鱼' }).getByText('添加备注').click()
  await tap(phone, '少辣')
  await tap(phone, '确定')
  await phone.waitForTimeout(3000)
  await tap(phone, '下单')
  await told(phone, '上次已下单成功，刚改的没有提交，请返回核对')
  await tap(phone, '+ 继续加菜')
  await told(phone, '已下单的菜已移出，不会重复下单')
  await phone.getByRole('button', { name: '提交菜单', disabled: true }).waitFor()
  expect(table.lines()).toEqual([['水煮鱼', 1, 0, '']])
})

test.concurrent('a phone that went dead while it ordered finds what is still to be ordered', async () => {
  const table = seat('A10')
  const phone = await table.phone()
  await add(phone, '水煮鱼')
  await tap(phone, '提交菜单')
  await orderUnheard(phone)

  // Nobody can tell it yet that the fish is on its way.
  await phone.route('**/order/view/', (route) => route.abort())
  await tap(phone, '+ 继续加菜')
  await add(phone, '毛血旺')
  await phone.unroute('**/order/view/')
  await phone.reload()
  await told(phone, '已下单的菜已移出，不会重复下单')
  await tap(phone, '提交菜单')
  await tap(phone, '下单')
  await toMap(phone)
  expect(table.lines()).toEqual([
    ['水煮鱼', 1, 0, ''],
    ['毛血旺', 1, 0, ''],
  ])
})

test.concurrent('a dish that was changed since the menu was read leaves the cart, and the others stay', async () => {
  const table = seat('A09')
  const phone = await table.phone()
  await add(phone, '水煮鱼')
  await add(phone, '铁板黑椒牛柳')
  await tap(phone, '提交菜单')
  shop.shop.sql.run`update dishes set selling_price = 9800 where name = '铁板黑椒牛柳' and store_id = 1`
  await tap(phone, '下单')
  await told(phone, '菜单已更新，已移出：铁板黑椒牛柳')
  await phone.waitForURL('**/ordering/index*')
  await dish(phone, '铁板黑椒牛柳').getByText('¥98').waitFor()
  await dish(phone, '铁板黑椒牛柳').getByLabel('减少').waitFor({ state: 'detached' })
  await tap(phone, '提交菜单')
  await tap(phone, '下单')
  await toMap(phone)
  expect(table.lines()).toEqual([['水煮鱼', 1, 0, '']])
})

test.concurrent('a deposit is collected for dishes that are placed already, with no way back to order them again', async () => {
  const table = seat('A08')
  const phone = await table.phone()
  await phone.open('pages/schedule/ordering/index?pre_deposit=100')
  await add(phone, '水煮鱼')
  await tap(phone, '提交菜单')
  // The phone wakes before the answer is there.
  await phone.route('**/order/order/', async (route) => {
    await phone.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await route.continue()
  })
  await tap(phone, '下单')
  await phone.waitForURL('**/codePayment/index?*qrcode=88')
  await phone.goBack()
  await toMap(phone)
  expect(table.lines()).toEqual([['水煮鱼', 1, 0, '']])
})

test.concurrent('where guests pay first, the dishes wait for their payment, and go to the kitchen with it', async () => {
  const table = seat('M02', 2, 'lianghong')
  const phone = await table.phone()
  await add(phone, '红烧牛肉面')
  await add(phone, '担担面')
  await tap(phone, '提交菜单')
  await tap(phone, '下单')
  await phone.getByText('收付款码').waitFor()
  await phone.getByText('¥ 50.00').waitFor()
  // Tapped twice, it shows one code.
  await phone.getByText('收付款码').dblclick()
  await phone.getByAltText('付款码').waitFor()
  await phone.goBack()

  // They tell a colleague that one of them isn't hungry, and want another of the other.
  const line = linesOf(table.waiter, table.order.id).find(({ name }) => name === '担担面')!
  complain(table.waiter, line.id, lineStatus.returned, '')
  await tap(phone, '+ 继续加菜')
  await dish(phone, '担担面').getByLabel('减少').waitFor({ state: 'detached' })
  await add(phone, '红烧牛肉面')
  await tap(phone, '提交菜单')
  await tap(phone, '下单')
  await phone.getByText('¥ 64.00').waitFor()
  expect(table.lines()).toEqual([['红烧牛肉面', 2, 1, '']])

  pay(table.waiter, table.order.id)
  expect(table.lines()).toEqual([['红烧牛肉面', 2, 0, '']])
  await closeDialog(phone)
  await tap(phone, '返回')
  await phone.getByRole('button', { name: '提交菜单', disabled: true }).waitFor()

  // One of them would like noodles with an egg, thinks better of the egg, and then of all.
  await add(phone, '卤蛋')
  await add(phone, '担担面')
  await tap(phone, '提交菜单')
  await phone.getByRole('listitem').filter({ hasText: '担担面' }).getByText('添加备注').click()
  await tap(phone, '少辣')
  await tap(phone, '确定')
  await tap(phone, '下单')
  await phone.getByText('¥ 21.00').waitFor()
  await closeDialog(phone)
  await tap(phone, '返回')
  expect(table.lines()).toHaveLength(3)
  await dish(phone, '卤蛋').getByLabel('减少').click()
  await phone.settle()
  const paid = ['红烧牛肉面', 2, 0, '']
  expect(table.lines()).toEqual([paid, ['担担面', 1, 1, '少辣']])
  await dish(phone, '担担面').getByLabel('减少').click()
  await phone.settle()
  expect(table.lines()).toEqual([paid])

  // They are called away, and nobody has to mark what the kitchen still makes as served.
  await phone.open('pages/schedule/reservation/table')
  const tile = phone.locator('.cell', { has: phone.getByText('M02', { exact: true }) })
  await tile.getByRole('button', { name: '用餐中' }).click()
  await tap(phone, '清台')
  await phone.getByText('还有1道菜未上，是否清台？').waitFor()
  await tap(phone, '确定')
  await tile.getByText('空台').waitFor()
  expect(phone.errors).toEqual([])
})
