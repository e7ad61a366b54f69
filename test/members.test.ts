/*
 * Drives the member pages in a phone's browser against one running shop, started with history and
 * shared by the tests, so a member entered by one is still there for the next. Each test opens a
 * phone of its own and follows what a user sees: entering and changing a member, recharging, and
 * filtering a balance.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { front, startShop, tap, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => {
  shop = await startShop({ withHistory: true })
})
afterAll(() => shop.close())

test('a member is entered, found, put into a group and changed, and each page has it at once', async () => {
  const phone = await shop.phone({ user: 'jingli' })
  await phone.open('pages/member/memberList/memberList')
  await tap(phone, '添加会员')
  await phone.getByLabel('会员姓名').fill('陆小凤')
  // Ten digits, one short of a mobile number. Moving on to the password field is enough to bring
  // the complaint, before anything is saved.
  await phone.getByLabel('手机号码').fill('1380013800')
  await phone.getByLabel('会员密码').click()
  await told(phone, '请输入正确的手机号')
  // As it is pasted from the contacts
  await phone.getByLabel('手机号码').fill('138 0013-8000')
  await tap(phone, '保存')
  await phone.getByText('会员总数：121').waitFor()

  const search = phone.getByRole('searchbox')
  await search.fill('没有这个人')
  await search.press('Enter')
  await told(phone, '暂无相关会员')
  // A search that finds nobody leaves the former total standing instead of showing 0.
  await phone.getByText('会员总数：121').waitFor()
  await search.fill('小凤')
  await search.press('Enter')
  // Without the exact match, the unfiltered 121 would pass too, since it begins with the same
  // text.
  await phone.getByText('会员总数：1', { exact: true }).waitFor()

  await tap(phone, '选择会员')
  await phone.getByRole('radio', { name: '选择陆小凤' }).click()
  await tap(phone, '分组')
  await phone.getByRole('radio', { name: '宴会客户' }).click()
  await tap(phone, '确定')
  await told(phone, '添加成功')

  await tap(phone, '陆小凤')
  await phone.getByText('宴会客户').last().waitFor()
  await tap(phone, '编辑')
  await phone.getByLabel('会员姓名').fill('陆小凤仙')
  await tap(phone, '保存')
  await front(phone).getByText('陆小凤仙 先生').waitFor()
  await tap(phone, '返回')
  await front(phone).getByText('陆小凤仙').waitFor()
  expect(phone.errors).toEqual([])
})

test('a paid recharge leads back to the file that it was opened from', async () => {
  const phone = await shop.phone({ user: 'shouyin' })
  await phone.open('pages/member/memberList/memberList')
  // Opened on top of the list, so that the last step back can show that the recharge pages are
  // gone from between them.
  await phone.open('pages/member/memberList/memberView?userId=3')
  await tap(phone, '会员充值')
  await phone.getByRole('radio', { name: '充500送50' }).click()
  await phone.getByText('扫码收款').click()
  await phone.getByLabel('编码').fill('1'.repeat(18))
  await tap(phone, '确定')
  await phone.waitForURL('**/memberView?userId=3')
  await tap(phone, '返回')
  await phone.waitForURL('**/memberList/memberList')
})

test('the bill of a balance is narrowed down, and tells what stands behind each line', async () => {
  const phone = await shop.phone({ user: 'jingli' })
  await phone.open('pages/member/memberList/memberView?userId=1')
  await tap(phone, /余额/)
  const added = front(phone).getByText(/^\+/)
  // Additions must be seen first, or their absence after filtering would prove nothing.
  await added.first().waitFor()
  await tap(phone, '筛选')
  await tap(phone, '消费')
  await tap(phone, '确定')
  await added.first().waitFor({ state: 'detached' })
  await front(phone).getByRole('button', { name: '消费' }).first().click()
  await phone.getByRole('heading', { name: '消费订单' }).waitFor()
  await phone.getByText('消费门店').waitFor()
  expect(phone.errors).toEqual([])
})
