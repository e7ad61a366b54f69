import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { percent, quietMonth, yuan } from '../../testing/month.ts'
import { keepJobs } from '../people/jobs.ts'
import { reverseCheckout } from '../payments/settlement.ts'

test('new terms in mid-month go on from what was reached, and pay nothing again', async () => {
  const { owner, idOf, agree, serve, earned, phone } = quietMonth()
  const waiters = { department_id: idOf('departments', '服务员') }
  const first = await agree({ ...waiters, rules: { 100: yuan(50) } })
  await serve({ 宫保鸡丁: 3 })
  expect(await earned('fuwuyuan')).toBe(50)
  // 126 so far: the bonus for 100 was paid, and from 150 on there is a tenth. 42 more are 18 beyond that.
  const { said } = await agree({ ...waiters, rules: { 100: yuan(60), 150: percent(10) } })
  expect(said).toBe('启用成功，已停用“服务员”2027年4月15日起的订单分红规则')
  await serve({ 宫保鸡丁: 1 })
  expect(await earned('fuwuyuan')).toBe(51.8)
  // Taken up again, the first one knows what came between; terms of one's own go on from there, too.
  await owner.call('admin/performance/enable/', { id: first.id, start_time: 0 })
  await serve({ 宫保鸡丁: 1 })
  await agree({ employee_id: [phone('fuwuyuan').id], rules: { 200: percent(10) } })
  await serve({ 宫保鸡丁: 1 })
  expect(await earned('fuwuyuan')).toBe(56)
})

test('a bonus that the month has reached stays, whatever terms it was reached by', async () => {
  const { idOf, agree, serve, sendBack, earned } = quietMonth()
  const waiters = { department_id: idOf('departments', '服务员') }
  await agree({ ...waiters, rules: { 100: yuan(50) } })
  const first = await serve({ 宫保鸡丁: 3 })
  await agree({ ...waiters, rules: { 100: yuan(50), 200: percent(10) } })
  const second = await serve({ 宫保鸡丁: 3 })
  expect(await earned('fuwuyuan')).toBe(55.2)
  // Without the first 126, the second ones would have reached it; without both nothing would.
  await sendBack(first)
  expect(await earned('fuwuyuan')).toBe(50)
  await sendBack(second)
  expect(await earned('fuwuyuan')).toBe(0)
})

test('who joins a station after a bonus was reached gets their part of it once the first dishes come back', async () => {
  const { idOf, agree, serve, sendBack, earned, phone, shop } = quietMonth()
  const stall_id = idOf('stalls', '热菜')
  const [cook, other] = [phone('chushi').id, phone('majun').id]
  shop.sql.run`update dishes set stall_id = ${stall_id} where name = '宫保鸡丁'`
  shop.sql.run`update staff set stall_id = ${stall_id} where account_id in (${cook}, ${other})`
  keepJobs(shop)
  await agree({ stall_id, stall_rules: { [cook]: 100 }, rules: { 100: yuan(50) } })
  const first = await serve({ 宫保鸡丁: 3 })
  await agree({ stall_id, stall_rules: { [cook]: 50, [other]: 50 }, rules: { 100: yuan(50) } })
  await serve({ 宫保鸡丁: 3 })
  expect([await earned('chushi'), await earned('majun')]).toEqual([50, 0])
  await sendBack(first)
  expect([await earned('chushi'), await earned('majun')]).toEqual([25, 25])
})

test('a share ends with the work at the station, and whoever joins in begins where the others are', async () => {
  const { owner, idOf, agree, serve, earned, phone, shop } = quietMonth()
  const [hot, cold] = [idOf('stalls', '热菜'), idOf('stalls', '凉菜')]
  shop.sql.run`update dishes set stall_id = ${hot} where name = '宫保鸡丁'`
  const [cook, chef, other] = ['chushi', 'chushizhang', 'majun'].map((name) => phone(name).id) as [
    number,
    number,
    number,
  ]
  const rules = { 100: percent(10) }
  const { id } = await agree({ stall_id: hot, stall_rules: { [cook]: 50, [chef]: 50 }, rules })
  await serve({ 宫保鸡丁: 3 })
  expect([await earned('chushi'), await earned('chushizhang')]).toEqual([1.3, 1.3])

  const job = { department_id: idOf('departments', '厨师') }
  const renew = '保存成功，请重新设置“热菜”的分红比例'
  expect(await owner.call('manager/account/charge/', { id: cook, ...job, stall_id: cold })).toBe(renew)
  expect(await owner.call('manager/account/charge/', { id: other, ...job, stall_id: hot })).toBe(renew)
  expect(await owner.call('manager/account/charge/', { id: other, ...job, discount: 90 })).toBe('保存成功')
  expect((await owner.call('admin/performance/view/', { id })).members).toEqual([
    { id: chef, name: '刘大勇', share: 50, ended: false },
    { id: cook, name: '孙磊', share: 50, ended: true },
  ])
  await serve({ 宫保鸡丁: 1 })
  expect([await earned('chushi'), await earned('chushizhang')]).toEqual([1.3, 3.4])
  await agree({ stall_id: hot, stall_rules: { [other]: 50, [chef]: 50 }, rules })
  await serve({ 宫保鸡丁: 1 })
  expect([await earned('chushi'), await earned('chushizhang'), await earned('majun')]).toEqual([1.3, 5.5, 2.1])
  const next = { stall_id: hot, stall_rules: { [other]: 70, [chef]: 30 }, is_global: 0, type: 0, rules } as const
  await owner.call('admin/performance/handle/', next)
  expect(await owner.call('manager/account/del/', { id: other })).toBe('删除成功，请重新设置“热菜”的分红比例')
  const waiting = (await owner.call('admin/performance/index/', { period: 1 })).find(({ stall_name }) => stall_name)!
  await expect(owner.call('admin/performance/enable/', { id: waiting.id, start_time: 0 })).rejects.toThrow(
    '已不在该档口',
  )
})

test('whoever leaves a station is missing from the shares of next month, too', async () => {
  const { owner, idOf, agree, phone, shop } = quietMonth()
  const [hot, cold] = [idOf('stalls', '热菜'), idOf('stalls', '凉菜')]
  const [cook, chef] = [phone('chushi').id, phone('chushizhang').id]
  const moves = (id: number, stall_id: number) =>
    owner.call('manager/account/charge/', { id, department_id: idOf('departments', '厨师'), stall_id })
  shop.sql.run`update staff set stall_id = ${hot} where account_id in (${cook}, ${chef})`
  keepJobs(shop)
  const { id } = await agree(
    { stall_id: hot, stall_rules: { [cook]: 60, [chef]: 40 }, rules: { 0: percent(10) } },
    '2027-05-01 00:00',
  )
  expect(await moves(cook, cold)).toBe('保存成功，请重新设置“热菜”的分红比例')
  // With the last of them nobody is left to share with, until one comes without a share.
  const cooks = shop.sql.all<{
    id: number
  }>`select account_id as id from staff where stall_id = ${hot} and account_id <> ${chef}`
  for (const other of cooks) await moves(other.id, cold)
  expect(await moves(chef, cold)).toBe('保存成功')
  expect(await moves(phone('majun').id, hot)).toBe('保存成功，请重新设置“热菜”的分红比例')
  await owner.call('admin/performance/disable/', { id, end_time: 0 })
  expect(await moves(cook, hot)).toBe('保存成功')
})

test('guests bring nobody more than they have paid, however many are typed in', async () => {
  const { shop, idOf, agree, serve, earned } = quietMonth()
  shop.sql
    .run`create trigger crowd after update of start_time on orders begin update orders set people = 10 where id = new.id; end`
  await agree({ department_id: idOf('departments', '服务员'), type: 3, rules: { 0: yuan(1), 8: yuan(2) } })
  await serve({ 可乐: 1 })
  expect(await earned('fuwuyuan')).toBe(3)
  await serve({ 宫保鸡丁: 1 })
  expect(await earned('fuwuyuan')).toBe(3 + 5 + 2 * 5)
})

test('a station is deleted also when its rule began, earned and ended within a second', async () => {
  const { owner, idOf, agree, serve, phone, shop } = quietMonth()
  const [now, stall_id, cook] = [shop.now(), idOf('stalls', '凉菜'), phone('chushi').id]
  shop.now = () => now
  shop.sql.run`update staff set stall_id = ${stall_id} where account_id = ${cook}`
  keepJobs(shop)
  shop.sql.run`update dishes set stall_id = iif(name = '宫保鸡丁', ${stall_id}, null)`
  await agree({ stall_id, stall_rules: { [cook]: 100 }, rules: { 0: percent(10) } })
  await serve({ 宫保鸡丁: 1 })
  shop.sql.run`update dishes set stall_id = null`
  shop.sql.run`update staff set stall_id = null`
  expect(await owner.call('manager/stalls/del/', { id: stall_id, store_id: 1 })).toBe('删除成功，它的绩效规则也已停用')
})

test('what was handed on stays where it is, and comes back from whoever holds it', async () => {
  const { owner, idOf, agree, serve, earned, phone, shop } = quietMonth()
  const stall_id = idOf('stalls', '热菜')
  shop.sql.run`update dishes set stall_id = ${stall_id} where name = '宫保鸡丁'`
  const [cook, other, third] = ['chushi', 'majun', 'gaofeng'].map((name) => phone(name)) as [Phone, Phone, Phone]
  type Phone = ReturnType<typeof phone>
  await agree({ stall_id, stall_rules: { [cook.id]: 100 }, rules: { 0: percent(10) } })
  const meal = await serve({ 宫保鸡丁: 2 })
  const held = async ({ call }: Phone) =>
    (await call('my/dividends/', { allocated: 0 })).data.find(({ dividends }) => dividends > 0)!.id
  await cook.call('my/dividends/allocate/', { id: await held(cook), to: [{ employee_id: other.id, sum: 6 }] })
  await other.call('my/dividends/allocate/', { id: await held(other), to: [{ employee_id: third.id, sum: 5 }] })
  const all = () => Promise.all(['chushi', 'majun', 'gaofeng'].map(earned))
  expect(await all()).toEqual([2.4, 1, 5])

  const acting = { ...shop, staff: { id: owner.id, store_id: 1 } }
  shop.transaction(() => reverseCheckout(acting, meal.order_id))
  expect(await all()).toEqual([0, 0, 0])
  await meal.checkout()
  expect(await all()).toEqual([2.4, 1, 5])

  await meal.cashier.call('order/back/', { id: (await meal.view()).dishes[0]!.id })
  const [request] = (await owner.call('manager/authorization/index/', {})).data
  await owner.call('manager/authorization/approve/', { id: request!.id })
  expect(await all()).toEqual([0, 0, 0])

  // What comes back once the month is over and paid comes off the next one.
  const last = await serve({ 宫保鸡丁: 1 })
  await cook.call('my/dividends/allocate/', { id: await held(cook), to: [{ employee_id: other.id, sum: 3 }] })
  expect(await all()).toEqual([1.2, 3, 0])
  await last.cashier.call('order/back/', { id: (await last.view()).dishes[0]!.id })
  const { now } = shop
  shop.now = () => dayjs('2027-05-02 12:00').unix()
  const [next] = (await owner.call('manager/authorization/index/', {})).data
  await owner.call('manager/authorization/approve/', { id: next!.id })
  expect(await all()).toEqual([-1.2, -3, 0])
  for (const [{ call }, april, may] of [
    [cook, 1.2, -1.2],
    [other, 3, -3],
  ] as const)
    for (const [month, sum] of [
      ['2027-04', april],
      ['2027-05', may],
    ] as const) {
      expect((await call('my/salary/', { type: 2, day: `${month}-01` })).bar.bonus).toBe(sum)
      const range = { start: `${month}-01`, end: `${month}-30` }
      expect((await call('my/dividends/', range)).sum.dividends_order).toBe(sum)
    }
  shop.now = now

  await serve({ 宫保鸡丁: 1 })
  const late = { id: [await held(cook)], to: other.id }
  const isMovable = async () => (await cook.call('my/dividends/', { allocated: 0 })).data[0]!.movable
  expect(await isMovable()).toBe(true)
  shop.now = () => dayjs('2027-06-01').unix()
  expect(await isMovable()).toBe(false)
  await expect(cook.call('my/reallocate/', late)).rejects.toThrow('只能调拨本月和上月的业绩')
  shop.now = () => dayjs('2027-05-31').unix()
  // Last month's list still has it as it was paid, and nothing is left of it to be handed on.
  const paid = async () => (await cook.call('my/dividends/', { start: '2027-04-15', end: '2027-04-30' })).data[0]!
  expect(await paid()).toMatchObject({ id: late.id[0], dividends: 4.2, movable: true })
  await cook.call('my/reallocate/', late)
  expect(await paid()).toMatchObject({ id: late.id[0], dividends: 4.2, movable: false })
})

test('what was shared with several colleagues has a row for each, and is one thing to whoever hands on the rest', async () => {
  const { idOf, agree, serve, comes, phone } = quietMonth()
  await agree({ department_id: idOf('departments', '服务员'), rules: { 0: percent(10) } })
  await serve({ 宫保鸡丁: 1 })
  const [waiter, ...others] = ['fuwuyuan', 'huangli', 'heting'].map((name) => phone(name))
  const rows = async (asked: { rule_type?: 0; allocated?: 1 }) =>
    (await waiter!.call('my/dividends/', { rule_type: 0, ...asked })).data
  const { id } = (await rows({}))[0]!
  for (const [index, other] of others.entries()) {
    comes(`2027-05-0${index + 2} 12:00`)
    await waiter!.call('my/dividends/allocate/', { id, to: [{ employee_id: other.id, sum: 1 + index }] })
  }
  const [paid, given] = [await rows({}), await rows({ allocated: 1 })]
  expect(paid.map(({ dividends, movable }) => [dividends, movable])).toEqual([
    [-2, false],
    [-1, false],
    [4.2, true],
  ])
  expect(given.map(({ dividends }) => dividends).toSorted()).toEqual([1, 2])
  for (const list of [paid, given]) expect(new Set(list.map((row) => row.id)).size).toBe(list.length)

  await waiter!.call('my/reallocate/', { id: paid.map((row) => row.id), to: others[0]!.id })
  expect((await rows({})).reduce((sum, { dividends }) => sum + dividends, 0)).toBeCloseTo(0)
  expect((await rows({ allocated: 1 })).map(({ dividends }) => dividends).toSorted()).toEqual([2, 2.2])
})

test('what a month that was over brought again can be handed on for as long as the work itself', async () => {
  const { shop, owner, idOf, agree, serve, comes, phone } = quietMonth()
  await agree({ department_id: idOf('departments', '服务员'), rules: { 0: percent(10) } })
  const meal = await serve({ 宫保鸡丁: 1 })
  comes('2027-05-02 12:00')
  shop.transaction(() => reverseCheckout({ ...shop, staff: { id: owner.id, store_id: 1 } }, meal.order_id))
  comes('2027-05-03 12:00')
  await meal.checkout()
  const rows = async () =>
    (await phone('fuwuyuan').call('my/dividends/', {})).data.map(({ dividends, movable }) => [dividends, movable])
  const paid = [4.2, -4.2, 4.2]
  expect(await rows()).toEqual(paid.map((sum) => [sum, sum > 0]))
  comes('2027-06-01 12:00')
  expect(await rows()).toEqual(paid.map((sum) => [sum, false]))
})
