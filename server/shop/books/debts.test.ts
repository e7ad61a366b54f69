/*
 * Runs one long scenario through the calls that staff phones make, against a single test shop, and
 * checks that debts, returned dishes, locked bills and expense requests stay accounted for. The
 * sections share that shop and its database, so their order matters: each approval takes the first
 * request in the manager's list, and the figures are compared with a snapshot taken earlier. Where
 * no page leads to a state, the test calls the function or writes the row itself. `call` yields
 * the data and throws on a refusal, while `ask` yields the whole reply with its code.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { customer as guest, checkoutTable } from '../../testing/checkout.ts'
import { testShop } from '../../testing.ts'
import { orderById } from '../orders/orders.ts'
import { findStaff } from '../people/staff.ts'
import { putOnAccount } from './credit.ts'

test('no debt, dish or expense gets lost by a slip or a trick', async () => {
  const base = testShop()
  const { shop, phone } = base
  const { sql } = shop
  const [accountant, manager, owner, waiter, cook, chef] = [
    ...['caiwu', 'jingli', 'laoban', 'fuwuyuan', 'chushi', 'chushizhang'].map((name) => phone(name)),
  ] as [Phone, Phone, Phone, Phone, Phone, Phone]
  type Phone = ReturnType<typeof phone>
  const today = dayjs().format('YYYY-MM-DD')
  const days = { start: today, end: today }
  const lineOf = async (order_sn: string, name: string) =>
    (await waiter.call('order/view/', { order_sn })).dishes.find(({ dishes_name }) => dishes_name === name)!.id
  // The list puts the newest request first, so this answers the one made last. The sum is read
  // before approving, while it is still worked out from the bill.
  const agree = async () => {
    const [request] = (await manager.call('manager/authorization/index/', {})).data
    const { sum } = await manager.call('manager/authorization/view/', { id: request!.id })
    await manager.call('manager/authorization/approve/', { id: request!.id })
    return sum
  }

  // A customer on account owes nine tenths of each dish, and no more than that comes off for one that is returned.
  const banquet = await checkoutTable({ base })
  // The dish costs 42 and three colas 18, so the bill is 60. At 90 percent the customer owes 54,
  // within the limit of 100.
  await banquet.order({ 宫保鸡丁: 1, 可乐: 3 })
  const customer = { id: '', name: '锦江物业', mobile: '13000000000', limits: 100, discount: 90, status: 0 } as const
  const save = (change: object) => accountant.ask('manager/charge/handle/', { ...customer, ...change })
  expect(await save({})).toEqual({ code: 0, data: '添加成功，收银时暂不能挂账' })
  const list = () => accountant.call('manager/charge/index/', days)
  const { id } = (await list()).data[0]!
  // `putOnAccount` needs a shop with a staff member, which a request would otherwise supply.
  const acting = { ...shop, staff: findStaff(shop, accountant.id, 1)!, session: '' }
  shop.transaction(() => putOnAccount(acting, orderById(shop, banquet.order_id), id))
  expect((await list()).num.sum).toBe(54)
  await waiter.call('order/back/', { id: await lineOf(banquet.order_sn, '宫保鸡丁') })
  // Nine tenths of 42 is 37.8, which leaves 54 - 37.8 = 16.2 owed.
  expect(await agree()).toBe(37.8)
  expect((await list()).num.sum).toBe(16.2)

  // The debt keeps its owner, who can be entered again on other terms, but under no other name.
  expect(await accountant.ask('manager/charge/del/', { id })).toMatchObject({
    data: expect.stringMatching(/16\.20.*挂账权限/),
  })
  // No id is sent: the same name and number find the existing customer, so the row is updated
  // instead of added.
  expect(await save({ limits: 5000, discount: 95 })).toEqual({ code: 0, data: '修改成功' })
  expect((await list()).data).toMatchObject([{ id, limits: '5000.00', discount: '95.00' }])
  expect(await save({ name: '别人' })).toMatchObject({ code: 1 })

  // What stood on the table is paid, or somebody agrees that it isn't; and everybody sees it afterwards.
  const figures = async () => {
    const { order_num, flow } = await owner.call('finance/statistics/table/', { type: 0 })
    return { order_num, flow }
  }
  // Taken before the table opens, so that a meal whose only dish is returned can be shown to
  // change nothing.
  const before = await figures()
  const meal = await checkoutTable({ base, table: 'A06', seller: 'fuwuyuan' })
  await meal.order({ 宫保鸡丁: 1 })
  const dish = await lineOf(meal.order_sn, '宫保鸡丁')
  for (const status of [3, 2] as const) await waiter.call('order/status/', { id: dish, status })
  // Only the first way files a request. The other two meet it still waiting, since for a dish the
  // check compares the line and not the details.
  for (const way of ['order/back/', 'order/change/', 'order/gift/'] as const) {
    const reply = await waiter.ask(way, { id: dish, remark: '口味问题' })
    expect(reply.data).toMatch(way === 'order/back/' ? '已上菜，已提交退菜申请' : '已提交过')
  }
  // The dish is still on the bill until the manager agrees, so the table can't close yet.
  expect(await waiter.ask('table/close', { id: meal.id })).toMatchObject({ code: 1 })
  expect(await agree()).toBe(42)
  await waiter.call('table/close', { id: meal.id })
  expect(await figures()).toEqual(before)
  const numbers = (rows: { order_sn: string }[]) => rows.map(({ order_sn }) => order_sn)
  expect(numbers((await owner.call('order/', { nopage: 1 })).data)).toContain(meal.order_sn)
  expect(numbers(await owner.call('finance/statistics/refund/', { type: 0 }))).toContain(meal.order_sn)
  const { abnormal } = await owner.call('finance/statistics/income/', { type: 0 })
  expect(abnormal['退菜']).toContainEqual(expect.objectContaining({ table_name: 'A06', price: 42 }))

  // A lock keeps the bill as it is, whoever asks.
  const locked = await checkoutTable({ base, table: 'A07' })
  await locked.order({ 宫保鸡丁: 1, 可乐: 1 })
  await locked.verify()
  const line = await lineOf(locked.order_sn, '宫保鸡丁')
  await waiter.call('order/status/', { id: line, status: 3 })
  // Asked for before the lock, so that there is a request whose approval the lock can stop.
  await waiter.call('order/back/', { id: line })
  sql.run`update tables set locked = 1 where id = ${locked.id}`
  // This dish already has a request waiting, yet the reply names the lock: that is checked first.
  for (const way of ['order/back/', 'order/change/', 'order/gift/'] as const)
    expect(await waiter.ask(way, { id: await lineOf(locked.order_sn, '宫保鸡丁') })).toMatchObject({
      data: '该桌台已锁台，请先解锁',
    })
  await expect(agree()).rejects.toThrow('锁台')
  const { order_sn } = locked
  expect(await waiter.ask('/v2/order/usecoupons/', { order_sn, coupons: [] })).toMatchObject({ code: 1 })
  await expect(locked.pay(guest.pays)).rejects.toThrow('锁台')

  // An expense whose approver has gone, or manages nobody any more, waits for whoever stands highest.
  const expense = { title: '香菜', datetime: today, sum: '8.5', approver_id: chef.id }
  // Two requests: one gets decided, the other must still be waiting at the end.
  for (const title of ['香菜', '葱']) await cook.call('expense/apply/', { ...expense, title })
  const waitingFor = async (who: Phone) =>
    (await who.call('expense/manage/', { status: 1 })).data.filter(({ employee_name }) => employee_name === '孙磊')
  expect(await waitingFor(chef)).toHaveLength(2)
  // In the cook's own department the chef no longer stands above the cook, though the requests
  // still name the chef.
  sql.run`
    update staff set department_id = (select department_id from staff where account_id = ${cook.id} and store_id = 1)
    where account_id = ${chef.id} and store_id = 1`
  expect(await waitingFor(chef)).toEqual([])
  const [first, second] = await waitingFor(owner)
  expect(await chef.ask('expense/handle/', { id: first!.id, status: 2 })).toMatchObject({ code: 1 })
  expect(await cook.call('expense/view/', { id: first!.id })).toMatchObject({ approver: { id: owner.id } })
  expect(await owner.call('expense/handle/', { id: first!.id, status: 2 })).toBe('已同意，付款后请记账')
  sql.run`delete from staff where account_id = ${chef.id}`
  // The decided request has left the list, and the other stays with the owner even with the chef's
  // staff row gone.
  expect(await waitingFor(owner)).toEqual([second])
})
