import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'

test.for<[chosen: string[], blocked: string[]]>([
  [[], []],
  [['家宴满500减80'], ['新客满100减10', '晚市满200减30', '宴会满1000减150', '拍黄瓜一份', '下次再来减20']],
  [['新客满100减10'], ['家宴满500减80', '宴会满1000减150']],
  [['生日减50'], []],
  // The only cold dish is given already.
  [['拍黄瓜一份'], ['家宴满500减80', '宴会满1000减150', '凉菜任选一份']],
  [['凉菜任选一份'], ['拍黄瓜一份']],
])('beside %j no place is left for %j', async ([chosen, blocked]) => {
  const { order, verify, use, cashier, order_sn } = await checkoutTable()
  await order({ 宫保鸡丁: 24, 蒜香拍黄瓜: 1 })
  await verify()
  await use(...chosen)
  const { usable } = await cashier.call('order/coupons/', { order_sn })
  const names = usable.filter((coupon) => coupon.blocked).map(({ coupon_name }) => coupon_name)
  expect([...new Set(names)].sort()).toEqual(blocked.sort())
})

test('coupons are reserved, used up at the checkout, and come back with an order that came to nothing', async () => {
  const one = await checkoutTable()
  const two = await checkoutTable({ base: one, table: 'A07' })
  const coupons = (table: typeof one) => table.cashier.call('order/coupons/', { order_sn: table.order_sn })
  for (const table of [one, two]) {
    await table.order({ 宫保鸡丁: 3 })
    await table.verify()
  }
  await one.use('新客满100减10', '生日减50')
  expect(await two.use('生日减50')).toEqual({ code: 1, data: '生日减50已在其他订单中使用' })

  for (const { id } of (await one.view()).dishes) await one.cashier.call('order/back/', { id })
  await one.cashier.call('table/close', { id: one.id })
  expect(await two.use('生日减50')).toMatchObject({ code: 0 })
  await two.pay(customer.pays)
  await two.checkout()
  expect(await two.view()).toMatchObject({
    pay_status: 1,
    pay_amount: 76,
    discounted: [{ title: '生日减50', sum: 50 }],
  })
  expect((await coupons(two)).used).toMatchObject([{ coupon_name: '生日减50' }])
  expect(
    (await two.cashier.call('member/view/', { id: 1 })).coupon_list.map(({ coupon_name }) => coupon_name),
  ).not.toContain('生日减50')
})

test('a coupon that takes nothing off stays with the guest', async () => {
  const { order, verify, use, view, checkout, cashier } = await checkoutTable()
  await order({ 蒜香拍黄瓜: 1, 麻婆豆腐: 1 })
  await verify()
  await use('拍黄瓜一份', '生日减50')
  const tofu = (await view()).dishes.find(({ dishes_name }) => dishes_name === '麻婆豆腐')!
  await cashier.call('order/back/', { id: tofu.id })
  await checkout()
  const { coupon_list } = await cashier.call('member/view/', { id: 1 })
  const names = coupon_list.map(({ coupon_name }) => coupon_name)
  expect([names.includes('拍黄瓜一份'), names.includes('生日减50')]).toEqual([false, true])
})

test('who chooses a coupon hears whether it counts, and what has to go for it', async () => {
  const { shop, order, verify, use, cashier, order_sn } = await checkoutTable()
  await order({ 宫保鸡丁: 3 })
  await verify()
  const { usable } = await cashier.call('order/coupons/', { order_sn })
  const { id } = usable.find(({ coupon_name }) => coupon_name === '新客满100减10')!
  const choose = () => cashier.call('order/usecoupon/', { order_sn, coupon_id: id, use: 1 })
  shop.sql.run`update coupons set superposition = 0 where coupon_name = '下次再来减20'`
  await use('下次再来减20')
  expect(await choose()).toBe('优惠券已使用，下次再来减20已撤下')
  expect(await choose()).toBe('优惠券已使用')
  shop.sql.run`update stores set discount_mode = 0`
  expect(await choose()).toBe('会员价更优惠，不能同享')
})

test('a coupon that is worth much waits for a manager', async () => {
  const { use, order, verify, payable, phone, cashier, order_sn, cart } = await checkoutTable()
  await order({ 宫保鸡丁: 24 })
  await verify()
  const manager = phone('jingli')
  const open = async () =>
    (await manager.call('manager/authorization/index/', { type: '3' })).data.filter(({ status }) => status === 0)
  // Taken off and chosen again, it is asked for once; turned down, it is the member's again.
  for (const names of [['宴会满1000减150'], [], ['宴会满1000减150']])
    expect(await use(...names)).toMatchObject({ code: 0 })
  const [declined, ...others] = await open()
  expect(others).toEqual([])
  await manager.call('manager/authorization/reject/', { id: declined!.id, remark: '活动已结束' })
  expect(await cashier.call('/v2/order/discounts/', { order_sn, pay_type: 2 })).toMatchObject([{ type: '1' }])
  const bill = () => cashier.call('/v2/order/payable/', { order_sn, pay_type: 2 })
  expect(await bill()).toMatchObject({ declined: '活动已结束', waiting: '' })

  await use('宴会满1000减150')
  expect(await bill()).toMatchObject({ payable: 1008, declined: '', waiting: '宴会满1000减150' })
  expect(await cashier.call('/v2/order/discounts/', { order_sn, pay_type: 2 })).toMatchObject([
    { type: '1', limiting: 2 },
    { type: '4', requires_auth: true, authorized: '0', discount_sum: 150 },
  ])
  // A manager who brings them a drink has agreed to nothing.
  await manager.call('order/order/', { order_sn, dishes: cart({ 可乐: 1 }) })
  expect(await payable()).toBe(1014)
  const [request] = await open()
  await manager.call('manager/authorization/approve/', { id: request!.id })
  expect(await bill()).toMatchObject({ payable: 864, waiting: '' })
})

test.for<[ends: string, by: (table: Awaited<ReturnType<typeof checkoutTable>>) => Promise<unknown>, reply: string]>([
  ['the coupon is taken off', ({ use }) => use(), '该券已撤下，无需授权'],
  ['the bill is paid', async ({ pay, checkout }) => [await pay(customer.pays), await checkout()], '该申请已处理'],
  [
    'the table is closed',
    async ({ cashier, id, view }) => {
      for (const dish of (await view()).dishes) await cashier.call('order/back/', { id: dish.id })
      await cashier.call('table/close', { id })
    },
    '该申请已处理',
  ],
])('a request for a discount has failed once %s', async ([, end, reply]) => {
  const table = await checkoutTable()
  await table.order({ 宫保鸡丁: 24 })
  await table.verify()
  await table.use('宴会满1000减150')
  await end(table)
  const manager = table.phone('jingli')
  const [request] = (await manager.call('manager/authorization/index/', { type: '3' })).data
  const answer = { id: request!.id, sum: 150 }
  expect((await manager.ask('manager/authorization/approve/', answer)).data).toBe(reply)
  expect((await manager.call('manager/authorization/view/', { id: request!.id })).status).toBe(2)
})

test('who refuses a coupon that was dropped takes no other one off the bill', async () => {
  const { order, verify, use, payable, phone } = await checkoutTable()
  await order({ 宫保鸡丁: 24 })
  await verify()
  await use('宴会满1000减150')
  await use('家宴满500减80')
  const before = await payable()
  const manager = phone('jingli')
  const [request] = (await manager.call('manager/authorization/index/', { type: '3' })).data
  const answer = await manager.call('manager/authorization/reject/', { id: request!.id, remark: '活动已结束' })
  expect([answer, await payable()]).toEqual(['该券已撤下，无需授权', before])
})

test('a manager asks nobody for a coupon, unless the right to agree was taken from them', async () => {
  const { order, verify, payable, phone, cashier, order_sn, shop } = await checkoutTable()
  await order({ 宫保鸡丁: 24 })
  await verify()
  const manager = phone('jingli')
  const { usable } = await cashier.call('order/coupons/', { order_sn })
  const { id } = usable.find(({ coupon_name }) => coupon_name === '宴会满1000减150')!
  const choose = (use: 0 | 1) => manager.call('order/usecoupon/', { order_sn, coupon_id: id, use })
  const position = shop.sql.get<{ id: number }>`
    select department_id as id from staff where store_id = 1 and account_id = ${manager.id}`!.id
  shop.sql.run`
    delete from grants where department_id = ${position} and router in ('/pages/index/notify', '/pages/index/discount')`
  expect([await choose(1), await payable()]).toEqual(['等待授权', 1008])
  await choose(0)
  shop.sql.run`insert into grants values (${position}, '/pages/index/notify')`
  expect([await choose(1), await payable()]).toEqual(['优惠券已使用', 858])
})
