import { afterAll, beforeAll, expect, test } from 'vitest'
import { on, startShop, tap, told, type RunningShop } from './harness.ts'

let shop: RunningShop
beforeAll(async () => void (shop = await startShop()))
afterAll(() => shop.close())

test('a cook is given a mentor, passes the last dish, and the mentor finds the subsidy on their pay', async () => {
  const manager = await shop.phone({ user: 'dianzhang' })
  await manager.open('pages/teach/teachIndexManage')
  await tap(manager, '添加师徒关系')
  const form = manager.locator('[data-route$="/teachRelationshipAlloc"]')
  await form.getByText('技能类(后厨)').click()
  for (const [who, name] of Object.entries({ 师傅: '刘大勇', 徒弟: '孙磊' })) {
    await form.getByRole('button', { name: who }).click()
    const person = manager.getByRole('dialog').getByText(name)
    await person.waitFor()
    // Nobody is their own mentor.
    expect(await manager.getByRole('dialog').getByText('刘大勇').count()).toBe(who === '师傅' ? 1 : 0)
    await person.click()
  }
  for (const day of ['开始时间', '结束时间']) {
    await form.getByRole('button', { name: day }).click()
    await manager.getByText('确认', { exact: true }).filter({ visible: true }).last().click()
  }
  await form.getByText('菜品学习清单').click()
  for (const name of ['水煮鱼', '毛血旺']) await manager.getByRole('checkbox', { name }).click()
  await tap(manager, '确认')
  await tap(manager, '删除')
  await form.getByLabel('出师补贴').fill('300')
  await tap(manager, '保存')
  await told(manager, '添加成功')

  const mentor = await shop.phone({ user: 'chushizhang' })
  await mentor.open('pages/teach/teachInfo')
  await mentor.getByRole('button', { name: '孙磊' }).click()
  await mentor.getByRole('button', { name: '待考核' }).click()
  await tap(mentor, '确定')
  await tap(mentor, '出师')
  await tap(mentor, '确定')
  await told(mentor, '孙磊已出师')
  await mentor.open('pages/property/property_index')
  await expect.poll(() => mentor.locator('[data-route$="/property_index"]').textContent()).toContain('300')
  expect([...manager.errors, ...mentor.errors]).toEqual([])
})

test('a target that is set anew shows on the way back', async () => {
  const manager = await shop.phone({ user: 'dianzhang' })
  const { id } = shop.shop.sql.get<{ id: number }>`select id from accounts where username = 'fuwuyuan'`!
  await manager.open(`pages/partner/goalDetail?employee_id=${id}`)
  const target = manager.locator('[data-route$="/goalDetail"]').getByLabel('业绩金额')
  for (const sum of ['30000', '45000']) {
    await tap(manager, '制定目标')
    const typed = on(manager, 'partner/goal')
    await typed.fill('业绩金额', '1')
    await typed.tap('重置业绩金额')
    await typed.fill('业绩金额', sum)
    await tap(manager, '保存')
    await manager.waitForURL('**/goalDetail?**')
    await expect.poll(() => target.inputValue()).toBe(sum)
  }
})

test('whoever goes on from a partner finds their sheet again, unless it was closed or they have left meanwhile', async () => {
  const { sql } = shop.shop
  sql.run`insert into partners (store_id, employee_id) select 1, id from accounts where username = 'fuwuyuan'`
  const owner = await shop.phone({ user: 'laoban' })
  await owner.open('pages/partner/partner')
  await owner.locator('.partner-node').click()
  const sheet = owner.getByRole('dialog').getByText('基本工资')
  await tap(owner, '分红奖金')
  await owner.waitForURL('**/order_list?**')
  await owner.goBack()
  await sheet.waitFor()
  await tap(owner, '分红奖金')
  await owner.waitForURL('**/order_list?**')
  sql.run`delete from staff where account_id = (select employee_id from partners)`
  await owner.goBack()
  await owner.waitForURL('**/partner')
  await owner.settle()
  expect(await sheet.isVisible()).toBe(false)
  await owner.locator('.partner-node').click()

  const { promise: closed, resolve: close } = Promise.withResolvers<void>()
  await owner.route('**/*.js', (route) => closed.then(() => route.continue()))
  await tap(owner, '积分')
  await tap(owner, '关闭')
  close()
  await owner.waitForURL('**/scoreDetail?**')
  await owner.goBack()
  await owner.waitForURL('**/partner')
  await owner.settle()
  expect(await sheet.isVisible()).toBe(false)
})

test('whoever did not sell enough within the agreed days is no apprentice any more; a cook can still be examined', async () => {
  const { sql } = shop.shop
  sql.run`delete from apprenticeships where graduated is null`
  const over = Math.floor(Date.now() / 1000) - 24 * 3600
  for (const [type, mentee] of ['heting', 'chushi'].entries())
    sql.run`
      insert into apprenticeships (store_id, type, mentor_id, mentee_id, start_time, end_time, achievement, bonus, ratio,
        mentee_clause, mentor_clause, create_time, counted_from)
      select 1, ${type}, mentors.id, mentees.id, 1, ${over}, 100, 0, 0, '', '', 1, 1
      from accounts as mentors join accounts as mentees on mentees.username = ${mentee} where mentors.username = 'jingli'`
  const manager = await shop.phone({ user: 'dianzhang' })
  await manager.open('pages/teach/teachIndexManage')
  const rows = manager.locator('.list-row')
  await rows.filter({ hasText: '何婷' }).getByText('已到期').waitFor()
  await rows.filter({ hasText: '孙磊' }).getByText('学徒中').waitFor()
  const mentor = await shop.phone({ user: 'jingli' })
  await mentor.open('pages/teach/teachInfo')
  await mentor.getByText('已到期').waitFor()
})
