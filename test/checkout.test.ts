import { afterAll, beforeAll, expect, test } from 'vitest'
import { sentCode } from '../server/testing.ts'
import { front, startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

/** Guests sit down, order three dishes, and ask for the bill. */
async function dine(table: string) {
  const phone = await shop.phone({ user: 'shouyin' })
  await tap(phone, '桌台')
  await phone.getByText(table, { exact: true }).click()
  await phone.getByLabel('用餐人数').fill('2')
  await tap(phone, '开台')
  for (const dish of [0, 1, 2]) await phone.getByLabel('增加').nth(dish).click()
  await tap(phone, '提交菜单')
  await tap(phone, '下单')
  await phone.waitForURL('**/reservation/table')
  await phone.getByText(table, { exact: true }).click()
  await phone.waitForURL('**/createOrder/indexView**')
  return phone
}

/** The table is cleared for the next guests. Tells what the books say about the last ones. */
async function clear(phone: Phone, table: string) {
  await phone.waitForURL('**/reservation/table')
  const cell = phone.getByText(table, { exact: true }).locator('xpath=ancestor::div[1]')
  await cell.getByRole('button', { name: '清台' }).click()
  await tap(phone, '确定')
  await told(phone, '清台成功')
  // The kitchen has nothing left to do for them.
  await phone.open('pages/schedule/createOrder/indexView')
  await front(phone).getByText('开台人').waitFor()
  expect(
    await front(phone)
      .getByRole('button', { name: /催菜|叫起|继续加菜|：/ })
      .count(),
  ).toBe(0)
  const { sql } = shop.shop
  return sql.get<{ settled: number; empty: number; payments: string; open: number }>`
    select settle_time is not null as settled, tables.order_id is null as empty,
      (select group_concat(type) from payments where order_id = orders.id and status = 1) as payments,
      (select sum(amount) from order_lines where order_id = orders.id)
        - (select sum(amount) from payments where order_id = orders.id and status = 1)
        - (select coalesce(sum(sum), 0) from discounts where order_id = orders.id and final = 1) as open
    from orders join tables on tables.id = table_id
    where tables.name = ${table} order by orders.id desc`
}

test('an evening that ends with a scanned code, which the customer takes a while to confirm', async () => {
  const phone = await dine('A05')
  await tap(phone, '收款')
  await phone.getByText('扫一扫').click()
  await phone.getByLabel('编码').fill('111111111111111116')
  await tap(phone, '确定')
  await phone.getByText('等待用户确认付款中').waitFor()
  await tap(phone, '取消')
  await phone.getByText('查询付款状态').click()
  await told(phone, '收款成功')
  await tap(phone, '确认结账')
  expect(await clear(phone, 'A05')).toEqual({ settled: 1, empty: 1, payments: '2', open: 0 })
  expect(phone.errors).toEqual([])
})

test('an evening paid from a balance, with a coupon, once, although the answer gets lost', async () => {
  const phone = await dine('A06')
  await tap(phone, '收款')
  await phone.getByText('会员付款').click()
  await phone.getByPlaceholder('请输入会员手机号或卡号').fill(' 10000001001 ')
  await tap(phone, '搜索')
  const code = await sentCode(shop.shop, async () => {
    await tap(phone, '发送验证码')
    await told(phone, '验证码已发送')
  })
  await phone.getByPlaceholder('请输入验证码').fill(code)
  await tap(phone, '验证')
  await tap(phone, '使用优惠券')
  await phone.getByRole('checkbox', { name: '生日减50' }).click()
  await tap(phone, '确认使用')
  await phone.getByText('-¥50.00').waitFor()

  await phone.route('**/v2/pay/pay/', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await phone.getByRole('button', { name: '确认付款 ¥' }).click()
  await tap(phone, '确认付款')
  await told(phone, '收款成功')
  await tap(phone, '确认结账')
  expect(await clear(phone, 'A06')).toEqual({ settled: 1, empty: 1, payments: '4', open: 0 })
})

test('an evening paid by the guest who scans the code on the cashier’s phone', async () => {
  const phone = await dine('A07')
  await phone.open('pages/schedule/createOrder/member_payment')
  await tap(phone, '收付款码')
  const guest = await shop.phone()
  const answer = async (name: string) => {
    await phone.getByAltText('付款码').waitFor()
    const { pay_no } = shop.shop.sql.get<{ pay_no: string }>`select pay_no from payments where status = 0`!
    await guest.goto(new URL(`/pay/${pay_no}`, shop.address).href)
    await tap(guest, name)
  }
  await answer('取消')
  await phone.getByText('客人已取消或超时未付款').waitFor()
  await tap(phone, '重新收款')
  await answer('确认付款')
  await guest.getByText('付款成功').waitFor()
  expect(await clear(phone, 'A07')).toEqual({ settled: 1, empty: 1, payments: '3', open: 0 })
})
