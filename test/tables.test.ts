import dayjs from 'dayjs'
import { afterAll, beforeAll, test } from 'vitest'
import { personOf } from '../server/db/seed/persona.ts'
import { mealStandards, reserve } from '../server/shop/dining/reservations.ts'
import { openTable } from '../server/shop/dining/seating.ts'
import { changeTable } from '../server/shop/dining/tables.ts'
import { tablesAt } from '../server/shop/dining/tables-left.ts'
import { startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

/** The phone of somebody who looks at the table map. */
async function atTheMap(user: string) {
  const phone = await shop.phone({ user })
  // The tile leads to the reservations, and the tab to all tables, whatever was opened before.
  await phone.getByRole('button', { name: '预约', exact: true }).first().click()
  await phone.getByText('时间：').waitFor()
  await phone.goBack()
  await phone.locator('nav').getByText('桌台').click()
  await phone.getByText('时间：').waitFor({ state: 'hidden' })
  const map = phone.locator('[data-route="/pages/schedule/reservation/table"]')
  // An area's tab leads nowhere before its tables are there.
  await map.locator('.cell').first().waitFor()
  return {
    phone,
    table: (name: string) => map.locator('.cell', { has: phone.getByText(name, { exact: true }) }),
    tap: (name: string) => map.getByRole('button', { name }).first().click(),
    area: (name: string) => map.locator('.qn-tabs, [role=tablist]').getByText(name).first().click(),
    tab: (name: string) => map.getByRole('navigation').getByText(name, { exact: true }).click(),
    state: (name: string) => map.locator('.cell', { hasText: name }).locator('.label').innerText(),
  }
}

const enter = (phone: Phone, label: string, value: string) => phone.getByLabel(label, { exact: true }).fill(value)

test.concurrent('of two waiters who open one table the second is told so, and both serve it', async ({ expect }) => {
  const [first, second] = await Promise.all([atTheMap('fuwuyuan'), atTheMap('jingli')])
  await Promise.all([first.tap('A05'), second.tap('A05')])
  await enter(first.phone, '用餐人数', '3')
  await enter(second.phone, '用餐人数', '4')

  await first.phone.keyboard.press('Enter')
  await first.phone.waitForURL('**/pages/schedule/ordering/index?*')
  await second.phone.getByRole('button', { name: '开台' }).click()
  await told(second.phone, 'A05已占用，请换一桌')
  await expect.poll(() => second.state('A05')).toBe('待下单')
  await second.tap('A05')
  await second.phone.waitForURL('**/pages/schedule/ordering/index?*')
  const served = (phone: Phone) => phone.evaluate(() => [localStorage.orderSn, localStorage.tableId])
  expect(await served(second.phone)).toEqual(await served(first.phone))

  // The guests leave before they order.
  await first.phone.goBack()
  await first.table('A05').getByRole('button', { name: '待下单' }).click()
  await first.phone.getByText('关闭桌台').click()
  await first.phone.getByText('是否要关闭桌台A05').waitFor()
  await tap(first.phone, '关闭桌台')
  await expect.poll(() => first.state('A05')).toBe('空台')
  await second.phone.goBack()
  await expect.poll(() => second.state('A05')).toBe('空台')
  expect([...first.phone.errors, ...second.phone.errors]).toEqual([])
})

test.concurrent('tables are reserved for tomorrow, shown then, and opened early', async ({ expect }) => {
  const { phone, table, tap, tab, area, state } = await atTheMap('fuwuyuan')
  await tab('预约')
  await phone.getByLabel('后一天').click()
  await tap('V03')
  const reserve = phone.getByRole('dialog').getByRole('button', { name: '预约', exact: true })
  await enter(phone, '姓名', '周')
  await phone.getByText('女士').click()
  await enter(phone, '联系方式', '10000000123')
  await reserve.click()
  await told(phone, '请输入预约人数')
  // The keyboard is set to Chinese.
  await enter(phone, '预约人数', '９')
  await reserve.click()
  await told(phone, '预约成功')
  await expect.poll(() => state('V03')).toMatch(/^预约\d+分$/)

  // All day it is the same sheet, whatever it was opened for first.
  await tap('V03')
  await phone.getByText('周女士', { exact: true }).waitFor()
  await phone.getByRole('button', { name: '关闭' }).click()
  await area('宴会区')
  await tap('Y01')
  await phone.getByText('宴会厅预约').click()
  await enter(phone, '姓名', '吴')
  await enter(phone, '联系方式', '10000000125')
  await phone.getByLabel('餐标', { exact: true }).click()
  await phone.getByRole('button', { name: /^寿宴/ }).click()
  await enter(phone, '预定桌数', '1')
  await reserve.click()
  await expect.poll(() => state('Y01')).toMatch(/^预约\d+分$/)
  await tap('Y01')
  await phone.getByLabel('餐标', { exact: true }).getByText('寿宴', { exact: true }).waitFor()
  await phone.getByRole('button', { name: '关闭' }).click()

  await area('包间')
  await tap('V03')
  await phone.getByRole('button', { name: '预约开台' }).click()
  await phone.getByRole('button', { name: '开台', exact: true }).click()
  await phone.getByRole('button', { name: '确定' }).click()
  await phone.waitForURL('**/pages/schedule/ordering/index?*')
  await phone.goBack()
  await table('V03').getByText('待下单').waitFor()
  expect(phone.errors).toEqual([])
})

test.concurrent('guests who find others at the table that they reserved get another one', async ({ expect }) => {
  const waiter = personOf(shop.shop, 'jingli', 1)
  const idOf = (name: string) =>
    shop.shop.sql.get<{ id: number }>`select id from tables where name = ${name} and store_id = 1`!.id
  const [date, time] = dayjs().add(30, 'minutes').format('YYYY-MM-DD HH:mm').split(' ') as [string, string]
  const guests = { name: '郑女士', phone: '10000000124', people: 2, date, time, book_type: 0, desc: '' } as const
  reserve(waiter, { ...guests, room_id: idOf('A07'), guarantee_deposit: 0 }, false)
  openTable(waiter, { id: idOf('A08'), number: 2 })
  changeTable(waiter, idOf('A08'), idOf('A07'))

  const { phone, tap, tab, table } = await atTheMap('fuwuyuan')
  await tab('预约')
  await tap('A07')
  await phone.getByRole('button', { name: '预约开台' }).click()
  const open = phone.getByRole('button', { name: '开台', exact: true })
  await open.click()
  await told(phone, 'A07还有客人，请先换桌或清台')
  await phone.locator('[data-route$=TableView]').getByRole('button', { name: 'A09' }).click()
  await phone.getByText('变更为A09').waitFor()
  await phone.getByRole('button', { name: '换桌' }).click()
  await phone.getByText('大厅 A09').waitFor()
  await open.click()
  await phone.waitForURL('**/pages/schedule/ordering/index?*')
  await phone.goBack()
  await table('A09').getByText('待下单').waitFor()
  await table('A07').getByText('待下单').waitFor()
  expect(phone.errors).toEqual([])
})

test.concurrent('whoever takes a table that a banquet needs is asked once, and keeps what was typed', async ({
  expect,
}) => {
  const waiter = personOf(shop.shop, 'jingli', 1)
  const { sql } = shop.shop
  const { id: room_id, area_id } = sql.get<{ id: number; area_id: number }>`
    select id, area_id from tables where name = 'Y09' and store_id = 1`!
  const soon = dayjs().add(30, 'minutes')
  const [date, time] = soon.format('YYYY-MM-DD HH:mm').split(' ') as [string, string]
  const { tables, reserved } = tablesAt(waiter, area_id, dayjs(`${date} ${time}`).unix())
  const party = {
    name: '郑女士',
    phone: '10000000124',
    people: tables - reserved,
    date,
    time,
    desc: '',
    book_type: 0,
  } as const
  const [standard] = mealStandards(waiter)
  reserve(waiter, { ...party, room_id, standard_id: standard!.id, guarantee_deposit: 0 }, true)

  const { phone, tap, area } = await atTheMap('fuwuyuan')
  await area('宴会区')
  await tap('Y10')
  await enter(phone, '用餐人数', '6')
  const open = phone.getByRole('button', { name: '开台', exact: true })
  await open.click()
  await told(phone, '确定请再开台')
  await phone.settle()
  expect(await phone.getByLabel('用餐人数', { exact: true }).inputValue()).toBe('6')
  await open.click()
  await phone.waitForURL('**/pages/schedule/ordering/index?*')
  expect(phone.errors).toEqual([])
})

test.concurrent('what has run out today can be ordered for tomorrow', async ({ expect }) => {
  shop.shop.sql.run`update dishes set stocks = 0, limited = 1 where name in ('水煮鱼', '可乐')`
  const { phone, tap, tab } = await atTheMap('fuwuyuan')
  await tab('预约')
  await phone.getByLabel('后一天').click()
  await tap('V04')
  await enter(phone, '姓名', '周')
  await enter(phone, '联系方式', '10000000123')
  await enter(phone, '预约人数', '2')
  await phone.getByRole('dialog').getByText('是', { exact: true }).click()
  await phone.getByRole('dialog').getByRole('button', { name: '预约', exact: true }).click()
  await phone.waitForURL('**/pages/schedule/ordering/index?*')
  await phone.getByRole('button', { name: '请输入菜名' }).click()
  const find = async (dish: string) => {
    await phone.getByRole('searchbox').fill(dish)
    return phone.locator('.found .dish-line').filter({ hasText: dish })
  }
  await (await find('可乐')).getByText('余量不足').waitFor()
  await (await find('水煮鱼')).getByLabel('增加').click()
  await phone.getByLabel('返回').last().click()
  await phone.getByRole('button', { name: '提交菜单' }).click()
  await phone.getByRole('button', { name: '下单' }).click()
  await phone.waitForURL('**/reservation/table')
  const line = shop.shop.sql
    .get`select status from order_lines where name = '水煮鱼' and id = (select max(id) from order_lines)`
  expect(line).toEqual({ status: 1 })
  expect(phone.errors).toEqual([])
})

test.concurrent('guests move with their order, and a settled table is cleared', async ({ expect }) => {
  const { phone, tap, table, state } = await atTheMap('fuwuyuan')
  await tap('A01')
  await phone.waitForURL('**/pages/schedule/createOrder/indexView?*')
  await phone.open('pages/schedule/createOrder/change_table')
  await phone.getByRole('button', { name: '换桌' }).click()
  await phone.getByText('请选择桌台').last().waitFor()
  await phone.getByText('选择桌台', { exact: true }).click()
  await phone.locator('[data-route$=TableView]').getByRole('button', { name: 'A10' }).click()
  await phone.getByRole('button', { name: '换桌' }).last().click()
  await phone.waitForURL('**/pages/schedule/reservation/table')
  await expect.poll(() => state('A10')).toBe('用餐中')
  expect(await state('A01')).toBe('空台')

  await table('A03').getByRole('button', { name: '清台' }).click()
  await phone.getByRole('button', { name: '取消' }).click()
  await told(phone, '您已取消清台操作')
  await table('A03').getByRole('button', { name: '清台' }).click()
  await phone.getByRole('button', { name: '确定' }).click()
  await expect.poll(() => state('A03')).toBe('空台')
  // The phone's own back leads to the workbench.
  await phone.goBack()
  await phone.waitForURL('**/pages/index/index')
  expect(phone.errors).toEqual([])
})
