import { afterAll, beforeAll, expect, test } from 'vitest'
import { startShop, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('pages lie in a stack: the one beneath keeps its text, and back closes panels before pages', async () => {
  const phone = await shop.phone({ user: 'laoban' })
  const top = (route: string) => phone.locator(`[data-route="/pages/${route}"]:visible`)
  const back = () => phone.evaluate(() => history.back())

  await phone.open('pages/login/changePwd')
  await top('login/changePwd').locator('input').first().fill('typed before')
  await phone.open('pages/test/pages/popup')
  const panel = phone.getByText('这是一个底部弹窗')
  await phone.getByRole('button', { name: '底部弹窗' }).click()
  await panel.waitFor()
  await back()
  await panel.waitFor({ state: 'hidden' })
  expect(await top('test/pages/popup').count()).toBe(1)

  // Closed by a tap beside it, a panel leaves nothing behind in the history.
  await phone.getByRole('button', { name: '底部弹窗' }).click()
  await panel.waitFor()
  await phone.mouse.click(200, 100)
  await panel.waitFor({ state: 'hidden' })
  await back()
  await top('login/changePwd').waitFor()
  expect(await top('login/changePwd').locator('input').first().inputValue()).toBe('typed before')

  await back()
  await top('index/index').waitFor()
  await phone.getByText('我的', { exact: true }).click()
  await top('property/property_index').waitFor()
  await back()
  await top('index/index').waitFor()
  expect(phone.errors).toEqual([])
})

test('a reload comes back to the same page, with the others still beneath it', async () => {
  const phone = await shop.phone({ user: 'fuwuyuan' })
  await phone.open('pages/about/about')
  await phone.reload()
  await phone.locator('[data-route="/pages/about/about"]').waitFor()
  await phone.evaluate(() => history.back())
  await phone.locator('[data-route="/pages/index/index"]:visible').waitFor()
})
