/*
 * Follows a performance rule from the owner's form to the cook who is paid by it. The owner copies
 * a station's terms, adds a tier, saves, edits and then enables the rule; only after that does the
 * cook open the personal page and look for the same figures. Rejected inputs are tried along the
 * way.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { on, startShop, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('an owner gives a station better terms from those it has, and its cook reads them', async () => {
  const owner = await shop.phone({ user: 'laoban' })
  await owner.open('pages/performance/indexView')
  await on(owner, 'indexView').tap('后厨')
  const form = on(owner, 'chefsView')
  await form.tap('保存')
  await owner.getByRole('status').getByText('请选择档口').waitFor({ state: 'attached' })
  await form.tap('档口')
  await form.choose('热菜')
  await form.tap('复制')
  await form.tap('添加更多梯度')
  await form.fill('业绩超出目标', '90000')
  await form.tap('保存')
  await told(owner, '请选择“奖金”或“提成比例”')
  await form.choose('奖金')
  await form.fill('奖金', '600')
  await form.tap('占菜品分红比例')
  // This entry alone leaves the total off 100 and is refused; 50 for the second person then makes
  // 50 + 50 = 100.
  await form.fill('厨师_孙磊', '50')
  await form.tap('确定')
  await told(owner, '比例总和必须为100')
  await form.fill('厨师长_刘大勇', '50')
  await form.tap('确定')
  await form.tap('保存')
  await told(owner, '保存成功，启用后生效')

  // Whoever changes it twice is told of nobody else's change.
  await form.tap('档口')
  await form.choose('热菜')
  await form.tap('编辑')
  const tiers = () =>
    shop.shop.sql.get<{ tiers: string }>`select tiers from performance_rules order by id desc limit 1`!.tiers
  for (const bonus of ['700', '800']) {
    await form.fill('奖金', bonus)
    await form.tap('保存')
    // Looks in the newest rule for the amount in hundredths, so 700 must appear as 70000. This
    // tells the two rounds apart, which the identical success message can't.
    await expect.poll(tiers, { timeout: 8000 }).toContain(`${bonus}00`)
    await told(owner, '修改成功')
  }

  await form.tap('绩效列表')
  const list = on(owner, 'performanceList')
  await list.choose('待启用')
  await list.tap('热菜')
  await on(owner, 'performanceDetails').tap('立即启用')
  await owner.getByRole('button', { name: '确认' }).click()
  await told(owner, /^启用成功，已停用“热菜”.*起的菜品分红规则$/)
  await on(owner, 'performanceDetails').see('启用中')
  expect(owner.errors).toEqual([])

  const cook = await shop.phone({ user: 'chushi' })
  await cook.open('pages/performance/personPerformance')
  const mine = on(cook, 'personPerformance')
  await mine.choose('档口绩效')
  await mine.see('90000 元')
  await mine.see('50 %')
  await mine.tap('查看设置')
  await on(cook, 'chefsView').see('出菜总额')
  // The line above waits for the page's content first; otherwise a count of zero could merely mean
  // that nothing had loaded.
  expect(await cook.getByRole('button', { name: '保存' }).count()).toBe(0)
  expect(cook.errors).toEqual([])
})
