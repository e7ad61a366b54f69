/*
 * Lets two employees pass earnings on to colleagues through the pages, one by whole dishes and one
 * by amounts of money. Both tests use one shop with history, whose recent earnings are first moved
 * to the present so that the 本月 views have something to show. Each tries a refused submission
 * before the one that succeeds.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { front, startShop, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => {
  shop = await startShop({ withHistory: true })
  // Early in a month nobody has reached its targets yet: what lately brought something was earned today.
  const { sql, now } = shop.shop
  // The window is 40 × 86400 = 3456000 seconds; sums of zero or less keep their time.
  sql.run`update earnings set time = ${now()} where sum > 0 and time > ${now() - 40 * 86400}`
})
afterAll(() => shop.close())

const tap = (phone: Phone, name: string | RegExp) => front(phone).getByRole('button', { name }).first().click()

async function chooseColleague(phone: Phone, name: RegExp) {
  await phone.getByText(name).filter({ visible: true }).last().click()
  await phone.getByRole('button', { name: '确定' }).last().click()
}

test('a cook finds the day’s dividends, hands two on, and they are gone', async () => {
  const phone = await shop.phone({ user: 'chushi' })
  await phone.open('pages/property/property_index')
  await tap(phone, '本月')
  await tap(phone, '菜品分红金额')
  await phone.waitForURL('**/dishesDetail')
  await tap(phone, '本月')
  await tap(phone, '业绩调拨')
  const waiting = async () => Number(await front(phone).locator('dd').first().innerText())
  // Waits for the figures to appear before the first of them is read as the starting count.
  await front(phone).getByText('出菜数量').waitFor()
  const before = await waiting()
  await tap(phone, '常规菜品调拨')
  const dishes = front(phone).getByRole('checkbox')
  await dishes.first().click()
  await dishes.nth(1).click()
  // Sent without a colleague on purpose. The two ticked dishes aren't ticked again afterwards, so
  // the refusal must leave them selected.
  await tap(phone, '提交')
  await told(phone, '请选择调拨对象')
  await tap(phone, '调拨')
  await chooseColleague(phone, /马军/)
  await tap(phone, '提交')
  await told(phone, '调拨成功')
  await front(phone)
    .locator('.list-row', { hasText: /选择数量\s*0/ })
    .waitFor()
  await front(phone).getByText('已调拨').click()
  await expect.poll(() => front(phone).locator('.list-row', { hasText: '马军' }).count()).toBe(2)
  await phone.goBack()
  // Polled, since the page may still show the old count after going back. With 7 waiting before,
  // it must come to 5.
  await expect.poll(waiting).toBe(before - 2)
  expect(phone.errors).toEqual([])
})

test('a waitress shares what an order brought, but no more than that', async () => {
  const phone = await shop.phone({ user: 'fuwuyuan' })
  await phone.open('pages/revenue/orderBonus/index?rule_type=0')
  await tap(phone, '本月')
  await tap(phone, '调拨')
  await tap(phone, '调拨对象')
  await chooseColleague(phone, /黄丽/)
  const sum = front(phone).getByRole('textbox', { name: /黄丽/ })
  await sum.fill('99999')
  await tap(phone, '确认调拨')
  await told(phone, /合计不能超过/)
  // Replaces the refused 99999. Together with the 0.1 below, 0.6 is handed on.
  await sum.fill('0.5')
  // A colleague who comes later takes nothing away from the first.
  await tap(phone, '调拨对象')
  await chooseColleague(phone, /何婷/)
  await front(phone).getByRole('textbox', { name: /何婷/ }).fill('0.1')
  await tap(phone, '确认调拨')
  await told(phone, '调拨成功')
  await phone.waitForURL('**/pages/revenue/orderBonus/index?**')
  expect(phone.errors).toEqual([])
})
