import { expect, test, vi } from 'vitest'
import { rewardKind } from '#contract/codes.ts'
import type { BodyOf, Calls } from '#contract/index.ts'
import { reverseCheckout } from '../shop/payments/settlement.ts'
import { keepJobs } from '../shop/people/jobs.ts'
import { addReward } from '../shop/pay/rewards.ts'
import { customer, checkoutTable } from '../testing/checkout.ts'
import { testShop } from '../testing.ts'

/** The fifteenth of a month with thirty days, in which the shop has sold nothing yet */
function quietMonth() {
  vi.setSystemTime('2027-03-15 19:00')
  const base = testShop()
  vi.setSystemTime('2027-04-15 19:00')
  return base
}
const day = '2027-04-15'
const month = '202704'

async function aMonth(cooked = 50) {
  const base = quietMonth()
  const { shop, phone } = base
  const stall = shop.sql.get<{ id: number }>`select stall_id as id from dishes where name = '宫保鸡丁'`!.id
  shop.sql.run`update dishes set stall_id = ${stall} where name = '麻婆豆腐'`
  shop.sql.run`update dishes set stall_id = null where name not in ('宫保鸡丁', '麻婆豆腐')`
  const [waitress, cook, other, head, owner] = ['fuwuyuan', 'chushi', 'majun', 'dianzhang', 'laoban'].map((name) =>
    phone(name),
  ) as [Phone, Phone, Phone, Phone, Phone]
  shop.sql.run`delete from performance_terms`
  type Rule = Exclude<BodyOf<Calls['admin/performance/handle/']>, { was: unknown }>
  const agree = async (rule: Omit<Rule, 'is_global'> & { is_global?: 0 | 2 }) => {
    await owner.call('admin/performance/handle/', { is_global: 0, ...rule })
    const { id } = shop.sql.get<{ id: number }>`select max(id) as id from performance_rules`!
    await owner.call('admin/performance/enable/', { id, start_time: 0 })
  }
  const position = (name: string) => shop.sql.get<{ id: number }>`select id from departments where name = ${name}`!.id
  const tenth = { bonus: 10, ratio: 1 } as const
  const shares = { [cook.id]: 60, [other.id]: 40 }
  shop.sql.run`update staff set stall_id = ${stall} where account_id in (${cook.id}, ${other.id})`
  keepJobs(shop)
  await agree({ department_id: position('服务员'), type: 0, rules: { 100: tenth, 200: { bonus: 20, ratio: 1 } } })
  await agree({ stall_id: stall, stall_rules: shares, type: 0, rules: { [cooked]: tenth } })
  await agree({ department_id: position('店长'), is_global: 2, type: 3, rules: { 0: { bonus: 2, ratio: 0 } } })

  const serve = async (table: string, dishes: Record<string, number>) => {
    const guests = await checkoutTable({ base, table, seller: 'fuwuyuan' })
    await guests.order(dishes)
    await guests.pay(customer.pays)
    await guests.checkout()
    return guests
  }
  // 126 + 24 = 150
  await serve('V03', { 宫保鸡丁: 3, 可乐: 4 })
  // 52 + 68.50, until it is opened again and the fish goes back: 202 in all.
  const second = await serve('V04', { 麻婆豆腐: 2, 清蒸鲈鱼: 1 })
  shop.transaction(() => reverseCheckout({ ...shop, staff: { id: owner.id, store_id: 1 } }, second.order_id))
  const fish = (await second.view()).dishes.find(({ dishes_name }) => dishes_name === '清蒸鲈鱼')!
  await second.cashier.call('order/back/', { id: fish.id })
  await owner.call('manager/authorization/approve/', {
    id: (await owner.call('manager/authorization/index/', {})).data[0]!.id,
  })
  await second.checkout()
  return { shop, phone, waitress, cook, other, head, owner }
}
type Phone = ReturnType<ReturnType<typeof testShop>['phone']>

test('what came before a target was reached is told with its orders, though there is nothing of it to hand on', async () => {
  const { cook } = await aMonth(160)
  const month = await cook.call('my/dividends/', { period: 1, allocated: 0 })
  expect(month).toMatchObject({ total: 1, order_num: 2, sum: { sum_order: 178 } })
})

test('a month worked out by hand is the same on every page', async () => {
  const { shop, phone, waitress, cook, other, head, owner } = await aMonth()
  // Who left today is paid for half of the month, too.
  await owner.call('manager/account/del/', { id: phone('luojia').id })
  // From 100 on a tenth, from 200 on a fifth: 10 + 0.40. Of the dishes beyond 50, a tenth: 12.80 for both cooks.
  expect(await owner.call('admin/salary/index/', { month, department: 0 })).toMatchObject({
    data: { data: expect.arrayContaining([expect.objectContaining({ employee_name: '罗佳' })]) },
  })
  const earned = { 4: 10.4, [cook.id]: 7.68 - 3, [other.id]: 5.12 + 3, [head.id]: 2 * 4 }

  const held = await cook.call('my/dividends/', { start: day, end: day, allocated: 0 })
  // The month's target, and the part of it that a day has
  expect((await cook.call('my/dividends/', { period: 1, allocated: 0 })).aim).toBe(50)
  expect(held).toMatchObject({ total: 2, order_num: 2, aim: 1.67, sum: { sum_order: 178, dividends_order: 7.68 } })
  const first = held.data.find(({ dishes_name }) => dishes_name === '宫保鸡丁')!
  expect(first.dividends).toBe(4.56)
  await cook.call('my/dividends/allocate/', { id: first.id, to: [{ employee_id: other.id, sum: 3 }] })

  addReward(
    { ...shop, staff: { id: owner.id, store_id: 1 } },
    {
      kind: rewardKind.ranking,
      employee_id: waitress.id,
      sum: 200_00,
      race_type: 0,
      ranking: 1,
    },
  )

  for (const [person, base] of [
    [waitress, 4200 / 2],
    [cook, 6500 / 2],
    [other, 6500 / 2],
    [head, 12000 / 2],
  ] as const) {
    const bonus = expect.closeTo(earned[person.id]!)
    const award = person === waitress ? 200 : 0
    const total = expect.closeTo(earned[person.id]! + base + award)
    expect(await person.call('my/salary/', { type: 2 })).toMatchObject({ day, bar: { bonus, award, base } })
    expect(await person.call('salary/', {})).toMatchObject({ month: total })
    const { data } = await person.call('salary/list/', { month, type: 1 })
    expect(Object.values(data).map(({ sum }) => sum)).toEqual([bonus])
    const range = { start: '2027-04-01', end: '2027-04-30' }
    expect((await person.call('my/dividends/', range)).sum.dividends_order).toEqual(bonus)
    const { list, year } = await person.call('finance/salary/performance/', { ...range, employee_id: person.id })
    expect(year).toEqual(bonus)
    expect(list.reduce((sum, { dividends }) => sum + dividends, 0)).toEqual(bonus)
    const everybody = await owner.call('finance/salary/performance/', range)
    expect(everybody.list).toContainEqual(expect.objectContaining({ employee_id: person.id, dividends: bonus }))
    const wages = await Promise.all(
      ([0, 1, 2] as const).map((department) => owner.call('admin/salary/index/', { month, department })),
    )
    const rows = wages.flatMap(({ data }) => data.data)
    expect(rows.reduce((sum, row) => sum + row.sum, 0)).toBeCloseTo(wages[0]!.month)
    expect(rows).toContainEqual({
      id: person.id,
      employee_name: expect.any(String),
      sum: total,
    })
  }
  expect(await waitress.call('my/salary/', { type: 2 })).toMatchObject({ order: { income: 202, dividends: 10.4 } })
  expect(await waitress.call('salary/list/', { month, type: 2 })).toMatchObject({
    data: [{ type: 'ranking', sum: 200, data: [{ race_type: 0, ranking: 1, bonus: 200 }] }],
  })
})

test('only what somebody holds is handed on, once, and nobody reads other people’s money', async () => {
  const { cook, other, waitress } = await aMonth()
  const dishes = { start: day, end: day, allocated: 0 } as const
  const ids = (await cook.call('my/dividends/', dishes)).data.map(({ id }) => id)
  const refusal = { code: 1, data: '所选业绩已调拨或不归您，请重选' }
  expect(await other.ask('my/reallocate/', { id: ids, to: waitress.id })).toEqual(refusal)
  expect(
    await cook.ask('my/dividends/allocate/', { id: ids[0]!, to: [{ employee_id: other.id, sum: 8 }] }),
  ).toMatchObject({
    code: 1,
    data: expect.stringContaining('调拨金额合计不能超过'),
  })
  await cook.call('my/reallocate/', { id: ids, to: other.id })
  expect(await cook.ask('my/reallocate/', { id: ids, to: other.id })).toEqual(refusal)
  expect(await cook.call('my/dividends/', dishes)).toMatchObject({ total: 0, sum: { dividends_order: 0 } })
  const handedOn = await cook.call('my/dividends/', { ...dishes, allocated: 1 })
  expect(handedOn.data.map(({ employee_name }) => employee_name)).toEqual(['马军', '马军'])
  expect((await other.call('my/dividends/', dishes)).sum.dividends_order).toBe(12.8)

  const denied = { code: 1, data: '您没有此权限，请找店长开通' }
  expect(await waitress.ask('admin/salary/index/', { department: 0 })).toEqual(denied)
  expect(await waitress.ask('finance/salary/performance/', { start: day, end: day, employee_id: cook.id })).toEqual(
    denied,
  )
  expect(await waitress.ask('my/abnormal/', { employee_id: 0 })).toEqual(denied)
})

test('a reward for dishes sold is shared like a dividend', async () => {
  const { shop, waitress, cook, owner } = await aMonth()
  const line = shop.sql.get<{ id: number; order_id: number }>`
    select id, order_id from order_lines where name = '宫保鸡丁' order by id desc limit 1`!
  addReward(
    { ...shop, staff: { id: owner.id, store_id: 1 } },
    {
      kind: rewardKind.sales,
      employee_id: waitress.id,
      source_id: 7,
      order_id: line.order_id,
      line_id: line.id,
      sum: 6_00,
      amount: 126_00,
      counted: 300,
    },
  )
  const sales = await waitress.call('my/sales/', { activity_id: 7 })
  expect(sales).toMatchObject({ totalnum: { num: 3, sum: 6 }, data: [{ dishes_name: '宫保鸡丁', table: 'V03' }] })
  expect((await waitress.call('my/sales/', { activity_id: 8 })).total).toBe(0)
  await waitress.call('my/dividends/allocate/', { id: sales.data[0]!.id, to: [{ employee_id: cook.id, sum: 2 }] })
  expect(await waitress.call('my/salary/', {})).toMatchObject({
    bar: { award: 4 },
    sales: { income: 126, dividends: 4 },
  })
  expect((await cook.call('my/salary/', {})).bar.award).toBe(2)
})

test('a dish that came back is the station’s, until one of them is charged with it', async () => {
  const { cook, other, waitress, owner, shop, phone } = await aMonth()
  const { id } = shop.sql.get<{
    id: number
  }>`select id from order_lines where name = '麻婆豆腐' order by id desc limit 1`!
  await waitress.call('order/back/', { id, remark: '太咸' })
  const request = (await owner.call('manager/authorization/index/', {})).data[0]!
  await owner.call('manager/authorization/approve/', { id: request.id })

  const mine = { start: day, end: day, allocated: 0 } as const
  const waiting = await cook.call('my/abnormal/', mine)
  // Its price went back as well: to the kitchen it was returned like any other.
  expect(waiting).toMatchObject({ total: 1, total_price: 52, data: [{ log_type: 5, remark: '太咸' }] })
  const charged = { id: [waiting.data[0]!.id], to: other.id }
  expect((await waitress.ask('my/divide/', charged)).code).toBe(1)
  await expect(cook.call('my/divide/', { ...charged, to: waitress.id })).rejects.toThrow('王小芳当时不在该档口')
  await expect(owner.call('my/divide/', { ...charged, to: waitress.id })).rejects.toThrow('王小芳不在后厨')
  // Only whoever looks after such dishes charges other stations with them, and puts right who was charged.
  const elsewhere = phone('gaofeng')
  await expect(cook.call('my/divide/', { ...charged, to: elsewhere.id })).rejects.toThrow('高峰当时不在该档口')
  await cook.call('my/divide/', charged)
  expect((await cook.ask('my/divide/', charged)).code).toBe(1)
  const [row] = (await owner.call('my/abnormal/', { ...mine, employee_id: 0, allocated: 1 })).data
  const again = { id: [row!.id], from: row!.employee_id }
  expect((await cook.ask('my/divide/', { ...again, to: cook.id })).code).toBe(1)
  await owner.call('my/divide/', { ...again, to: elsewhere.id })
  // A colleague has done so meanwhile.
  expect((await owner.ask('my/divide/', { ...again, to: cook.id })).code).toBe(1)
  expect((await elsewhere.call('my/abnormal/', { ...mine, allocated: 1 })).data).toMatchObject([{ id: row!.id }])
  await owner.call('my/divide/', { id: [row!.id], from: elsewhere.id, to: other.id })
  expect((await cook.call('my/abnormal/', mine)).total).toBe(0)
  expect((await cook.call('my/abnormal/', { ...mine, allocated: 1 })).data).toMatchObject([{ employee_name: '马军' }])
  // Whoever looks after such dishes sees all of the store's, also where no cook works.
  shop.sql.run`update staff set stall_id = null where account_id = ${cook.id}`
  expect((await owner.call('my/abnormal/', { ...mine, allocated: 1 })).total).toBe(1)
  // Sent back before guests came who had reserved, it belongs to the day of their meal.
  shop.sql.run`
    update orders set start_time = start_time + 172800 where id = (select order_id from order_lines where id = ${id})`
  const on = async (day: string) =>
    (await owner.call('my/abnormal/', { start: day, end: day, allocated: 1, employee_id: other.id })).total
  expect([await on('2027-04-15'), await on('2027-04-17')]).toEqual([0, 1])
  // The dividend on it is gone from both: a tenth of what is beyond 50, of 126.
  expect((await cook.call('my/dividends/', mine)).sum.dividends_order).toBe(4.56)
})

test('base pay counts day by day, a raise from its day on, and a full month is exactly what was agreed', async () => {
  const { shop, phone } = quietMonth()
  const [waitress, owner] = [phone('fuwuyuan'), phone('laoban')]
  shop.sql.run`delete from base_pay`
  const base = async (type: 0 | 1 | 2 | 3, day: string) => (await waitress.call('my/salary/', { type, day })).stats.base
  await owner.call('manager/account/charge/', { id: waitress.id, salary: { 0: 4100, '2027-04-11': 5000 } })
  expect(await base(2, '2027-03-01')).toBe(4100)
  expect(await base(2, day)).toBeCloseTo((4100 * 10 + 5000 * 5) / 30)
  const days = await Promise.all(Array.from({ length: 31 }, (_, index) => base(0, `2027-03-${index + 1}`)))
  expect(days.reduce((sum, day) => sum + day, 0)).toBeCloseTo(4100)
  expect(await base(0, '2027-04-16')).toBe(0)
  const { data } = await waitress.call('salary/list/', { month, type: 0 })
  expect(data).toMatchObject([{ sum: 1366.67 }, { sum: 833.33 }])
})
