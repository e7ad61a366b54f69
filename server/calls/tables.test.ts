/*
 * Plays two waiters' phones against one dining room to test opening, closing, clearing, moving and
 * unlocking tables. The steps of a test build on each other, since every refusal depends on the
 * state the calls before it left. Status 0 is an empty table, 1 one with guests, 2 one that is
 * paid but not cleared.
 */
import { expect, test } from 'vitest'
import { settleOrder } from '../shop/orders/orders.ts'
import { hashPassword } from '../shop/passwords.ts'
import { diningRoom } from '../testing/dining.ts'

test('of two waiters who open a table, one does; it closes while nothing was ordered, and clears once paid', async () => {
  const { shop, one, two, table, at, order, idOf } = diningRoom()
  const id = table('A05')
  // Both requests start before either is awaited, so they compete for the table.
  const replies = await Promise.all([one, two].map((phone) => phone.ask('table/open/', { id, number: '3' })))
  // Sorted, because either phone may be the one that wins.
  expect(replies.map(({ code }) => code).sort()).toEqual([0, 1])
  expect(replies.find(({ code }) => code === 1)!.data).toBe('A05已占用，请换一桌')
  expect(await at('A05')).toMatchObject({ status: 1, amount: 0 })
  // Clearing is for paid tables; this one is merely open, so it has to be closed, which the other
  // waiter may do too.
  expect(await two.ask('table/clear/', { id })).toMatchObject({ code: 1 })
  await two.call('table/close', { id })
  expect(await at('A05')).toMatchObject({ status: 0, order_sn: '' })

  expect(await one.ask('table/open/', { id, number: '' })).toEqual({ code: 1, data: '请输入用餐人数' })
  // Eleven digits, far above the limit of 999, must be refused and not stored as a number of
  // guests.
  const slip = { id, number: '10000000102' }
  expect(await one.ask('table/open/', slip)).toEqual({ code: 1, data: '用餐人数不能超过999' })
  const { order_sn } = await one.call('table/open/', { id, number: 3 })
  // Written straight into the database as a payment still under way (status 0). Its row id is kept
  // to complete it and then remove it below.
  const { lastInsertRowid: paid } = shop.sql.run`
    insert into payments (order_id, type, amount, status, employee_id, create_time)
    values (${idOf(order_sn)}, 2, 100, 0, ${one.id}, ${shop.now()})`
  // Their code is still open: the tile offers to close the table, and the answer says when.
  expect(await at('A05')).toMatchObject({ closable: true })
  expect(await one.ask('table/close', { id })).toEqual({ code: 1, data: '有一笔收款未完成，请稍后关台' })
  // The same payment has now come in, so waiting no longer helps: the tile stops offering to
  // close, and the bill must be settled first.
  shop.sql.run`update payments set status = 1 where id = ${paid}`
  expect(await at('A05')).toMatchObject({ closable: false })
  expect(await one.ask('table/close', { id })).toEqual({ code: 1, data: '已收过款，请结账后清台' })
  // With the payment gone, the ordered dish is all that still keeps the table from closing.
  shop.sql.run`delete from payments where id = ${paid}`
  await order(order_sn)
  expect(await one.ask('table/close', { id })).toEqual({ code: 1, data: '已有菜下单，退菜后才能关台' })
  expect(await at('A05')).toMatchObject({ status: 1, amount: 42 })

  // Settled directly, without a checkout: the table goes from 1 to 2, and clearing then brings it
  // to 0.
  settleOrder(shop, idOf(order_sn))
  expect(await at('A05')).toMatchObject({ status: 2 })
  expect(await order(order_sn)).toEqual({ code: 1, data: '该订单已结账，请先清台再开台' })
  await two.call('table/clear/', { id })
  expect(await at('A05')).toMatchObject({ status: 0 })
  // The table itself is at 0 by now, yet its old order still shows A05 with status 2.
  expect(await one.call('order/view/', { order_sn })).toMatchObject({ table: { name: 'A05', status: 2 } })
  // Another phone still shows the order.
  expect(await one.ask('orderdishes/handle/', { order_sn, type: 0, status: 2 })).toEqual({
    code: 1,
    data: '该桌已清台',
  })
})

test('guests move to an empty table only, and their order goes with them', async () => {
  const { one, two, table, at, order } = diningRoom()
  const { order_sn } = await one.call('table/open/', { id: table('A05'), number: 3 })
  // Without a target, to stays undefined and no table is looked up, so the server gets to answer
  // that one must be chosen.
  const move = (to?: string) => two.ask('table/change/', { id: table('A05'), to: to && table(to) })
  expect(await move()).toEqual({ code: 1, data: '请选择桌台' })
  expect(await move('A01')).toEqual({ code: 1, data: 'A01已占用，请换一桌' })
  expect(await move('B08')).toEqual({ code: 1, data: 'B08已锁台' })
  // M01 is a table of store 2, and from here it is answered like a deleted one.
  expect(await move('M01')).toEqual({ code: 1, data: '该桌台已删除，请返回重选' })
  expect(await move('A06')).toMatchObject({ code: 0 })
  // The other phone still holds the order of the old table.
  expect(await order(order_sn)).toMatchObject({ code: 0 })
  expect(await at('A05')).toMatchObject({ status: 0 })
  expect(await at('A06')).toMatchObject({ status: 1, order_sn, amount: 42 })
  // room_id still names the old table, but the order decides: it is found at A06.
  const { table: served } = await one.call('order/view/', { order_sn, room_id: table('A05') })
  expect(served.name).toBe('A06')
  // And must not move the guests who sit there now.
  await one.call('table/open/', { id: table('A05'), number: 2 })
  // A05 has new guests with an order of their own. The order_sn sent along belongs to those who
  // left, and this mismatch is what stops the move.
  const moved = { id: table('A05'), to: table('A07'), order_sn }
  expect(await two.ask('table/change/', moved)).toEqual({ code: 1, data: '客人已换桌或离店，请返回重选' })

  await one.call('table/open/', { id: table('Y01'), number: 20 })
  // Twenty guests don't fit the eight seats of A07, although it is empty.
  const crowd = { id: table('Y01'), to: table('A07') }
  expect(await one.ask('table/change/', crowd)).toEqual({ code: 1, data: 'A07最多坐8人' })
})

test('the password of a locked table stays on the server', async () => {
  const { shop, one, table, at, order } = diningRoom()
  const id = table('B07')
  shop.sql.run`update tables set lock_password = ${await hashPassword('2468')} where id = ${id}`
  const { order_sn } = await one.call('order/find/', { room_id: id })
  // Searches the whole replies as text, so a field with such a name is caught however deep it
  // sits.
  expect(JSON.stringify([await at('B07'), await one.call('order/view/', { order_sn })])).not.toMatch(/password|pwd/)
  expect(await order(order_sn)).toEqual({ code: 1, data: '该桌台已锁台，请先解锁' })

  const unlock = (password: string) => one.ask('table/unlock/', { id, password })
  expect(await unlock('1357')).toEqual({ code: 1, data: '密码错误' })
  expect(await unlock('2468')).toMatchObject({ code: 0 })
  // Unlocked, the table is back at 1 and not 0, as its order is still open.
  expect(await at('B07')).toMatchObject({ status: 1 })
})
