import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { percent, quietMonth, yuan } from '../../testing/month.ts'

/** Guests who eat for 126 yuan, and pay once they leave. */
function evenings() {
  const base = quietMonth()
  const { shop, owner, phone, idOf } = base
  const tableOf = (name: string) => shop.sql.get<{ id: number }>`select id from tables where name = ${name}`!.id
  const sit = async (table: string, seller: string) => {
    const meal = await checkoutTable({ base, table, seller })
    await meal.order({ 宫保鸡丁: 3 })
    const pay = async () => {
      const { payable } = await owner.call('/v2/order/payable/', { order_sn: meal.order_sn, pay_type: 2 })
      if (payable)
        await owner.call('/v2/pay/pay/', { order_sn: meal.order_sn, type: 2, code: customer.pays, sum: payable })
    }
    const leave = async () => {
      await pay()
      await owner.call('/v2/order/checkout/', { order_sn: meal.order_sn, pay_type: 2 })
    }
    return { ...meal, pay, leave }
  }
  const serves = (name: string, ...tables: string[]) =>
    owner.call('manager/account/allot', { id: phone(name).id, table: tables.map(tableOf) })
  const becomes = (name: string, position: string) =>
    owner.call('manager/account/charge/', { id: phone(name).id, department_id: idOf('departments', position) })
  /** Of whoever works here or did */
  const dividends = async (start: string, end: string) =>
    Object.fromEntries(
      (await owner.call('finance/salary/performance/', { start, end })).list.map((row) => [
        row.employee_name,
        row.dividends,
      ]),
    )
  return { ...base, tableOf, sit, serves, becomes, dividends }
}

test('guests who sat down in April pay in May: a rule that begins or ends on the 1st doesn’t decide about them', async () => {
  const { agree, comes, idOf, sit, dividends } = evenings()
  const waiters = { department_id: idOf('departments', '服务员') }
  await agree({ ...waiters, rules: { 0: percent(5) } })
  await agree({ ...waiters, rules: { 100: yuan(500) } }, '2027-05-01 00:00')
  comes('2027-04-30 23:00')
  const last = await sit('A05', 'fuwuyuan')
  comes('2027-05-01 00:10')
  await last.leave()
  await (await sit('A06', 'huangli')).leave()
  expect(await dividends('2027-04-01', '2027-04-30')).toEqual({ 王小芳: 6.3 })
  expect(await dividends('2027-05-01', '2027-05-31')).toEqual({ 黄丽: 500 })
})

test('whoever leaves or moves while guests eat earns on their tables what was agreed as these sat down', async () => {
  const { agree, idOf, owner, phone, serves, becomes, sit, tableOf, dividends } = evenings()
  await agree({ department_id: idOf('departments', '服务员'), rules: { 0: percent(10) } })
  await agree({ department_id: idOf('departments', '前厅经理'), rules: { 0: percent(50) } })
  await serves('fuwuyuan', 'A05')
  await serves('huangli', 'A06')
  await serves('luojia', 'A08')
  const [left, cooks, manages, given, paid] = [
    await sit('A05', 'shouyin'),
    await sit('A06', 'shouyin'),
    await sit('A07', 'heting'),
    await sit('A09', 'shouyin'),
    await sit('A08', 'shouyin'),
  ]
  await owner.call('manager/account/del/', { id: phone('fuwuyuan').id })
  await becomes('huangli', '厨师')
  await becomes('heting', '前厅经理')
  // Among waiters a table is whose it is by the time that it is paid, wherever its guests move then.
  await paid.pay()
  await serves('luojia', 'A09')
  await serves('lianghong', 'A05', 'A06', 'A08', 'A10')
  await owner.call('table/change/', { id: tableOf('A08'), to: tableOf('A10') })
  for (const { leave } of [left, cooks, manages, given, paid]) await leave()
  expect(await dividends('2027-04-01', '2027-04-30')).toEqual({ 王小芳: 12.6, 黄丽: 12.6, 何婷: 12.6, 罗佳: 25.2 })
})

test('whoever began to serve after the guests sat down earns on the tables that they take over', async () => {
  const { agree, idOf, owner, phone, serves, becomes, sit, comes, dividends } = evenings()
  const waiters = { department_id: idOf('departments', '服务员') }
  await agree({ ...waiters, rules: { 0: percent(10) } })
  await agree({ department_id: idOf('departments', '前厅经理'), rules: { 0: percent(50) } })
  await owner.call('manager/account/del/', { id: phone('lianghong').id })
  await becomes('huangli', '厨师')
  const tables = ['A05', 'A06', 'A07', 'A08', 'A09']
  const meals = []
  for (const table of tables) meals.push(await sit(table, 'dianzhang'))

  comes('2027-04-15 13:00')
  await agree({ ...waiters, rules: { 0: percent(1) } })
  await owner.call('manager/account/handle/', { name: '梁红', phone: '10000000016' })
  const began = ['lianghong', 'shouyin', 'huangli', 'caiwu', 'fuwuyuan']
  for (const [place, name] of began.entries()) {
    await becomes(name, '服务员')
    await serves(name, tables[place]!)
  }
  comes('2027-04-15 14:00')
  // One leaves before the guests do; and who was a waitress when they sat down stays one for them.
  await owner.call('manager/account/del/', { id: phone('caiwu').id })
  await becomes('fuwuyuan', '前厅经理')
  for (const { leave } of meals) await leave()
  expect(await dividends('2027-04-01', '2027-04-30')).toEqual(
    Object.fromEntries(['梁红', '赵敏', '黄丽', '吴静', '王小芳'].map((name) => [name, 12.6])),
  )
})

test('an evening belongs to the month in which its guests sat down, also what they order after midnight', async () => {
  const { agree, comes, idOf, shop, phone, owner, tableOf, dividends } = evenings()
  shop.sql.run`update stores set payment_scheme = 1`
  await agree({ department_id: idOf('departments', '服务员'), rules: { 0: percent(10) } })
  const { id } = shop.sql.get<{ id: number }>`select id from dishes where name = '宫保鸡丁' and store_id = 1`!
  const { call } = phone('fuwuyuan')
  comes('2027-04-30 23:00')
  const { order_sn } = await call('table/open/', { id: tableOf('A05'), number: 2 })
  const eat = async (num: number) => {
    await call('order/draft/', { order_sn, dishes: [{ id, num }] })
    await call('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum: num * 42 })
  }
  const sendBack = async (place: number) => {
    const { dishes } = await call('order/view/', { order_sn })
    await call('order/back/', { id: dishes[place]!.id })
    const [request] = (await owner.call('manager/authorization/index/', {})).data
    await owner.call('manager/authorization/approve/', { id: request!.id })
  }
  const months = () => Promise.all([dividends('2027-04-01', '2027-04-30'), dividends('2027-05-01', '2027-05-31')])
  await eat(1)
  comes('2027-05-01 00:05')
  await eat(2)
  expect(await months()).toEqual([{ 王小芳: 12.6 }, {}])
  // Wages of April are paid once the 1st has ended.
  comes('2027-05-01 23:50')
  await sendBack(0)
  expect(await months()).toEqual([{ 王小芳: 8.4 }, {}])
  comes('2027-05-02 00:00')
  await sendBack(1)
  expect(await months()).toEqual([{ 王小芳: 8.4 }, { 王小芳: -8.4 }])
})

test('a dish that comes back is the matter of those who made it, wherever they cook by then', async () => {
  const { comes, idOf, shop, owner, phone, sit, sendBack } = evenings()
  const [hot, cold] = [idOf('stalls', '热菜'), idOf('stalls', '凉菜')]
  shop.sql.run`update dishes set stall_id = ${hot} where name = '宫保鸡丁'`
  const [made, stayed, followed] = ['chushi', 'majun', 'gaofeng'].map((name) => phone(name)) as [Phone, Phone, Phone]
  type Phone = ReturnType<typeof phone>
  const works = ({ id }: Phone, stall_id: number) =>
    owner.call('manager/account/charge/', { id, department_id: idOf('departments', '厨师'), stall_id })
  await works(made, hot)
  await works(stayed, hot)
  await works(followed, cold)
  comes('2027-04-20 12:00')
  const meal = await sit('A05', 'shouyin')
  await meal.leave()
  comes('2027-05-10 12:00')
  await works(made, cold)
  await works(followed, hot)
  await sendBack(meal)

  const waiting = async ({ call }: Phone) =>
    (await call('my/abnormal/', { start: '2027-04-20', end: '2027-04-20', allocated: 0 })).data.map(({ id }) => id)
  const ids = await waiting(made)
  expect(ids).toHaveLength(1)
  expect([await waiting(stayed), await waiting(followed)]).toEqual([ids, []])
  await expect(followed.call('my/divide/', { id: ids, to: made.id })).rejects.toThrow('不归您')
  await expect(stayed.call('my/divide/', { id: ids, to: followed.id })).rejects.toThrow('高峰当时不在该档口')
  await stayed.call('my/divide/', { id: ids, to: made.id })
  expect(await waiting(made)).toEqual([])
})

test('what guests paid for in April is earned in May, once, when they sit down', async () => {
  const { agree, comes, idOf, shop, phone, tableOf, dividends } = evenings()
  shop.sql.run`update stores set payment_scheme = 1`
  await agree({ department_id: idOf('departments', '服务员'), rules: { 0: percent(10) } })
  await agree({ department_id: idOf('departments', '厨师长'), is_global: 1, rules: { 0: percent(5) } })
  comes('2027-04-30 12:00')
  const guests = { name: '钱女士', phone: '10000000102', date: '2027-05-02', time: '12:00', people: 2 }
  const [reserves, opens] = [phone('fuwuyuan'), phone('huangli')]
  const { order_sn } = await reserves.call('appointment/scattered/', { ...guests, room_id: tableOf('A05') })
  const { id } = shop.sql.get<{ id: number }>`select id from dishes where name = '宫保鸡丁' and store_id = 1`!
  const eat = async () => {
    await opens.call('order/draft/', { order_sn, dishes: [{ id, num: 1 }] })
    await opens.call('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum: 42 })
  }
  await eat()
  comes('2027-05-02 12:00')
  const may = () => dividends('2027-05-01', '2027-05-31')
  expect(await may()).toEqual({})
  await opens.call('table/start/', { order_sn })
  expect(await may()).toEqual({ 黄丽: 4.2, 刘大勇: 2.1 })
  await eat()
  expect(await may()).toEqual({ 黄丽: 8.4, 刘大勇: 4.2 })
  expect(await dividends('2027-04-01', '2027-04-30')).toEqual({})
})
