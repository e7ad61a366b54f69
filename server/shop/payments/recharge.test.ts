import { expect, test, vi } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { catchUp } from './collecting.ts'
import { decide } from './provider.ts'
import { refundRecharge } from './recharge.ts'

type Table = Awaited<ReturnType<typeof checkoutTable>>

/** Asks for a recharge, and pays it at once. */
function till(table: Table, user_id = 3) {
  const { cashier, shop } = table
  const offer = (name: string) => shop.sql.get<{ id: number }>`select id from activities where name = ${name}`!.id
  const create = (sum: number, activity = '', more = {}) =>
    cashier.ask('pay/newrecharge/', { user_id, sum, activity_id: activity ? offer(activity) : 0, ...more })
  const scan = (order_sn: string, sum: number) =>
    cashier.ask('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum })
  async function pay(sum: number, activity = '', more = {}) {
    const reply = await create(sum, activity, more)
    if (reply.code) throw new Error(reply.data)
    expect(await scan(reply.data, sum)).toMatchObject({ code: 0 })
    return reply.data
  }
  return { offer, create, scan, pay, member: () => cashier.call('member/view/', { id: user_id }) }
}

test('a recharge credits what was promised, once it is paid, and once', async () => {
  const table = await checkoutTable()
  const { cashier, shop, wait } = table
  const { create, pay, member } = till(table)
  expect(await create(0)).toEqual({ code: 1, data: '请输入正确的充值金额' })
  expect(await create(100, '充1000送150')).toEqual({ code: 1, data: '应付已变为¥1000.00，请重选活动' })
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
  expect(await create(200, '充2倍餐费减20%', meal)).toEqual({ code: 1, data: '应付已变为¥204.00，请重选活动' })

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

type Walk = (table: Table, sold: ReturnType<typeof till>) => Promise<void>
const promises: [promise: string, walk: Walk][] = [
  [
    'money that was paid is credited, also when its gifts fail',
    async ({ shop }, { pay, member }) => {
      shop.sql.run`create trigger one before insert on held_coupons begin select raise(abort, 'broken'); end`
      shop.sql.run`create trigger two before insert on rewards begin select raise(abort, 'broken'); end`
      const log = vi.spyOn(console, 'error').mockReturnValue()
      await pay(1000, '充1000送150')
      expect(await member()).toMatchObject({ balance: 1150, coupon_list: [] })
      expect(log).toHaveBeenCalledTimes(2)
      log.mockRestore()
    },
  ],
  [
    'a meal that was paid is paid, also when its table can’t be closed',
    async ({ shop, cashier, order, order_sn, view }) => {
      await order({ 可乐: 1 })
      await cashier.call('order/qrpay/', { order_sn, sum: 6 })
      shop.sql.run`create trigger one before update of settle_time on orders begin select raise(abort, 'broken'); end`
      decide(shop, shop.sql.get<{ pay_no: string }>`select pay_no from payments where status = 0`!.pay_no, true)
      const log = vi.spyOn(console, 'error').mockReturnValue()
      await catchUp(shop)
      expect(await view()).toMatchObject({ pay_amount: 6, pay_status: 0 })
      expect(log).toHaveBeenCalledTimes(1)
      log.mockRestore()
    },
  ],
  [
    'a meal that is closed meanwhile leaves a newcomer their gift; another recharge takes it',
    async ({ shop, order, order_sn, verify, pay, checkout }, { create, scan, member }) => {
      const [first, second] = [await create(200, '新会员首充礼'), await create(200, '新会员首充礼')]
      await order({ 可乐: 1 })
      await verify(3)
      await pay(customer.pays)
      await checkout()
      expect(shop.sql.get`select settle_time > 0 as closed from orders where order_sn = ${order_sn}`).toEqual({
        closed: 1,
      })
      expect(await scan(first.data, 200)).toMatchObject({ code: 0 })
      expect((await member()).balance).toBe(240)
      expect(await scan(second.data, 200)).toEqual({ code: 1, data: '活动已结束或不适用于该会员' })
    },
  ],
  [
    'what was prepared takes no payment after a quarter of an hour, neither a new one nor one by the code shown before',
    async ({ cashier, wait }, { create, scan, member }) => {
      const { data: order_sn } = await create(500, '充500送50')
      await cashier.call('pay/qrrecharge/', { order_sn })
      wait(15 * 60 - 10)
      await cashier.call('pay/qrrecharge/', { order_sn })
      wait(11)
      const late = { code: 1, data: '已过15分钟，请重新选择' }
      expect(await cashier.ask('pay/qrrecharge/', { order_sn })).toEqual(late)
      expect(await scan(order_sn, 500)).toEqual(late)
      expect((await member()).balance).toBe(0)
    },
  ],
  [
    'an offer that was changed after it was read out is not sold',
    async ({ phone, cashier }, { offer, create }) => {
      const owner = phone('laoban')
      const read = async () => {
        const offers = await cashier.call('activity/', { user_id: 3 })
        return offers.find(({ name }) => name === '充500送50')!.terms
      }
      const terms = await read()
      expect(await create(500, '充500送50', { terms })).toMatchObject({ code: 0 })
      const changed = { id: offer('充500送50'), name: '充500送50', type: 0, range: [0], pay_sum: 500, gift_sum: 5 }
      await owner.call('admin/activity/handle/', changed)
      expect(await create(500, '充500送50', { terms })).toEqual({ code: 1, data: '活动内容刚有变动，请重新选择' })
      expect(await create(500, '充500送50', { terms: await read() })).toMatchObject({ code: 0 })
    },
  ],
  [
    'a recharge that is taken back takes its discount along, from what is not paid yet',
    async (table, { pay, member }) => {
      const { shop, cashier, order, payable, verify, payByBalance, wait } = table
      shop.sql.run`update activities set discount = 9000 where name = '充500送50'`
      shop.sql.run`update activities set discount = 5000 where name = '充1000送150'`
      await pay(500, '充500送50')
      wait(1)
      const order_sn = await pay(1000, '充1000送150')
      await order({ 麻婆豆腐: 1 })
      await verify(3)
      expect([await payable(4), (await member()).discount]).toEqual([13, 50])
      const { id } = shop.sql.get<{ id: number }>`select id from orders where order_sn = ${order_sn}`!
      shop.transaction(() => refundRecharge({ ...shop, staff: { id: cashier.id, store_id: 1 } }, id))
      expect([await payable(4), (await member()).discount]).toEqual([23.4, 90])
      await payByBalance()
      expect(await payable(4)).toBe(0)
    },
  ],
  [
    'a coupon that has expired or is off the shelf is neither granted nor offered; prepared recharges keep it',
    async ({ shop, phone, cashier }, { create, scan, member }) => {
      const owner = phone('laoban')
      const names = async () => {
        const offers = await cashier.call('activity/', { user_id: 3 })
        return offers.find(({ name }) => name === '充3000送600')!.coupons.map(({ coupon_name }) => coupon_name)
      }
      const prepared = (await create(3000, '充3000送600')).data
      expect(await names()).toEqual(['家宴满500减80', '生日减50'])
      const idOf = (name: string) =>
        shop.sql.get<{ id: number }>`select id from coupons where coupon_name = ${name}`!.id
      const [family, birthday] = [idOf('家宴满500减80'), idOf('生日减50')]
      shop.sql.run`
        update coupons set validity_type = 1, use_start_time = 1, use_end_time = ${shop.now() - 86_400}, share = 1
        where id = ${family}`
      await owner.call('admin/coupons/status/', { id: birthday, status: 1 })
      expect(await names()).toEqual([])
      const expired = { code: 1, data: '该优惠券已过期' }
      expect(await owner.ask('coupons/send/', { id: family, user_id: 3 })).toEqual(expired)
      await scan(prepared, 3000)
      expect(shop.sql.all`select coupon_id from held_coupons where member_id = 3`).toHaveLength(2)

      const { data: later } = await create(3000, '充3000送600')
      await scan(later, 3000)
      expect(shop.sql.all`select coupon_id from held_coupons where member_id = 3`).toHaveLength(2)
      expect((await member()).balance).toBe(7200)
    },
  ],
]

test.for(promises)('%s', async ([, walk]) => {
  const table = await checkoutTable()
  await walk(table, till(table))
})
