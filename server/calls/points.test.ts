/*
 * Runs the points calls end to end against a fresh test shop, with each role speaking through its
 * own phone. The first test follows a rule from creation through a deduction to every page that
 * shows its total; the other two cover monthly assessments, including changed criteria,
 * corrections and the turn of a month. Steps within a test build on one another, so their order
 * matters.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { testShop } from '../testing.ts'

test('points are given by rules, shared with a superior, and add up everywhere', async () => {
  const { phone } = testShop()
  const [manager, head, waiter] = [phone('dianzhang'), phone('jingli'), phone('fuwuyuan')]
  // Binding the path leaves a function of the body alone; the `null` is just an unused `this`.
  const handle = manager.call.bind(null, 'manager/pointsrules/handle/')
  await manager.call('manager/pointscategory/handle/', { name: '迟到早退', type: 0 })
  const category_id = (await manager.call('manager/pointscategory/index/', {})).data.find(
    ({ name }) => name === '迟到早退',
  )!.id
  // Type 0 is a deduction, so the 2 and 5 entered here as positive numbers come back as -2 and -5
  // below. `jointly` is the percentage that a superior shares.
  const late = { id: '', category_id, content: '迟到30分钟以内', type: 0, points: 2, points_float: 5, jointly: 30 }
  await expect(handle({ ...late, points: '', points_float: '' })).rejects.toThrow('请输入分值')
  await expect(handle({ ...late, points: 5, points_float: 2 })).rejects.toThrow('最高分值应大于最低分值')
  await handle(late)
  // With `all` set the call returns a bare array instead of a page object, hence the cast.
  const [rule] = (await waiter.call('manager/pointsrules/index/', { all: 1, category_id })) as { id: number }[]
  expect(rule).toMatchObject({ points: -2, points_float: -5, jointly: 30 })

  const deduct = (points: number, employee_id = waiter.id) =>
    manager.call('manager/points/handle/', { employee_id, rules: rule!.id, points, jointly_id: String(head.id) })
  const before = await waiter.call('points/person/', { employee_id: waiter.id })
  // For a rule from -2 to -5, 5 has the wrong sign, 0 is too little and -6 too much. The message
  // states the range without signs.
  for (const wrong of [5, 0, -6]) await expect(deduct(wrong)).rejects.toThrow('请填2到5分')
  await expect(deduct(-3, manager.id)).rejects.toThrow('不能给自己评分')
  await deduct(-2.5)
  // A category cannot go while a rule still belongs to it, so the rule is deleted next. The points
  // already given must survive that, with the rule's text.
  await expect(manager.call('manager/pointscategory/del/', { id: category_id })).rejects.toThrow(
    '该类别下还有1条制度（迟到30分钟以内），不能删除',
  )
  await manager.call('manager/pointsrules/del/', { id: rule!.id })

  const mine = await waiter.call('points/person/', { employee_id: waiter.id, advanced: '0' })
  expect(mine.points.total).toBe(before.points.total - 2.5)
  expect(mine.data[0]).toMatchObject({ item: '扣分', rules: '迟到30分钟以内', points: -2.5, manager_name: '林秀英' })
  const theirs = await head.call('points/person/', { employee_id: head.id })
  // The superior's share is 30% of the deduction: -2.5 × 0.3 = -0.75.
  expect(theirs.data[0]).toMatchObject({ item: '连带扣分', points: -0.75 })
  const list = await waiter.call('points/index/', { department_type: 0 })
  expect(list.data.find(({ id }) => id === waiter.id)).toMatchObject({ total: mine.points.total, phone: '' })
  await expect(waiter.call('points/person/', { employee_id: head.id })).rejects.toThrow('只能查看自己的积分')
})

test('a month has one assessment, made by the criteria of its day', async () => {
  const { phone } = testShop()
  const [manager, waiter] = [phone('dianzhang'), phone('fuwuyuan')]
  // One maximum is a number and the other a string, and both must be accepted as scores to check
  // against.
  const criteria = [
    { title: '利润', points: 10 },
    { title: '服务', points: '5' },
  ]
  await expect(waiter.call('manager/pointsrules/manager/', { content: criteria })).rejects.toThrow('没有此权限')
  await manager.call('manager/pointsrules/manager/', { department_id: 1, content: criteria })
  const ask = () => waiter.call('points/person/', { employee_id: waiter.id })
  const { total } = (await ask()).points
  // Scores are matched to the criteria by position, and `null` stands for a score left blank.
  const score = (...content: (number | null)[]) =>
    manager.call('manager/points/manager/', { employee_id: waiter.id, department_id: 1, content })
  await expect(score(11, 1)).rejects.toThrow('“利润”请填0到10分')
  // One score for two criteria means the form was filled in against another list, so it is refused
  // rather than matched in part.
  await expect(score(8)).rejects.toThrow('考核指标已修改')
  await expect(score(null, null)).rejects.toThrow('请输入分值')
  const month = dayjs().format('M月')
  expect(await score(8, 4)).toBe(`评分成功，${month}得分12`)
  // One score is corrected.
  expect(await score(7.5, null)).toBe(`评分成功，${month}得分11.5`)
  // The criteria change after the assessment was made. What follows must still show the old titles
  // and maximum, since an assessment keeps the criteria it was scored by.
  await manager.call('manager/pointsrules/manager/', { content: [{ title: '卫生', points: 20 }] })

  const { manager: current, points, data } = await ask()
  // The correction replaces the earlier score: 7.5 plus the kept 4 adds 11.5 to the total, not 12
  // and 11.5 together. For the same reason the month has a single row.
  expect(points.total).toBe(total + 11.5)
  expect(current).toMatchObject({
    points: 11.5,
    content: [{ title: '利润', points: 7.5, rules_points: 10 }, { points: 4 }],
  })
  const rows = data.filter(({ item }) => item === '月评分')
  expect(rows).toHaveLength(1)
  const kept = await waiter.call('manager/points/getmanager/', { employee_id: waiter.id, month: rows[0]!.month! })
  expect(kept.content.map(({ title }) => title)).toEqual(['利润', '服务'])
})

test('a month that has just ended can still be assessed, and a colleague is overruled knowingly', async () => {
  const { shop, phone } = testShop()
  const [manager, owner, waiter] = [phone('dianzhang'), phone('laoban'), phone('fuwuyuan')]
  await manager.call('manager/pointsrules/manager/', { content: [{ title: '服务', points: 10 }] })
  const score = (person: typeof manager, month: string | undefined, points: number) =>
    person.call('manager/points/manager/', { employee_id: waiter.id, month, content: [points] })
  const first = dayjs().startOf('month')
  // The names are relative to the clock set below. If the test runs in June, `before` is May,
  // `last` is June and `next` is July.
  const [before, last, next] = [-1, 0, 1].map((step) => first.add(step, 'month').format('YYYYMM'))
  // Moves the shop's clock to nine o'clock on the third of the following month, so the real
  // current month becomes the one that has just ended.
  shop.now = () => first.add(1, 'month').date(3).hour(9).unix()
  await score(manager, last, 8)
  // Without a month the score goes to the current one by the shop's clock, which is `next`.
  await score(manager, undefined, 5)
  await expect(score(manager, before, 5)).rejects.toThrow('只能评本月或上月')
  // The first try by somebody else is refused with a warning that names the earlier assessor; the
  // same call repeated goes through and overwrites the 8 with 6.
  await expect(score(owner, last, 6)).rejects.toThrow('林秀英已评过分，再次提交会覆盖')
  await score(owner, last, 6)

  const shown = async (month: string, first: dayjs.Dayjs) => {
    const [start, end] = [first, first.endOf('month')].map((day) => day.format('YYYY-MM-DD'))
    const { manager, points } = await waiter.call('points/person/', { employee_id: waiter.id, start, end, month })
    return [manager && manager.month, manager && manager.points, points.month]
  }
  expect(await shown(last!, first)).toEqual([last, 6, 6])
  expect(await shown(next!, first.add(1, 'month'))).toEqual([next, 5, 5])
  // A month without an assessment shows the current one instead, here the 5 points of `next`. The
  // month's own points are cut off by the slice and not checked.
  expect((await shown(before!, first.subtract(1, 'month'))).slice(0, 2)).toEqual([next, 5])
})
