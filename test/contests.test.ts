/*
 * Takes a contest from the manager's form to the waiter's ranking in one shop. The form is first
 * switched back and forth to see what it keeps, then refused for want of a prize, then accepted.
 * The start is moved in the database before the waiter looks, because the ranking needs days that
 * have already passed.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { on, startShop, tap, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('a manager sets up a contest, and a waiter sees where they stand', async () => {
  const manager = await shop.phone({ user: 'dianzhang' })
  await manager.open('pages/employeeActivity/employeeActivity')
  await tap(manager, '创建新活动')
  const form = manager.locator('[data-route$="/activityView"]')
  // Yuan are no members, and a duel has one winner.
  const { fill, choose, value, tap: tapOn, count } = on(manager, 'activityView')
  // The 5000 belongs to the measure it was typed under: it is absent from the count of referrals
  // and back again with 总业绩. It is emptied afterwards, so the contest is created without a
  // threshold.
  await fill('最低业绩门槛', '5000')
  await choose('推荐新用户')
  expect(await value('最少推荐人次')).toBe('')
  await choose('总业绩')
  expect(await value('最低业绩门槛')).toBe('5000')
  await fill('最低业绩门槛', '')
  // The second winner is out of sight in a duel but not lost: back in 排行榜 there is still a 第2名 to
  // delete. One winner remains, which is why a prize of 200 makes a total of 200 below.
  await tapOn('添加更多获奖人')
  await choose('PK榜')
  expect(await count('获胜者')).toBe(1)
  await choose('排行榜')
  await tapOn('删除第2名')
  for (const day of ['开始日期', '结束日期']) {
    await form.getByRole('button', { name: day }).click()
    await manager.getByText('确认', { exact: true }).filter({ visible: true }).last().click()
  }
  await tap(manager, '创建')
  await told(manager, '请输入奖金或奖品')
  await form.getByLabel('奖金', { exact: true }).fill('200')
  await tap(manager, '创建')
  await told(manager, '创建成功，奖金共200元')
  await manager.getByRole('button', { name: '业绩排行' }).waitFor()
  // It was to begin tomorrow, and runs since yesterday: soon after midnight, today's few guests alone would decide it.
  shop.shop.sql.run`update contests set start_time = start_time - 2 * 24 * 3600`

  const waiter = await shop.phone({ user: 'fuwuyuan' })
  await waiter.open('pages/employeeActivity/employeeActivity')
  await waiter.getByText('NO.').waitFor()
  await waiter.getByText('¥ 200').waitFor()
  await waiter.getByRole('button', { name: '业绩排行' }).last().click()
  await waiter.getByText('NO.1 奖金 : 200元;').waitFor()
  await waiter.getByText('王小芳').waitFor()
  expect([...manager.errors, ...waiter.errors]).toEqual([])
})
