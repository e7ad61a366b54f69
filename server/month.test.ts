import { expect, test } from 'vitest'
import { contestType, departmentType, raceType } from '#contract/codes.ts'
import { checkoutTable, customer } from './testing/checkout.ts'
import { percent, quietMonth, yuan } from './testing/month.ts'
import { till } from './testing/till.ts'
import { endContests } from './shop/contests/ending.ts'
import { keepJobs } from './shop/people/jobs.ts'

test('a waitress’s and a cook’s month by hand: rules change, dishes come back, a bill stays open, a month ends', async () => {
  const base = quietMonth()
  const { shop, phone, owner, idOf, agree, serve, sendBack, comes } = base
  const { sql } = shop
  const [waitress, apprentice, cook, other, idle] = ['fuwuyuan', 'heting', 'chushi', 'majun', 'gaofeng'].map((name) =>
    phone(name),
  ) as [Phone, Phone, Phone, Phone, Phone]
  type Phone = ReturnType<typeof phone>
  const station = idOf('stalls', '热菜')
  sql.run`update dishes set stall_id = iif(name = '宫保鸡丁', ${station}, null), gross_profit = iif(name = '宫保鸡丁', 2000, 100)
    where store_id = 1`
  sql.run`update staff set stall_id = iif(account_id = ${cook.id}, ${station}, null) where store_id = 1`
  keepJobs(shop)
  const payOf = async ({ call }: Phone, month: string) => {
    const { bar } = await call('my/salary/', { type: 2, day: `${month}-01` })
    return [bar.bonus, bar.award]
  }

  // A contest of recharges for the front hall, one of margins for the kitchen.
  const contest = { activity_type: contestType.board, start_date: '2027-04-16', end_date: '2027-04-30' }
  const promise = (department: 0 | 1, race_type: 2 | 3, bonus: string) =>
    owner.call('admin/incentive/handle/', {
      ...contest,
      department,
      race_type,
      start_line: '1',
      award: [{ bonus, prize: '' }],
    })
  await promise(departmentType.hall, raceType.recharges, '300')
  await promise(departmentType.kitchen, raceType.margin, '200')

  comes('2027-04-16 11:00')
  const waiters = { department_id: idOf('departments', '服务员') }
  await agree({ ...waiters, rules: { 100: yuan(50) } })
  await agree({ ...waiters, type: 3, rules: { 0: yuan(1) } })
  await agree({ stall_id: station, stall_rules: { [cook.id]: 100 }, type: 1, rules: { 0: yuan(2) } })
  const first = await serve({ 宫保鸡丁: 3 })
  await agree({ ...waiters, rules: { 100: yuan(50), 200: percent(10) } })
  await serve({ 宫保鸡丁: 3 })
  // 252 came in: the bonus for 100, a tenth of 52; four guests; six dishes.
  expect([await payOf(waitress, '2027-04'), await payOf(cook, '2027-04')]).toEqual([
    [50 + 5.2 + 4, 0],
    [12, 0],
  ])
  // 126 are left, and two guests who paid.
  await sendBack(first)
  expect([await payOf(waitress, '2027-04'), await payOf(cook, '2027-04')]).toEqual([
    [50 + 2, 0],
    [6, 0],
  ])

  // A cola for 0.68 that is let go, and dishes for nothing, bring nobody anything, however many are said to have eaten.
  const trick = await checkoutTable({ base, seller: 'fuwuyuan', table: 'V03' })
  sql.run`update orders set people = 20 where id = ${trick.order_id}`
  sql.run`update dishes set selling_price = iif(name = '可乐', 68, 0), vip_price = 0 where name in ('可乐', '宫保鸡丁')`
  await trick.order({ 可乐: 1, 宫保鸡丁: 20 })
  await trick.checkout()

  // Of a recharge that pays the dinner as well, the mentor has a share in what was for the card.
  comes('2027-04-20 18:00')
  await owner.call('manager/mentor/relation/', {
    ...{ type: 0, mentor_id: waitress.id, mentee_id: apprentice.id, achievement: 1000, ratio: 10 },
    ...{ start_time: '2027-04-20', end_time: '2027-06-20' },
  })
  const dinner = await checkoutTable({ base, seller: 'heting', table: 'V04' })
  await dinner.order({ 宫保鸡丁: 2, 可乐: 3 })
  const whole = { consume_sn: dinner.order_sn, checkout: true }
  await till({ shop: base.shop, cashier: apprentice }).pay(204 + 81.6, '充2倍餐费减20%', whole)
  await till({ shop: base.shop, cashier: waitress }).pay(220)

  // One forgotten table keeps the contests open, and nobody is told that they have won or lost.
  comes('2027-04-30 21:00')
  const forgotten = await checkoutTable({ base, seller: 'huangli', table: 'V05' })
  await forgotten.order({ 宫保鸡丁: 1 })
  comes('2027-05-01 00:30')
  const results = async ({ call }: Phone) =>
    (await call('incentive/result/', { activity_type: contestType.board })).data.map(({ winner, bonus }) => [
      winner,
      bonus,
    ])
  expect([await results(waitress), await results(idle)]).toEqual([[[null, 0]], [[null, 0]]])
  const april = [await payOf(waitress, '2027-04'), await payOf(cook, '2027-04')]
  expect(april).toEqual([
    [52, 20.4],
    [6 + 4, 0],
  ])

  // Wages are paid. What comes now is May's: the prizes, the forgotten dish, and what the cook hands on of April's.
  comes('2027-05-03 10:00')
  await forgotten.pay(customer.pays)
  await forgotten.checkout()
  shop.transaction(() => endContests(shop))
  const dishes = { start: '2027-04-01', end: '2027-04-30' }
  const [dish] = (await cook.call('my/dividends/', { ...dishes, allocated: 0 })).data.filter(
    ({ dividends }) => dividends === 6,
  )
  await cook.call('my/reallocate/', { id: [dish!.id], to: other.id })
  expect((await cook.call('my/dividends/', { ...dishes, allocated: 1 })).data).toMatchObject([
    { dividends: 6, employee_name: '马军' },
  ])
  expect((await cook.call('my/dividends/', { ...dishes, allocated: 0 })).sum.dividends_order).toBe(4)
  expect([await payOf(waitress, '2027-04'), await payOf(cook, '2027-04')]).toEqual(april)
  expect(await Promise.all([waitress, cook, other, idle].map((person) => payOf(person, '2027-05')))).toEqual([
    [0, 300],
    [2 - 6, 200],
    [6, 0],
    [0, 0],
  ])
  expect([await results(waitress), await results(apprentice), await results(idle)]).toEqual([
    [[1, 300]],
    [[0, 0]],
    [[0, 0]],
  ])
})

test('wages by hand: one moves and one leaves while guests eat, and some stay past the midnight from which another rule holds', async () => {
  const base = quietMonth()
  const { shop, phone, owner, idOf, agree, comes } = base
  const [leaver, mover, stayer] = ['fuwuyuan', 'huangli', 'heting'].map((name) => phone(name).id) as [
    number,
    number,
    number,
  ]
  const station = idOf('stalls', '热菜')
  shop.sql.run`update dishes set stall_id = iif(name = '宫保鸡丁', ${station}, null) where store_id = 1`
  /** Guests at somebody's table, who eat for 126 yuan */
  const sit = async (table: string, host: number) => {
    const { id } = shop.sql.get<{ id: number }>`select id from tables where name = ${table}`!
    await owner.call('manager/account/allot', { id: host, table: [id] })
    const meal = await checkoutTable({ base, table })
    await meal.order({ 宫保鸡丁: 3 })
    return async () => {
      await meal.pay(customer.pays)
      await meal.checkout()
    }
  }
  const wages = async (month: string) => {
    const departments = await Promise.all(
      ([0, 1] as const).map((department) => owner.call('admin/salary/index/', { month, type: '', department })),
    )
    return departments.map(({ data }) =>
      Object.fromEntries(
        data.data.filter(({ id }) => [leaver, mover, stayer].includes(id)).map((row) => [row.employee_name, row.sum]),
      ),
    )
  }

  for (const id of [leaver, mover, stayer]) await owner.call('manager/account/charge/', { id, salary: { 0: 3000 } })
  const waiters = { department_id: idOf('departments', '服务员') }
  await agree({ ...waiters, rules: { 0: percent(5) } })
  await agree({ ...waiters, rules: { 100: yuan(500) } }, '2027-05-01 00:00')

  comes('2027-04-20 12:00')
  const lunch = await sit('A05', mover)
  await owner.call('manager/account/charge/', {
    id: mover,
    department_id: idOf('departments', '厨师'),
    stall_id: station,
  })
  await agree({ stall_id: station, stall_rules: { [mover]: 100 }, type: 1, rules: { 0: yuan(2) } })
  await lunch()
  comes('2027-04-25 18:00')
  const dinner = await sit('A06', leaver)
  await owner.call('manager/account/del/', { id: leaver })
  await dinner()
  comes('2027-04-30 23:00')
  const night = await sit('A07', stayer)
  comes('2027-05-01 00:10')
  await night()
  await (
    await sit('A08', stayer)
  )()

  // A twentieth of 126 for each table; the station made three dishes on the 25th, and three on the 30th.
  expect(await wages('202704')).toEqual([{ 王小芳: 25 * 100 + 6.3, 何婷: 3000 + 6.3 }, { 黄丽: 3000 + 6.3 + 6 * 2 }])
  // The 1st of May: a day's pay, 500 for more than 100, and three dishes.
  expect(await wages('202705')).toEqual([{ 何婷: 96.77 + 500 }, { 黄丽: 96.77 + 3 * 2 }])
})
