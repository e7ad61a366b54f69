import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { till } from '../../testing/till.ts'
import { testShop } from '../../testing.ts'
import { endContests } from './ending.ts'
import { winners, type Standing } from './standings.ts'

/** Noon of a later day: contests are made today. */
const noon = (later: number) => dayjs().startOf('day').add(later, 'days').add(12, 'hours')
const day = (later: number) => noon(later).format('YYYY-MM-DD')
const [board, duels] = [0, 1]
const [hall, kitchen] = [0, 1]
const [business, members, , margin] = [0, 1, 2, 3]

test('nobody wins a contest by a trick', async () => {
  const base = testShop()
  const { shop } = base
  shop.now = () => noon(0).unix()
  shop.sql.run`delete from served_tables`
  shop.sql.run`
    insert into grants select id, 'buttons:/activity/add' from departments where name = '前厅经理' and store_id = 1`
  const [manager, head, waiter, other, third] = ['jingli', 'dianzhang', 'fuwuyuan', 'huangli', 'heting'].map((name) =>
    base.phone(name),
  ) as [Phone, Phone, Phone, Phone, Phone]
  type Phone = ReturnType<typeof base.phone>
  const contest = {
    activity_type: board,
    department: hall,
    race_type: business,
    start_date: day(1),
    end_date: day(1),
    award: [
      { bonus: '800', prize: '手机' },
      { bonus: '500', prize: '手表' },
    ],
  }
  const make = (change: object, by = manager) => by.call('admin/incentive/handle/', { ...contest, ...change })
  const made = async (activity_type: number, race_type: number) =>
    (await head.call('admin/incentive/index/', { activity_type, race_type })).future[0]!.id
  const sell = async (seller: string, table: string) => {
    const meal = await checkoutTable({ base, seller, table })
    await meal.order({ 宫保鸡丁: 1 })
    await meal.pay(customer.pays)
    await meal.checkout()
  }

  // What one has sold already wins nothing, no prize is a fortune, and a slip is seen while it can be mended.
  await expect(make({ start_date: day(0) })).rejects.toThrow('最早明天开始')
  await expect(make({ award: [{ bonus: '5000000', prize: '' }] })).rejects.toThrow('50000元')
  expect(await make({})).toBe('创建成功，奖金共1300元')
  const race = await made(board, business)

  // One dish of a high margin is no month of work.
  const kitchens = { department: kitchen, race_type: margin, start_line: null, end_date: day(7) }
  expect(await make(kitchens)).toBe('创建成功，奖金共1300元，最低出菜量70例')
  expect(await head.call('admin/incentive/view/', { id: await made(board, margin) })).toMatchObject({ start_line: 70 })

  // Who makes a contest, pairs people or changes something takes no part.
  expect(await make({ activity_type: duels })).toBe('创建成功，每组奖金800元')
  const duel = await made(duels, business)
  const pair = (by: Phone, ...people: Phone[]) =>
    by.call('admin/incentive/pk/', { id: duel, employee: people.map(({ id }) => id) })
  await expect(pair(manager, manager, waiter)).rejects.toThrow('不能参加')
  await expect(pair(head, manager, waiter)).rejects.toThrow('不能参加')
  await pair(head, waiter, other)
  await pair(head, waiter, third)
  await make({ activity_type: duels, race_type: members }, base.phone('laoban'))
  const recruiting = await made(duels, members)
  await head.call('admin/incentive/pk/', { id: recruiting, employee: [manager.id, waiter.id] })
  await make({ id: recruiting, activity_type: duels, race_type: members })
  expect((await head.call('incentive/pklist/', { id: recruiting })).list).toEqual([])
  await make({ race_type: members })
  const bringing = await made(board, members)

  // An invented number is no new member, also with a fen on its card; one who has paid is.
  shop.now = () => noon(1).unix()
  for (const [index, by] of [waiter, waiter, other].entries())
    await by.call('member/handle/', { nickname: '新会员', phone: `1000000900${index}` })
  const recharge = async (by: Phone, phone: string, sum: number) => {
    const { id: user_id } = await by.call('member/find/', { phone })
    await till({ shop, cashier: by }, user_id).pay(sum)
  }
  await recharge(waiter, '10000009000', 0.01)
  await recharge(other, '10000009002', 100)
  const standings = async (id: number) =>
    (await waiter.call('incentive/view/', { id })).list.map(({ employee, income, member }) => [
      employee.name,
      income ?? member,
    ])
  expect((await standings(bringing)).slice(0, 2)).toEqual([
    ['黄丽', 1],
    ['王小芳', 0],
  ])

  await sell('jingli', 'A05')
  await sell('jingli', 'A06')
  await sell('fuwuyuan', 'A07')
  await sell('huangli', 'A08')
  await sell('heting', 'A09')
  await sell('heting', 'A10')
  expect((await standings(race)).slice(0, 3)).toEqual([
    ['何婷', 84],
    ['王小芳', 42],
    ['黄丽', 42],
  ])

  // Who leaves stays on the page of the duel, and wins nothing.
  await base.phone('laoban').call('manager/account/del/', { id: third.id })
  const { list } = await waiter.call('incentive/pklist/', { id: duel })
  expect(list[1]).toMatchObject({
    employee: { [third.id]: { name: '何婷' }, [waiter.id]: { name: '王小芳' } },
    result: { [third.id]: { result: 84 }, [waiter.id]: { result: 42 } },
  })
  shop.now = () => noon(2).unix()
  shop.transaction(() => endContests(shop))
  const after = await waiter.call('incentive/pklist/', { id: duel })
  expect(after.list.map(({ winner }) => winner)).toEqual([0, waiter.id])

  // Equals share, and the record says so.
  const won = (await waiter.call('incentive/view/', { id: race })).list.map(({ employee, won }) => [employee.name, won])
  const half = { bonus: '650', prize: '手机、手表（2人共享）' }
  expect(won.slice(0, 3)).toEqual([
    ['王小芳', half],
    ['黄丽', half],
    ['赵敏', { bonus: '', prize: '' }],
  ])
  const pay = await waiter.call('salary/', { month: noon(1).format('YYYYMM') })
  expect(pay.list.flat()).toEqual(expect.arrayContaining([{ subject: '排行奖励', sum: 650 }]))
})

test('places are for who reached the start line, and equals never get more than was promised', () => {
  const person = (id: number, figure: number, qualifies: number) =>
    ({ id, figure, qualifies, name: '', photo: '', department_name: '', type: '' }) satisfies Standing
  const won = (standings: Standing[], bonuses: number[], line = 0) =>
    winners(standings, bonuses, line).map(({ person, place, bonus }) => [person.id, place, bonus])
  // One dish of a high margin doesn't cost the cook of a month his first prize.
  expect(won([person(1, 90, 1), person(2, 60, 500)], [80000], 70)).toEqual([[2, 1, 80000]])
  const [one, two, three] = [person(1, 5, 5), person(2, 5, 5), person(3, 5, 5)]
  expect(won([one, two, three], [20000])).toEqual([1, 2, 3].map((id) => [id, 1, 6666]))
})

test('a bonus stays below what the shop is paid, and is nothing for who granted it', async () => {
  const base = testShop()
  const { shop } = base
  shop.sql.run`
    insert into grants select id, 'buttons:/activity/add' from departments where name = '前厅经理' and store_id = 1`
  shop.sql.run`delete from served_tables`
  const [manager, waiter] = ['jingli', 'fuwuyuan'].map((name) => base.phone(name)) as [Phone, Phone]
  type Phone = ReturnType<typeof base.phone>
  const meals = await Promise.all([
    checkoutTable({ base, seller: 'jingli', table: 'A05' }),
    checkoutTable({ base, seller: 'fuwuyuan', table: 'A06' }),
  ])
  const { id: dish } = meals[0].cart({ 可乐: 1 })[0]!
  const offer = (sum: number) =>
    manager.call('admin/sales/bonus/', { data: [{ dishes_id: dish, sum }], start_date: '', end_date: day(3) })
  // Members pay 5.50 for a cola.
  await expect(offer(5.5)).rejects.toThrow('可乐的奖励应低于售价5.5元')
  await offer(5)
  // Cheaper since then, it brings less.
  shop.sql.run`update dishes set selling_price = 300, vip_price = 300 where id = ${dish}`
  for (const meal of meals) {
    await meal.order({ 可乐: 1 })
    await meal.pay(customer.pays)
    await meal.checkout()
  }
  const earned = await Promise.all([manager, waiter].map((person) => person.call('my/salary/', {})))
  expect(earned.map(({ sales }) => sales.dividends)).toEqual([0, 2.99])

  const gift = { name: '充一元', type: '0', range: [0, 1, 2, 3], pay_sum: '1', gift_sum: '' }
  const rewarding = (change: object) => manager.call('admin/activity/handle/', { ...gift, ...change })
  await expect(rewarding({ bonus_employee: '5000' })).rejects.toThrow('奖励应低于充值金额')
  await expect(rewarding({ bonus_employee: '0.5', ratio_sharer: '50' })).rejects.toThrow('奖励应低于充值金额')
  await rewarding({ bonus_employee: '0.5', ratio_employee: '10' })
  const { id: activity_id } = shop.sql.get<{ id: number }>`select max(id) as id from activities`!
  for (const { call } of [manager, waiter]) {
    const order_sn = await call('pay/newrecharge/', { user_id: 2, activity_id, sum: 1 })
    await call('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum: 1 })
  }
  const rewarded = shop.sql.all`select employee_id as id, amount from rewards where order_id in (
    select order_id from recharges where activity_id = ${activity_id})`
  expect(rewarded).toEqual([{ id: waiter.id, amount: 60 }])
})
