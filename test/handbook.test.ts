/*
 * Simulated phones work through house rules, point deductions and monthly scores, each step
 * waiting for what the page then shows. One shop, started before the first test, serves them all,
 * and the tests run one after another, so what one of them writes is still there for the next.
 * Where the pages alone wouldn't do, a test changes the shop directly: with SQL rows for a long
 * document, or with setCriteria while a form is open on the phone.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { personOf } from '../server/db/seed/persona.ts'
import { setCriteria } from '../server/shop/points/assessments.ts'
import { front, on, picture, startShop, tap, told, type RunningShop } from './harness.ts'

let shop: RunningShop
// The void keeps the hook from returning the shop; vitest treats a function returned from
// beforeAll as a teardown.
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('the owner writes a document of the house rules, a waiter reads it', async () => {
  const owner = await shop.phone({ user: 'laoban' })
  await owner.open('pages/policy/policy')
  await tap(owner, '添加')
  await owner.getByLabel('制度名称').fill('周年庆着装')
  await owner.getByRole('button', { name: '制度类型' }).click()
  await owner.getByText('服务规范').filter({ visible: true }).last().click()
  await tap(owner, '保存')
  const card = owner.locator('article').filter({ hasText: '周年庆着装' })
  await card.getByRole('button', { name: '查看' }).click()
  await tap(owner, '点击添加内容')
  await owner.getByText('添加一级标题').click()
  await owner.getByLabel('标题:').fill('前厅')
  await tap(owner, '确定')
  await owner.getByRole('button', { name: '操作' }).click()
  // Exact matching keeps 点击添加内容 out, which contains the same words. Of the visible matches, the
  // last in document order is taken.
  await owner.getByText('添加内容', { exact: true }).filter({ visible: true }).last().click()
  await owner.getByLabel('内容:').fill('红色马甲，佩戴胸牌。')
  await tap(owner, '确定')
  await owner.getByText('红色马甲').waitFor()

  // More is pasted than a paragraph takes, and then all of it is replaced.
  await owner.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await owner.getByRole('button', { name: '操作' }).first().click()
  await owner.getByText('添加内容', { exact: true }).filter({ visible: true }).last().click()
  // The first round pastes 200 + 241 = 441 characters, of which 200 stay and 241 are reported.
  // Letter and count differ in the second round, so neither the text nor the message of the first
  // can pass for its result.
  for (const [letter, lost] of [
    ['客', 241],
    ['人', 242],
  ] as const) {
    await owner.evaluate((text) => navigator.clipboard.writeText(text), letter.repeat(200 + lost))
    // The field is already full in the second round. Without selecting everything first, the paste
    // would have no room instead of replacing the old text.
    await owner.getByLabel('内容:').press('ControlOrMeta+A')
    await owner.getByLabel('内容:').press('ControlOrMeta+V')
    await told(owner, `最多200个字，后面的${lost}个字没有粘贴`)
    expect(await owner.getByLabel('内容:').inputValue()).toBe(letter.repeat(200))
  }
  await owner.goBack()
  await owner.getByRole('button', { name: '操作' }).first().click()
  await owner.getByText('删除', { exact: true }).filter({ visible: true }).last().click()
  await owner.getByText('“前厅”下的内容会一起删除，是否要删除？').waitFor()
  // Cancelling has to leave heading and paragraph in place, because the waiter reads that
  // paragraph next.
  await tap(owner, '取消')

  const waiter = await shop.phone({ user: 'fuwuyuan' })
  await waiter.open('pages/policy/policy')
  const found = waiter.locator('article').filter({ hasText: '周年庆着装' })
  await waiter.getByPlaceholder('搜索规范').fill('周年庆')
  await waiter.keyboard.press('Enter')
  await expect.poll(() => found.textContent()).toContain('未浏览')
  await found.getByRole('button', { name: '查看' }).click()
  await waiter.getByText('红色马甲').waitFor()
  // count() doesn't wait, so this only means something after the paragraph has appeared; a page
  // still loading would have no such button either.
  expect(await waiter.getByRole('button', { name: '操作' }).count()).toBe(0)
  await waiter.goBack()
  await expect.poll(() => found.textContent()).toContain('进行中')
  await found.getByRole('button', { name: '查看' }).click()
  // Nobody has read what isn't there yet.
  await waiter.getByText('红色马甲').last().waitFor()
  await tap(waiter, '完成阅读')
  await told(waiter, '阅读完成')
  await waiter.goBack()
  await expect.poll(() => found.textContent()).toContain('已完成')
  expect([...owner.errors, ...waiter.errors]).toEqual([])
})

test('from the middle of a long document its contents lead to a heading, which can be read below them', async () => {
  // Each round adds one paragraph under every row of policy 1 that has a title. A single heading
  // would get only 40, while nth(50) below counts from zero and needs 51.
  for (let count = 0; count < 40; count++)
    shop.shop.sql.run`
      insert into policy_contents (policy_id, parent_id, content)
      select policy_id, id, '先问忌口。' from policy_contents where policy_id = 1 and title <> ''`
  const phone = await shop.phone({ user: 'fuwuyuan', width: 360, height: 640 })
  await phone.open('pages/policy/policyContent?rule_id=1')
  const page = front(phone)
  await page.getByText('先问忌口。').nth(50).scrollIntoViewIfNeeded()
  // The position is measured from the top of the viewport, so a button that had scrolled away with
  // the text would have a negative y.
  const { y } = (await page.getByRole('button', { name: '查看目录' }).boundingBox())!
  expect(y).toBeGreaterThan(40)
  await tap(phone, '查看目录')
  await phone.getByRole('dialog', { name: '目录' }).getByText('带位').click()
  // Being in view isn't enough: the element found 2 pixels inside the heading's corner must be the
  // heading itself, so a bar lying over it fails the check. It is polled because scrolling may
  // take a moment.
  const isOnTop = () =>
    page.getByRole('button', { name: '带位' }).evaluate((heading) => {
      const { left, top } = heading.getBoundingClientRect()
      return top > 0 && top < 150 && document.elementFromPoint(left + 2, top + 2) === heading
    })
  await expect.poll(isOnTop).toBe(true)
})

test('points are taken with a photo, and the superior answers for a part of them', async () => {
  const manager = await shop.phone({ user: 'dianzhang' })
  await manager.open('pages/score/scoreList')
  await manager.getByRole('button', { name: '王小芳' }).click()
  const detail = manager.locator('[data-route$="/scoreDetail"]')
  await detail.getByRole('button', { name: '扣分', exact: true }).click()
  await manager.getByRole('radio', { name: /上错菜或漏单/ }).click()
  await detail.getByLabel('扣除分值').fill('10')
  // The superior's part of 10 points is 2.00, a fifth, and must turn up as -2 in the superior's
  // own record below.
  await detail.getByText('2.00').waitFor()
  await detail.getByText('上级责任人关联').click()
  await manager.getByText('陈志强').filter({ visible: true }).last().click()
  await tap(manager, '确定')
  await detail.locator('input[type=file]').setInputFiles(picture())
  // The preview shows that the form has taken the photo in; confirming earlier could send the
  // deduction without it.
  await detail.locator('.van-uploader__preview').waitFor()
  await detail.getByRole('button', { name: '确定' }).click()
  await told(manager, '扣分成功')
  // The new record and the button have the same name.
  const deducted = detail.getByRole('button', { name: '扣分', exact: true })
  // With a single match, first() would be the button that takes points, so the record has to be
  // there before the click.
  await expect.poll(() => deducted.count()).toBe(2)
  await deducted.first().click()
  await manager.locator('[data-route$="/scoreDeduct"] img').last().waitFor()

  const superior = await shop.phone({ user: 'jingli' })
  await superior.open(`pages/score/scoreDetail?id=3`)
  await superior.getByText('连带扣分').waitFor()
  await superior.getByText('-2', { exact: true }).first().waitFor()
  expect([...manager.errors, ...superior.errors]).toEqual([])
})

test('a rule that is changed twice is changed from where it stood', async () => {
  const manager = await shop.phone({ user: 'dianzhang' })
  await manager.open('pages/policy/policyRules')
  await tap(manager, '编辑')
  await manager.getByRole('radio', { name: /上错菜或漏单/ }).click()
  const words = manager.locator('[data-route$="/policyAdd"]').getByLabel('制度条款')
  // The second round starts from the text the first one saved. A form still holding the words it
  // was first opened with would fail there.
  for (const [before, after] of [
    ['上错菜或漏单', '上错菜、漏单'],
    ['上错菜、漏单', '上错菜'],
  ] as const) {
    await tap(manager, '修改')
    await expect.poll(() => words.inputValue()).toBe(before)
    await words.fill(after)
    await tap(manager, '确定')
    await manager.getByRole('radio', { name: after, checked: true }).waitFor()
  }

  await tap(manager, '修改')
  const form = on(manager, 'policyAdd')
  await form.choose('非固定分值')
  await form.fill('最高扣分', '')
  await form.tap('确定')
  await told(manager, '请输入最高扣分')
  // The maximum is still empty here, yet the message expected is about the percentage: what is
  // required follows the chosen kind of points.
  await form.choose('固定分值')
  await form.fill('上级扣除下级分值百分比', '')
  await form.tap('确定')
  await told(manager, '请输入上级扣除的百分比')
})

test('a shop makes its first criteria; scores that were typed stay with theirs, wherever these are put meanwhile', async () => {
  const manager = await shop.phone({ user: 'dianzhang' })
  const owner = personOf(shop.shop, 'laoban', 1)
  // An empty list leaves the shop without criteria, so the manager has to get from the unscored
  // page to the editor.
  setCriteria(owner, [])
  await manager.open('pages/score/scoreDetail?id=4')
  await manager.getByText('未评分').waitFor()
  await tap(manager, '去评分')
  await tap(manager, '编辑')
  const editor = on(manager, 'employeeScoreDetailEdit')
  await editor.tap('添加')
  await editor.fill('考核内容', '出勤')
  await editor.fill('最大分值', '10')
  await editor.tap('保存')
  await manager.getByText('出勤（10分）').waitFor()

  const criteria = ['利润', '服务', '卫生'].map((title) => ({ title, points: 10_00 }))
  setCriteria(owner, criteria)
  await manager.open('pages/score/employeeScoreDetail?edit=1&employee_id=4&department_id=1')
  // The field is looked up by its title on every use, so it is still found after the criteria have
  // changed places.
  const score = (title: string) => manager.locator('section', { hasText: title }).getByLabel('获得分值')
  await score('利润').fill('9')
  await score('服务').fill('1')
  // The order becomes 团队, 卫生, 服务, 利润. Scores kept by position would put the 9 under 团队 and the 1
  // under 卫生; kept by criterion, they stay with 利润 and 服务. toReversed copies, so the original list
  // is untouched.
  setCriteria(owner, [{ title: '团队', points: 10_00 }, ...criteria.toReversed()])
  await tap(manager, '提交')
  await told(manager, '考核指标已修改，请核对后提交')
  await score('团队').fill('5')
  expect(await Promise.all(['利润', '服务', '卫生'].map((title) => score(title).inputValue()))).toEqual(['9', '1', ''])
  // The first submit only brought the notice that the criteria had changed; this one saves. The
  // total is 5 + 9 + 1 = 15, with 卫生 left empty and adding nothing.
  await tap(manager, '提交')
  await told(manager, /^评分成功，\d+月得分15$/)
})
