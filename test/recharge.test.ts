import { afterAll, beforeAll, expect, test } from 'vitest'
import { startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

async function scan(phone: Phone, lastDigit: number) {
  await phone.getByText('扫码收款').click()
  await phone.getByLabel('编码').fill('1'.repeat(17) + lastDigit)
  await tap(phone, '确定')
}

/** The guest pays the code that this phone shows. */
async function payCode(phone: Phone, sum: number) {
  await phone.getByAltText('付款码').waitFor()
  const { pay_no } = shop.shop.sql.get<{ pay_no: string }>`
    select pay_no from payments where status = 0 and amount = ${Math.round(sum * 100)}`!
  const guest = await shop.phone()
  await guest.goto(new URL(`/pay/${pay_no}`, shop.address).href)
  await tap(guest, '确认付款')
}

/** What went into a balance that was empty before, and out of it: yuan paid, and given on top. */
const entries = (member: number) =>
  shop.shop.sql.all<{ principal: number; gift: number }>`
      select principal, gift from balance_entries where member_id = ${member} order by id`.map(
    ({ principal, gift }) => [principal / 100, gift / 100],
  )

test('a customer who pays after the cashier gave up waiting is charged once', async () => {
  const phone = await shop.phone({ user: 'shouyin' })
  await phone.open('pages/member/recharge/index?uid=3')
  await phone.getByText('扫码收款').click()
  await told(phone, '请输入正确的充值金额')
  await phone.getByRole('radio', { name: '充1000送150' }).click()
  await scan(phone, 6)
  await phone.getByText('等待用户确认付款中').waitFor()
  await tap(phone, '取消')

  const { now } = shop.shop
  shop.shop.now = () => now() + 10
  await phone.getByText('扫码收款').click()
  await told(phone, '上一笔充值已到账，请勿重复收款')
  await phone.waitForURL('**/memberView?userId=3')
  expect(entries(3)).toEqual([[1000, 150]])
  expect(phone.errors).toEqual([])
})

test('a lost answer neither hides a payment nor makes a second one', async () => {
  const phone = await shop.phone({ user: 'fuwuyuan' })
  await phone.open('pages/member/recharge/index?uid=6')
  await phone.getByRole('tab', { name: '自定义充值' }).click()
  await phone.getByPlaceholder('请输入充值金额').fill('12.34')
  await scan(phone, 9)
  await told(phone, '支付失败，请重试')

  // At first the server is out of reach, then only its answers are.
  let tries = 0
  await phone.route('**/v2/pay/pay/', async (route) => {
    if (++tries > 2) await route.fetch()
    await route.abort()
  })
  await scan(phone, 1)
  await tap(phone, '重试')
  await told(phone, '收款成功')
  await phone.waitForURL('**/memberView?userId=6')
  expect(entries(6)).toEqual([[12.34, 0]])
})

test('who pays in more than an offer asks has it too, and reads that the money is on their card', async () => {
  const phone = await shop.phone({ user: 'shouyin' })
  await phone.open('pages/member/memberRecharge/index?userId=8')
  await phone.getByRole('tab', { name: '活动充值' }).click()
  await phone.getByRole('radio', { name: '充500送50' }).click()
  const amount = phone.getByLabel('支付金额')
  await amount.fill('300')
  await phone.getByText('扫码收款').click()
  await told(phone, '该活动¥500.00起充')
  await amount.fill('600')
  // The phone has slept, and asks for everything anew.
  const offers = phone.waitForResponse('**/activity/')
  await phone.context().setOffline(true)
  await phone.context().setOffline(false)
  await offers
  await phone.settle()
  await phone.getByText('扫码收款').click()
  await phone.getByText('￥600').waitFor()
  await payCode(phone, 600)
  await told(phone, '支付成功，已充入会员余额')
  expect(entries(8).at(-1)).toEqual([600, 50])
})

test('a member found by name recharges at the table, and the same code pays the rest of the meal', async () => {
  shop.shop.sql.run`update members set nickname = '诸葛孔明' where id = 9`
  // Whoever may recharge needs no right to the tables for it.
  shop.shop.sql.run`
    delete from grants where router like '%/pages/schedule/reservation/table%'
      and department_id in (select id from departments where name = '收银员')`
  const phone = await shop.phone({ user: 'shouyin' })
  await phone.getByText('充值', { exact: true }).first().click()
  await phone.getByPlaceholder('输入会员姓名/电话号码').fill('诸葛孔明')
  await tap(phone, '搜索')
  // The offer changes after it was read out to the member.
  const amount = phone.getByLabel('支付金额')
  await phone.getByRole('radio', { name: '充500送50' }).click()
  shop.shop.sql.run`update activities set gift_sum = 500 where name = '充500送50'`
  await phone.getByText('扫码收款').click()
  await told(phone, '活动内容刚有变动，请重新选择')
  await expect.poll(() => amount.inputValue()).toBe('')

  // Whoever looks at the offers and takes none may have forgotten to.
  await amount.fill('500')
  await phone.getByText('扫码收款').click()
  await phone.getByText('未选充值活动，没有赠送和减免，确定充值吗').waitFor()
  await tap(phone, '取消')

  // A sum of one's own has no part in an offer that was looked at before, and nobody is asked.
  await phone.getByRole('radio', { name: '充500送50' }).click()
  await phone.getByRole('tab', { name: '自定义充值' }).click()
  await phone.getByLabel('充值金额').fill('300')
  await phone.getByText('扫码收款').click()
  await phone.getByText('￥300').waitFor()
  await phone.goBack()

  await phone.getByRole('tab', { name: '免餐费充值' }).click()
  await phone.getByText('请先选择就餐桌台').click()
  await phone.getByText('大厅 A01').click()
  await phone.getByRole('radio', { name: '充2倍餐费减20%' }).click()
  await expect.poll(() => amount.inputValue()).toBe('262.00')
  await phone.getByText('同时结账').click()
  await expect.poll(() => amount.inputValue()).toBe('366.80')

  // The guests order another dish meanwhile.
  const { sql } = shop.shop
  sql.run`
    insert into order_lines (order_id, dish_id, name, quantity, price, vip_price, employee_id, create_time)
    select order_id, dish_id, order_lines.name, 1, 1000, 1000, employee_id, create_time
    from order_lines join tables using (order_id) where tables.name = 'A01' and store_id = 1 limit 1`
  await phone.getByText('扫码收款').click()
  await told(phone, '按当前餐费应付¥394.80')
  await expect.poll(() => amount.inputValue()).toBe('394.80')
  await phone.getByText('扫码收款').click()
  await phone.getByText('￥394.80').waitFor()
  await payCode(phone, 394.8)
  // With the meal paid along, it is not on their card.
  await told(phone, /^支付成功$/)
  await phone.waitForURL('**/reservation/table')
  const meal = sql.get`
    select settle_time is not null as settled from orders join tables on tables.order_id = orders.id
    where tables.name = 'A01' and tables.store_id = 1`
  expect(meal).toEqual({ settled: 1 })
  expect(entries(9)).toEqual([
    [394.8, 0],
    [-112.8, 0],
  ])
})
