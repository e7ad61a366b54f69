import { expect, test } from 'vitest'
import { seedRequests } from '../db/seed/requests.ts'
import { checkoutTable } from '../testing/checkout.ts'
import { testShop } from '../testing.ts'

function shopWithRequests() {
  const { shop, phone } = testShop()
  seedRequests(shop, { password: '', restaurant: 1, noodleBar: 2 })
  const { id: paid } = shop.sql.get<{ id: number }>`select order_id as id from authorizations where type = 0`!
  const received = () =>
    shop.sql.get<{ sum: number }>`select sum(amount) as sum from payments where order_id = ${paid} and status = 1`!.sum
  return { shop, phone, received }
}

test('an approval does what was asked, once; what cannot be done leaves the request open', async () => {
  const { shop, phone, received } = shopWithRequests()
  const { call, ask } = phone('jingli')
  const open = async () =>
    (await call('manager/authorization/index/', {})).data.filter(({ status }) => status === 0).map(({ type }) => type)
  const idOf = (type: number) =>
    shop.sql.get<{ id: number }>`select id from authorizations where type = ${type} and status = 0`!.id
  expect(await open()).toEqual([3, 2, 0, 1])

  const before = received()
  const dishReturn = { id: idOf(0) }
  const { sum, dishes, pay_list, position } = await call('manager/authorization/view/', dishReturn)
  expect([dishes, pay_list, position]).toMatchObject([[{ num: 1 }], [{ pay_status: 0 }], '服务员_前厅'])
  await call('manager/authorization/approve/', dishReturn)
  expect(before - received()).toBe(sum * 100)
  expect(await ask('manager/authorization/approve/', dishReturn)).toEqual({ code: 1, data: '该申请已处理' })
  // Of what was paid, one part went back.
  expect((await call('manager/authorization/view/', dishReturn)).pay_list).toMatchObject([
    { pay_amount: 26, pay_status: 1 },
    { pay_amount: 48, pay_status: 0 },
  ])

  const refund = { id: idOf(2) }
  const { member_id } = shop.sql.get<{ member_id: number }>`
    select member_id from orders join authorizations on order_id = orders.id where authorizations.id = ${refund.id}`!
  const spend = (fen: number) => shop.sql.run`
    insert into balance_entries (member_id, store_id, order_id, type, principal, gift, employee_id, create_time)
    select ${member_id}, 1, order_id, 2, ${-fen}, 0, 1, 0 from authorizations where id = ${refund.id}`
  spend(1e7)
  expect(await ask('manager/authorization/approve/', refund)).toMatchObject({ code: 1 })
  spend(-1e7)
  await call('manager/authorization/approve/', refund)

  expect(await ask('manager/authorization/reject/', { id: idOf(1), remark: ' ' })).toMatchObject({ code: 1 })
  await call('manager/authorization/reject/', { id: idOf(1), remark: '请先清台' })
  expect(await open()).toEqual([3])
})

test('who may only answer requests for discounts sees and answers only those', async () => {
  const { shop, phone } = shopWithRequests()
  const { call, ask } = phone('caiwu')
  const { data: rows, total } = await call('manager/authorization/index/', { type: '0' })
  expect([rows.map(({ type }) => type), total]).toEqual([[3], 1])
  const { id } = shop.sql.get<{ id: number }>`select id from authorizations where type = 0`!
  expect(await ask('manager/authorization/view/', { id })).toMatchObject({ code: 1 })
  expect(await ask('manager/authorization/approve/', { id })).toMatchObject({ code: 1 })
  await call('manager/authorization/approve/', { id: rows[0]!.id })
  expect(await phone('fuwuyuan').ask('manager/authorization/index/', {})).toMatchObject({ code: 1 })
})

test('who asked reads beside the dish what a manager has said last, until one agrees, and who collects what waits', async () => {
  const { phone, cashier, order, view } = await checkoutTable()
  const manager = phone('jingli')
  await order({ 宫保鸡丁: 1 })
  const said = async () => {
    const { dishes, asked } = await view()
    return [dishes[0]!.remark, asked]
  }
  const { id } = (await view()).dishes[0]!
  await cashier.call('order/status/', { id, status: 3 })
  const answer = async (path: 'approve' | 'reject', remark = '') => {
    const [request] = (await manager.call('manager/authorization/index/', {})).data
    await manager.call(`manager/authorization/${path}/`, { id: request!.id, remark })
  }
  await cashier.call('order/back/', { id, remark: '太咸' })
  expect(await said()).toEqual(['退菜待授权', '宫保鸡丁退菜'])
  await answer('reject', '请送一份水果，不退')
  expect(await said()).toEqual(['退菜未同意：请送一份水果，不退', ''])
  await cashier.call('order/gift/', { id, remark: '太咸' })
  expect(await said()).toEqual(['赠菜待授权', '宫保鸡丁赠菜'])
  await answer('approve')
  expect(await said()).toEqual(['', ''])
})
