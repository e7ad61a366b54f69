import { afterAll, beforeAll, expect, test } from 'vitest'
import { startShop, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

/** A phone with this page open, and its buttons. */
async function at(route: string) {
  const phone = await shop.phone({ user: 'laoban' })
  await phone.open(route)
  const button = (name: string) => phone.getByRole('button', { name, exact: true })
  return { phone, button, tap: (name: string) => button(name).first().click() }
}

test.concurrent('the fixed workbench finds tiles by group, and keeps its place while they are open', async () => {
  const { phone, button, tap } = await at('pages/bossIndex/index')
  await button('拜师').waitFor()
  await phone.getByRole('tab', { name: '菜品' }).click()
  await tap('编辑品类')
  await phone.waitForURL('**/pages/schedule/ordering/kitchenEdit')
  await phone.goBack()
  await button('编辑品类').waitFor()
  expect(await button('拜师').count()).toBe(0)

  await tap('菜单')
  await tap('应用详情')
  await phone.waitForURL('**/pages/about/about')
  await phone.goBack()
  await button('编辑品类').waitFor()
  await button('应用详情').waitFor({ state: 'hidden' })
})

test.concurrent('a reason for complaints joins its own type; shares stay typed for each party', async () => {
  const { phone, button, tap } = await at('pages/complaints/complaints')
  const chosen = () => phone.locator('[aria-pressed=true]').allInnerTexts()
  await tap('菜量')
  await tap('上菜慢')
  expect(await chosen()).toEqual(['上菜慢', '未及时起菜'])

  await tap('添加详情')
  await button('确定').last().click()
  await told(phone, '请输入原因')
  await phone.getByPlaceholder('请输入内容').fill('等位太久')
  await button('确定').last().click()
  await button('等位太久').waitFor()
  expect(await chosen()).toEqual(['上菜慢', '未及时起菜'])
  await tap('操作失误')
  expect(await button('等位太久').count()).toBe(0)

  const party = (name: string) => phone.getByText(name, { exact: true }).first().click()
  await party('前厅&后厨')
  await phone.getByLabel('当桌服务员').fill('30%')
  await party('前厅')
  expect(await phone.getByLabel('当桌服务员').inputValue()).toBe('')
  await party('前厅&后厨')
  expect(await phone.getByLabel('当桌服务员').inputValue()).toBe('30%')
})

test.concurrent('the collection code shows the amount as it was typed', async () => {
  const { phone, tap } = await at('pages/schedule/paymentCode/index')
  await tap('设置金额')
  await phone.getByLabel('收款金额').fill('88.50&1')
  await tap('确定')
  await phone.getByText('¥ 88.50&1', { exact: true }).waitFor()
  await tap('清除金额')
  await phone.getByRole('button', { name: '设置金额' }).waitFor()
})
