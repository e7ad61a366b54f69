import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { till } from '../../testing/till.ts'
import { catchUp } from './collecting.ts'
import { decide } from './provider.ts'
import { refundRecharge } from './recharge.ts'

test('a recharge credits what was promised, once it is paid, and once', async () => {
  const table = await checkoutTable()
  const { cashier, shop, wait } = table
  const { create, pay, member } = till(table)
  expect(await create(0)).toEqual({ code: 1, data: '请输入正确的充值金额' })
  expect(await create(100, '充1000送150')).toEqual({ code: 1, data: '该活动¥1000.00起充' })
  expect(await create(888, '去年店庆充值')).toEqual({ code: 1, data: '活动已结束或不适用于该会员' })

  const order_sn = (await create(1000, '充1000送150')).data
  const scan = { order_sn, type: 2, code: customer.waits, sum: 1000 }
  const { err } = (await cashier.call('/v2/pay/pay/', scan)) as { err: string }
  expect(await cashier.ask('/v2/order/checkout/', { order_sn, pay_type: 2 })).toMatchObject({ code: 1 })
  expect((await member()).balance).toBe(0)
  wait(10)
  // The phone is gone; the payment counts all the same, and hearing of it again changes nothing.
  await catchUp(shop)
  for (let again = 0; again < 2; again++) await cashier.call('/v2/pay/query/', { order_sn, pay_no: err })
  await cashier.call('/v2/order/checkout/', { order_sn, pay_type: '2' })
  expect(await member()).toMatchObject({ balance: 1150, level: 2, coupon_list: [{ coupon_name: '晚市满200减30' }] })
  const rewards = shop.sql.all`
    select rewards.employee_id, amount from rewards join orders on orders.id = order_id where order_sn = ${order_sn}`
  expect(rewards).toEqual([{ employee_id: cashier.id, amount: 1500 }])

  await pay(12.34)
  expect((await member()).balance).toBe(1162.34)
})

test('who pays in more than an offer asks has it too, but for what the bill decides', async () => {
  const table = await checkoutTable()
  const { create, pay, member } = till(table)
  await pay(600, '充500送50')
  expect((await member()).balance).toBe(650)

  await table.order({ 宫保鸡丁: 2, 可乐: 3 })
  const meal = { consume_sn: table.order_sn }
  const short = await create(799, '充800当餐立减60', meal)
  expect(short).toEqual({ code: 1, data: '该活动¥800.00起充' })
  const all = await create(900, '充800当餐立减60', { ...meal, checkout: true })
  expect(all).toEqual({ code: 1, data: '按当前餐费应付¥842.00，请重选活动' })
  await pay(900, '充800当餐立减60', meal)
  expect([await table.payable(), (await member()).balance]).toEqual([42, 1550])
})

test('more coupons than anybody could use stop nobody: a recharge that promised them brings a thousand', async () => {
  const table = await checkoutTable()
  const { pay, member } = till(table)
  table.shop.sql.run`update activity_coupons set num = 100000000`
  await pay(1000, '充1000送150')
  expect((await member()).coupon_list).toHaveLength(1000)
})

test('a shown code pays a recharge', async () => {
  const table = await checkoutTable()
  const { create, member } = till(table)
  const order_sn = (await create(200)).data
  expect(await table.cashier.call('pay/qrrecharge/', { order_sn })).toMatch(/^data:image/)
  const { pay_no } = table.shop.sql.get<{ pay_no: string }>`select pay_no from payments where status = 0`!
  decide(table.shop, pay_no, true)
  await catchUp(table.shop)
  expect((await table.cashier.call('order/view/', { order_sn })).pay_status).toBe(1)
  expect((await member()).balance).toBe(200)
})

test('a recharge pays part of a meal, or the whole of it', async () => {
  const table = await checkoutTable()
  const { order, order_sn, payable, view } = table
  const { create, pay, member } = till(table)
  await order({ 宫保鸡丁: 2, 可乐: 3 })
  const meal = { consume_sn: order_sn }
  expect(await create(800, '充800当餐立减60')).toEqual({ code: 1, data: '请先选择就餐桌台' })
  expect(await create(200, '充2倍餐费减20%', meal)).toEqual({ code: 1, data: '按当前餐费应付¥204.00，请重选活动' })

  // Twice the bill, and a fifth of it is free.
  await pay(204, '充2倍餐费减20%', meal)
  expect([await payable(), (await member()).balance]).toEqual([81.6, 204])

  // The rest of the bill goes along with the next one, and the table is done.
  await pay(800 + 21.6, '充800当餐立减60', { ...meal, checkout: true })
  expect((await member()).balance).toBe(1004)
  expect(await view()).toMatchObject({ pay_status: 1, table: { status: 2 }, pay_amount: 21.6 })
})

test('a recharge closes a meal that it covers, and has no part in one that was paid meanwhile', async () => {
  const table = await checkoutTable()
  const { order, order_sn, view, cashier, shop } = table
  const { create, scan, pay } = till(table)
  await order({ 可乐: 3 })
  const offer = ['充800当餐立减60', { consume_sn: order_sn, checkout: true }] as const
  const tooLate = (await create(800, ...offer)).data
  await pay(800, ...offer)
  expect(await view()).toMatchObject({ pay_status: 1, table: { status: 2 }, discounted: [{ sum: 18 }] })
  expect(await scan(tooLate, 800)).toEqual({ code: 1, data: '该桌已结账，请重新选择' })

  // Another table is paid while the customer confirms the recharge.
  const other = await checkoutTable({ base: table, table: 'A07' })
  await other.order({ 可乐: 3 })
  const late = (await create(800, offer[0], { consume_sn: other.order_sn })).data
  await cashier.call('/v2/pay/pay/', { order_sn: late, type: 2, code: customer.waits, sum: 800 })
  await other.pay(customer.pays)
  await other.checkout()
  other.wait(10)
  await catchUp(shop)
  const { id } = shop.sql.get<{ id: number }>`select id from orders where order_sn = ${late}`!
  shop.transaction(() => refundRecharge({ ...shop, staff: { id: cashier.id, store_id: 1 } }, id))
  expect((await cashier.call('order/view/', { order_sn: late })).pay_amount).toBe(0)
})

test('the gift for a first recharge comes once, however many were prepared', async () => {
  const table = await checkoutTable()
  const { cashier, shop, phone } = table
  const { create, member } = till(table)
  const [first, second] = [1, 2].map(() => create(200, '新会员首充礼').then(({ data }) => data))
  const scan = async (order_sn: string) =>
    cashier.ask('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum: 200 })
  // The chain's other store shows the member a code meanwhile.
  const owner = phone('laoban', 2)
  const activity_id = shop.sql.run`
    insert into activities (store_id, name, type, range, pay_sum, gift_sum, create_time)
    values (2, '首充礼', 0, '[0]', 20000, 4000, 0)`.lastInsertRowid
  const order_sn = await owner.call('pay/newrecharge/', { user_id: 3, sum: 200, activity_id })
  await owner.call('pay/qrrecharge/', { order_sn })
  expect(await scan((await first)!)).toMatchObject({ code: 0 })
  expect(await scan((await second)!)).toEqual({ code: 1, data: '活动已结束或不适用于该会员' })
  decide(shop, shop.sql.get<{ pay_no: string }>`select pay_no from payments where status = 0`!.pay_no, true)
  await catchUp(shop)
  expect(await member()).toMatchObject({ balance: 440, coupon_list: [{ coupon_name: '新客满100减10' }] })
})

test('a recharge is taken back whole, or not at all', async () => {
  const table = await checkoutTable()
  const { shop, cashier } = table
  const { pay, member } = till(table)
  const order_sn = await pay(1000, '充1000送150')
  const { id } = shop.sql.get<{ id: number }>`select id from orders where order_sn = ${order_sn}`!
  const acting = { ...shop, staff: { id: cashier.id, store_id: 1 } }
  shop.transaction(() => refundRecharge(acting, id))
  expect(await member()).toMatchObject({ balance: 0, coupon_list: [] })
  expect((await cashier.call('order/view/', { order_sn })).paylist).toMatchObject([
    { pay_amount: 1000 },
    { pay_amount: -1000 },
  ])
  expect(() => shop.transaction(() => refundRecharge(acting, id))).toThrow('已退款')
})

test('whoever pays a little onto a member’s card for their own dinner has neither its balance nor its coupons', async () => {
  const table = await checkoutTable()
  const { order, order_sn, cashier, payByBalance, verify, balance, use, view } = table
  const { pay } = till(table, 1)
  await order({ 可乐: 1 })
  await pay(12, '充2倍餐费减20%', { consume_sn: order_sn })
  await order({ 清蒸鲈鱼: 2 })
  await expect(payByBalance()).rejects.toThrow('请先验证会员')
  expect(await cashier.call('order/coupons/', { order_sn })).toEqual({ usable: [], unusable: [], used: [] })
  expect([(await view()).user, await balance()]).toEqual([null, 1112])
  await verify()
  expect(await use('生日减50')).toMatchObject({ code: 0 })
  await payByBalance()
})
