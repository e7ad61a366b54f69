import dayjs from 'dayjs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { front, startShop, tap, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop({ withHistory: true })))
afterAll(() => shop.close())

const month = dayjs().subtract(1, 'month')

test.concurrent('one month shows the same sum on the dashboard, the turnover and the order list', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  await phone.open('pages/bossIndex/bossIndex')
  await front(phone).getByText('按日').click()
  await front(phone).getByText('按月').click()
  await front(phone).getByLabel('上一个').click()
  await phone.getByText(month.format('YYYY-MM-DD')).waitFor()
  await phone.settle()
  const turnover = Number(await front(phone).locator('.total dd').innerText())
  expect(turnover).toBeGreaterThan(100_000)
  // What some customers have on account is turnover, but nobody has received it yet.
  const { account } = shop.shop.sql.get<{ account: number }>`
    select coalesce(sum(paid), 0) as account from received_and_rounded join meals on meals.id = order_id
    where channel = 'account' and store_id = 1
      and counted_time >= ${month.startOf('month').unix()} and counted_time <= ${month.endOf('month').unix()}`!
  const total = (turnover - account / 100).toFixed(2)

  await front(phone).getByText('营业额').click()
  await phone.waitForURL('**/pages/turnover/turnover?**')
  await front(phone)
    .getByRole('button', { name: `${total} 实收` })
    .waitFor()
  await phone.goBack()
  await front(phone).getByText('订单量(单)').click()
  await phone.waitForURL('**/pages/bossIndex/order')
  await front(phone).getByText('上月').click()
  const paid = front(phone).locator('.paid')
  await paid.getByText(total).waitFor()

  // Nothing is searched for that the box doesn't show any more.
  const kind = async (from: string, to: string) => {
    await front(phone).getByRole('button', { name: from, exact: true }).first().click()
    await tap(phone, to)
  }
  await kind('全部', '区域')
  await tap(phone, '点击选择区域')
  await tap(phone, '大厅')
  await paid.getByText(total).waitFor({ state: 'hidden' })
  await kind('区域', '全部')
  await paid.getByText(total).waitFor()
  await front(phone).getByRole('searchbox').fill('A01')
  await tap(phone, '搜索')
  await paid.getByText(total).waitFor({ state: 'hidden' })
  await front(phone).getByRole('searchbox').fill('')
  await paid.getByText(total).waitFor()
  expect(phone.errors).toEqual([])
})

test.concurrent('whoever turns pages faster than the server answers ends with the last period asked for', async ({
  expect,
}) => {
  const phone = await shop.phone({ user: 'laoban' })
  // The first answers take longest.
  let pause = 900
  await phone.route('**/finance/statistics/**', async (request) => {
    await new Promise((resolve) => setTimeout(resolve, (pause = Math.max(pause - 200, 0))))
    await request.continue()
  })
  await phone.open(`pages/turnover/turnover?startDate=${month.format('YYYY-MM-DD')}&type=0`)
  for (let days = 0; days < 3; days++) await front(phone).getByLabel('上一个').click()
  const day = month.subtract(3, 'days').format('YYYY-MM-DD')
  await phone.getByText(day).waitFor()
  await phone.settle()
  const { sum } = shop.shop.sql.get<{ sum: number }>`
    select sum(amount) as sum from order_lines join meals on meals.id = order_id
    where store_id = 1 and date(counted_time, 'unixepoch', '+8 hours') = ${day}`!
  const flow = await front(phone).getByRole('button', { name: /流水$/ }).first().locator('b').innerText()
  expect(Number(flow)).toBe(sum / 100)

  // Without a network the orders stay in the chart, and are no money.
  const choose = (card: string) => front(phone).getByRole('button', { name: card }).first().click()
  const columns = () =>
    front(phone)
      .locator('.column-chart button')
      .evaluateAll((columns) => columns.map((column) => column.ariaLabel).join())
  const before = await columns()
  await choose('订单')
  await expect.poll(columns).not.toBe(before)
  const orders = await columns()
  await phone.route('**/finance/statistics/income/', (request) => request.abort())
  await choose('流水')
  await told(phone, '请求错误')
  expect([await columns(), await front(phone).getByRole('heading', { name: '订单', exact: true }).count()]).toEqual([
    orders,
    1,
  ])
})

test.concurrent('whoever serves tables collects an open order, also with 桌台 but at the bottom; a cook reads it', async () => {
  const { sql } = shop.shop
  sql.run`
    delete from grants where router like '/pages/schedule/reservation/table%'
      and department_id in (select id from departments where name = '收银员')`
  const { order_sn } = sql.get<{ order_sn: string }>`
    select order_sn from tables join orders on orders.id = order_id where tables.name = 'A02'`!
  for (const [user, buttons] of [
    ['shouyin', 1],
    ['chushi', 0],
  ] as const) {
    const phone = await shop.phone({ user })
    for (const page of ['bossIndex/order_details?order_sn', 'schedule/createOrder/indexView?_']) {
      await phone.open(`pages/${page}=${order_sn}`)
      await front(phone).getByText('点餐单').waitFor()
      expect(await front(phone).getByRole('button', { name: '收款', exact: true }).count()).toBe(buttons)
    }
    expect(phone.errors).toEqual([])
  }
})

test.concurrent('an order that is still open is collected from its details, which then say so', async () => {
  // They sat down a while ago: shortly after midnight that was yesterday, and the page opens with today.
  shop.shop.sql
    .run`update orders set start_time = ${shop.shop.now()} where id = (select order_id from tables where name = 'A01')`
  const phone = await shop.phone({ user: 'dianzhang' })
  await phone.open('pages/bossIndex/order')
  await front(phone).getByText('大厅_A01桌').click()
  await phone.waitForURL('**/pages/bossIndex/order_details?**')
  await phone.getByRole('button', { name: '收款', exact: true }).click()
  await phone.getByText('收付款码').click()
  await phone.waitForURL('**/pages/member/codePayment/index?**')
  // The guests pay meanwhile.
  shop.shop.sql.run`
    insert into payments (order_id, type, amount, status, employee_id, create_time, done_time)
    select order_id, 2, gross, 1, 1, 0, 0 from order_sums join tables using (order_id) where name = 'A01'`
  shop.shop.sql
    .run`update orders set settle_time = ${shop.shop.now()} where id = (select order_id from tables where name = 'A01')`
  await phone.goBack()
  await front(phone).getByText('扫码支付').waitFor()
  await phone.getByRole('button', { name: '收款', exact: true }).waitFor({ state: 'hidden' })
})
