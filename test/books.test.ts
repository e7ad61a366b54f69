/*
 * Follows two sums of money through the phones of one running shop: a cook's expense claim that is
 * refused and filed again, and a bill whose answer is lost on the way. The first test keeps
 * several phones open on the same claim, so the order of the taps decides who comes too late. The
 * second breaks the connection on purpose and then counts what the database holds.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { picture, startShop, tap, told, type Phone, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

/**
 * Several pages can stand in the document at once, each with its data-route. The last one is taken
 * as the page in front, so that a label on a page beneath it does not match.
 */
const top = (phone: Phone) => phone.locator('[data-route]').last()

async function inbox(phone: Phone, view: string) {
  await phone.open('pages/material/Foodingredients/gredientsAppleList')
  await top(phone).getByRole('tab', { name: '报销' }).click()
  await tap(phone, view)
}

test('an application with three photos goes from the cook to the manager and back, refused, and again', async () => {
  const [cook, manager] = await Promise.all([shop.phone({ user: 'chushi' }), shop.phone({ user: 'jingli' })])
  await cook.open('pages/reimbursement/reimbursementView')
  await top(cook).getByLabel('请输入报销内容').fill('临时买的香菜')
  await top(cook).getByLabel('垫付金额').fill('46.5')
  await tap(cook, /^垫付时间/)
  await tap(cook, '确认')
  await top(cook).locator('input[type=file]').setInputFiles(['one.png', 'two.png', 'three.png'].map(picture))
  // Uploads take a while: the form goes on when all three previews are there.
  await expect.poll(() => top(cook).locator('.van-uploader__preview').count()).toBe(3)
  await tap(cook, /^审批人/)
  await cook.getByText('前厅经理_陈志强').click()
  await tap(cook, '确定')
  await tap(cook, /^抄送人/)
  await cook.getByText('财务_吴静').filter({ visible: true }).last().click()
  await tap(cook, '确定')
  await tap(cook, '提交')
  await told(cook, '提交成功')

  await inbox(manager, '待处理')
  await tap(manager, /临时买的香菜/)
  await manager.waitForURL('**/reimbursementView?*')
  await expect
    .poll(() =>
      top(manager)
        .getByRole('button', { name: /查看第.张图片/ })
        .count(),
    )
    .toBe(3)
  // The manager's second phone opens the claim while it is still undecided. Waiting for its button
  // before the first phone refuses makes sure that its later tap acts on an outdated page.
  const elsewhere = await shop.phone({ user: 'jingli' })
  await inbox(elsewhere, '待处理')
  await tap(elsewhere, /临时买的香菜/)
  await top(elsewhere).getByRole('button', { name: '同意' }).waitFor()
  await tap(manager, '拒绝')
  await told(manager, '已拒绝')
  await tap(elsewhere, '同意')
  await told(elsewhere, '该申请已处理')
  for (const phone of [manager, elsewhere])
    await expect.poll(() => top(phone).getByRole('button', { name: '同意' }).count()).toBe(0)
  const accountant = await shop.phone({ user: 'caiwu' })
  await inbox(accountant, '我收到的')
  await accountant.getByText('抄送 · 已拒绝').waitFor()

  await inbox(cook, '已发起')
  await tap(cook, /临时买的香菜/)
  await tap(cook, '重新申请')
  await tap(cook, '提交')
  // Applying again adds a row and leaves the refused one as it was. The array also checks the
  // order: the new claim comes first.
  await expect
    .poll(() => top(cook).locator('.list-row', { hasText: '临时买的香菜' }).allInnerTexts())
    .toEqual([expect.stringContaining('待审批'), expect.stringContaining('已拒绝')])
  expect([...cook.errors, ...manager.errors]).toEqual([])
})

test('a bill whose answer was lost is booked once, however late it is sent again', async () => {
  const accountant = await shop.phone({ user: 'caiwu' })
  await accountant.open('pages/finance/financeCategories?type=0')
  await top(accountant).getByPlaceholder('请输入分类名称').fill('停车')
  await tap(accountant, '保存')
  await accountant.waitForURL('**/index/index')
  await accountant.open('pages/finance/financeHandbook')
  await tap(accountant, '停车')
  for (const key of '88') await tap(accountant, key)

  const path = '**/finance/bills/handle/'
  // The request does reach the server, and then the phone gets a network error in place of the
  // answer. From the phone this looks the same as a bill that was not booked.
  await accountant.route(path, (route) => route.fetch().then(() => route.abort()))
  await tap(accountant, '确定')
  await told(accountant, '请求错误，请稍后重试')
  await accountant.unroute(path)
  // For the page, the time now stands at ten minutes later (600,000 ms), so a repeat has to be
  // recognised even after such a wait.
  await accountant.evaluate(() => {
    const now = Date.now()
    Date.now = () => now + 600_000
  })
  await tap(accountant, '确定')
  await told(accountant, '记账成功')
  // The whole table is compared, so a second booking would show as a second row. The 88 yuan typed
  // are stored as 8800 hundredths.
  expect(shop.shop.sql.all`select sum from bills`).toEqual([{ sum: 8800 }])
})
