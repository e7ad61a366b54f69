import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { balanceType, paymentType } from '#contract/codes.ts'
import { testShop } from '../../testing.ts'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { till } from '../../testing/till.ts'
import { enter } from '../members/balance.ts'
import { refundRecharge } from '../payments/recharge.ts'
import { addPayment } from '../payments/ledger.ts'
import { reverseCheckout, settle } from '../payments/settlement.ts'
import { orderById } from '../orders/orders.ts'
import { businessBy } from './business.ts'
import { newMembersBy, rechargesBy } from './members.ts'
import { periodOf } from './periods.ts'
import { marginOf, salesBy } from './sales.ts'

/** Tomorrow at noon, before the first guests. Everybody pays with the same wallet, but for who says otherwise. */
function quietDay() {
  const base = testShop()
  const clock = { hour: 12 }
  base.shop.now = () => dayjs().add(1, 'day').startOf('day').add(clock.hour, 'hours').unix()
  const owner = base.phone('laoban')
  const day = dayjs.unix(base.shop.now()).format('YYYY-MM-DD')
  const asked = { type: 0, day } as const
  return { base, clock, owner, day, asked, acting: { ...base.shop, staff: { id: 1, store_id: 1 } } }
}

const alipay = '28'.padEnd(18, '1')

test('a day worked out by hand is the same on every page', async () => {
  const { base, clock, owner, day, asked, acting } = quietDay()
  const { shop, phone } = base

  // 42 + 2 × 6 = 54 by wechat, and one of the drinks goes back: 48.
  const lunch = await checkoutTable({ base })
  await lunch.order({ 宫保鸡丁: 1, 可乐: 1 })
  await lunch.order({ 可乐: 1 })
  await lunch.pay(customer.pays)
  await lunch.checkout()
  const { dishes, product } = await lunch.view()
  await lunch.cashier.call('order/back/', { id: product[1]!.id, remark: '多点了' })
  const manager = phone('jingli')
  const request = (await manager.call('manager/authorization/index/', {})).data[0]!
  const asked_time = shop.now()
  clock.hour = 12.5
  await manager.call('manager/authorization/approve/', { id: request.id })
  expect(dishes).toHaveLength(1)

  // 68.50 + 18 = 86.50, for members 76: 50 had been paid in, and 26 given on top.
  const recharge = await till(lunch).pay(50)
  const { id: order_id } = shop.sql.get<{ id: number }>`select id from orders where order_sn = ${recharge}`!
  enter(acting, { member_id: 3, order_id, type: balanceType.recharge, principal: 0, gift: 100_00 })
  clock.hour = 18
  const dinner = await checkoutTable({ base, table: 'A06', seller: 'fuwuyuan' })
  await dinner.order({ 清蒸鲈鱼: 1, 蒜香拍黄瓜: 1 })
  await dinner.verify(3)
  await dinner.payByBalance()
  await dinner.checkout()
  expect(await dinner.view()).toMatchObject({
    amount: 86.5,
    pay_amount: 50,
    discounted: [
      { title: '会员价', sum: 10.5 },
      { title: '赠送余额', sum: 26 },
    ],
  })

  // 137 less a coupon of 50: 87, by alipay.
  const birthday = await checkoutTable({ base, table: 'A07' })
  await birthday.order({ 清蒸鲈鱼: 2 })
  await birthday.verify()
  await birthday.use('生日减50')
  await birthday.pay(alipay)
  await birthday.checkout()

  // A deposit of 100; so far they have eaten for 68. Others have not paid 26 yet.
  const { id: room_id } = shop.sql.get<{ id: number }>`select id from tables where name = 'V03'`!
  const guests = { room_id, name: '钱女士', phone: '10000000102', people: 8, date: day, time: '20:00' }
  const { order_sn } = await lunch.cashier.call('appointment/scattered/', { ...guests, guarantee_deposit: 100 })
  await lunch.cashier.call('/v2/pay/pay/', { order_sn, type: 2, code: alipay, sum: 100 })
  clock.hour = 20
  await lunch.cashier.call('table/start/', { order_sn })
  await lunch.cashier.call('order/order/', { order_sn, dishes: lunch.cart({ 宫保鸡丁: 1, 麻婆豆腐: 1 }) })
  const late = await checkoutTable({ base, table: 'A08' })
  await late.order({ 麻婆豆腐: 1 })

  const flow = 48 + 86.5 + 137 + 68 + 26
  const ways = { wechat: 48, alipay: 87 + 68, saobei: 0, balance: 50 }
  const receipts = 48 + 50 + 87 + 68
  const discounts = 10.5 + 26 + 50

  expect(await owner.call('finance/statistics/table/', asked)).toMatchObject({
    date: day,
    flow,
    receipt: receipts,
    wait: 26,
    discounts,
    deposit: 100,
    allowance: 68,
    order_num: 5,
    customers: 16,
    per_order_flow: flow / 5,
    discounts_ratio: '23.7%',
    recharge: 50,
    user_flow: 86.5 + 137,
    user_paid: 50 + 87,
    user_order: 2,
    balance_paid: 76,
    pay_type: [48, 87 + 68, 0, 50].map((sum) => expect.objectContaining({ sum })),
  })
  expect(await owner.call('finance/statistics/index/', asked)).toMatchObject({
    ...ways,
    account: 0,
    total: receipts,
    order_num: 5,
    order_num_grown: 0,
    date: day,
  })
  const income = await owner.call('finance/statistics/income/', asked)
  expect(income).toMatchObject({ flow, receipts, order_num: 5, customers: 16, discounts })
  expect(income.bar).toEqual({ 12: 48, 13: 0, 14: 0, 15: 0, 16: 0, 17: 0, 18: 86.5 + 137, 19: 0, 20: 68 + 26 })
  expect(income.abnormal).toMatchObject({
    退菜: [{ dishes_name: '可乐', price: 6, remark: '多点了', table_name: 'A05' }],
  })
  expect(await owner.call('finance/statistics/refund/', asked)).toMatchObject([
    {
      employee_name: '赵敏',
      manager_name: '陈志强',
      dishes: [{ name: '可乐', num: 1 }],
      sum: 6,
      update_time: asked_time,
    },
  ])
  expect((await owner.call('order/', {})).statistics).toEqual({ sum: flow, paid: receipts, coupons: 50, rounding: 0 })
  const range = await owner.call('manager/statistics/filters/', { start: day, end: day })
  expect(range.data).toMatchObject({ ...ways, total: receipts, order_num: 5 })
  for (const ranking of ['sales', 'stalls'] as const) {
    const rows = await owner.call(`finance/statistics/${ranking}/`, asked)
    expect(rows.reduce((sum, row) => sum + row.sum, 0)).toBe(flow)
  }
})

test('what is sold most leads the dishes, what sells for most the stations', async () => {
  const { base, owner, asked } = quietDay()
  const table = await checkoutTable({ base })
  await table.order({ 清蒸鲈鱼: 1, 可乐: 3 })
  const dishes = await owner.call('finance/statistics/sales/', asked)
  expect(dishes.map(({ dishes_name }) => dishes_name)).toEqual(['可乐', '清蒸鲈鱼'])
  const stations = await owner.call('finance/statistics/stalls/', asked)
  expect(stations.map(({ sum }) => sum)).toEqual([68.5, 18])
})

test('what happens later changes the day that it belongs to', async () => {
  const { base, clock, owner, day, asked, acting } = quietDay()
  const table = await checkoutTable({ base })
  const figures = async (asked: { type: 0; day: string }) => {
    const { flow, receipt, wait, discounts, recharge } = await owner.call('finance/statistics/table/', asked)
    return { flow, receipt, wait, discounts, recharge }
  }
  await table.order({ 清蒸鲈鱼: 1, 可乐: 1 })
  await table.pay(customer.pays)
  await table.checkout()
  const recharge = await till(table).pay(200)
  expect(await figures(asked)).toEqual({ flow: 74.5, receipt: 74.5, wait: 0, discounts: 0, recharge: 200 })

  // After midnight the bill is opened again for another dish; the guests leave it to their company's account.
  clock.hour = 25
  const tomorrow = { type: 0, day: dayjs(day).add(1, 'day').format('YYYY-MM-DD') } as const
  reverseCheckout(acting, table.order_id)
  await table.order({ 麻婆豆腐: 1 })
  expect(await figures(asked)).toMatchObject({ flow: 100.5, receipt: 74.5, wait: 26 })
  addPayment(acting, orderById(acting, table.order_id), { type: paymentType.account, amount: 26_00 })
  settle(acting, orderById(acting, table.order_id))
  expect(await figures(asked)).toMatchObject({ flow: 100.5, receipt: 74.5, wait: 26, discounts: 0 })
  expect(await owner.call('finance/statistics/index/', asked)).toMatchObject({ account: 26, total: 100.5 })

  const { id } = base.shop.sql.get<{ id: number }>`select id from orders where order_sn = ${recharge}`!
  refundRecharge(acting, id)
  expect((await figures(asked)).recharge).toBe(200)
  expect(await figures(tomorrow)).toEqual({ flow: 0, receipt: 0, wait: 0, discounts: 0, recharge: -200 })
})

test('business belongs to the one who serves the table, else to who opened it', async () => {
  const { base, acting } = quietDay()
  const { sql } = base.shop
  sql.run`delete from served_tables`
  const [waiter, cashier] = ['fuwuyuan', 'shouyin'].map((name) => base.phone(name).id) as [number, number]
  const serve = (table: number, person: number) =>
    sql.run`insert into served_tables (table_id, account_id) values (${table}, ${person})`
  const period = periodOf(acting, { type: 0 })
  const shares = () => {
    const business = businessBy(acting, period, { by: 'person' })
    const sales = salesBy(acting, period, 'person')
    return [waiter, cashier].map((person) => [business.get(person)?.flow ?? 0, sales.get(person)?.sum ?? 0])
  }
  const one = await checkoutTable({ base })
  await one.order({ 宫保鸡丁: 1 })
  expect(shares()).toEqual([
    [0, 0],
    [4200, 4200],
  ])
  serve(one.id, waiter)
  expect(shares()).toEqual([
    [4200, 4200],
    [0, 0],
  ])

  // Once it is settled, it stays theirs.
  await one.pay(customer.pays)
  await one.checkout()
  serve(one.id, cashier)
  const two = await checkoutTable({ base, table: 'A06' })
  await two.order({ 可乐: 1 })
  expect(shares()).toEqual([
    [4200, 4200],
    [600, 600],
  ])

  // What cost 40 of 100 leaves a margin of 60; dishes that nobody has estimated are left out, and reach no start line.
  sql.run`update order_lines set cost = iif(price = 4200, 1680, null)`
  const margins = [waiter, cashier].map((person) => salesBy(acting, period, 'person').get(person)!)
  expect(margins.map((sales) => [marginOf(sales), sales.num, sales.costed.num])).toEqual([
    [60, 1, 1],
    [0, 1, 0],
  ])

  const brought = (person: number, phone: string, sharer: number | null) =>
    sql.run`
      insert into members (nickname, phone, introducer_id, sharer_id, store_id, create_time)
      values ('', ${phone}, ${person}, ${sharer}, 1, ${acting.now()})`
  brought(waiter, '1', null)
  brought(waiter, '2', 1)
  expect(newMembersBy(acting, period)).toEqual(
    new Map([
      [0, 1],
      [waiter, 1],
    ]),
  )
  expect(rechargesBy(acting, period)).toEqual(new Map())
})

test('what guests of New Year’s Eve order and pay after midnight belongs to the old year on every page', async () => {
  const { shop, phone } = testShop()
  const [{ call }, owner] = [phone('fuwuyuan'), phone('laoban')]
  // The demo's guests have eaten today, too: on the day itself it is next year's.
  const eve = dayjs().add(1, 'day').endOf('year').startOf('day')
  const comes = (hours: number) => void (shop.now = () => eve.add(hours, 'hours').unix())
  comes(23.2)
  const table = await checkoutTable({ base: { shop, phone }, seller: 'fuwuyuan' })
  await table.order({ 宫保鸡丁: 1 })
  comes(23.5)
  await call('member/handle/', { nickname: '陆小凤', phone: '13800138000', birthday: '', pwd: '135790' })
  await table.verify((await call('member/find/', { phone: '13800138000' })).id)
  comes(24.3)
  await table.order({ 宫保鸡丁: 2 })
  await table.pay(customer.pays)
  await table.checkout()

  const { id } = shop.sql.get<{ id: number }>`select id from dishes where name = '宫保鸡丁' and store_id = 1`!
  const on = async (date: dayjs.Dayjs) => {
    const day = date.format('YYYY-MM-DD')
    const { data, total } = await owner.call('kitchen/dishes/logs/', { id, start: day, end: day })
    const ranking = await owner.call('finance/statistics/sales/', { type: 0, day })
    const { flow } = await owner.call('manager/referrals/index/', { type: 0, start: day, end: day })
    const told = data.map(({ create_time }) => dayjs.unix(create_time).format('HH:mm'))
    return [total, told, ranking.find(({ dishes_name }) => dishes_name === '宫保鸡丁')?.num ?? 0, flow]
  }
  expect(await on(eve)).toEqual([2, ['00:18', '23:12'], 3, 126])
  expect(await on(eve.add(1, 'day'))).toEqual([0, [], 0, 0])
})
