/*
 * Builds up orders through the same calls that the app makes, then compares what the owner's list
 * says with what `order/view/` says of each order. Each test runs on one shop whose state grows
 * from step to step, so later expectations rest on all that was ordered and paid before them. The
 * first goes on to search and page through its orders, while the second follows a single bill as
 * its prices change.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { orderType } from '#contract/codes.ts'
import { billTable } from '../../testing/bill.ts'
import { checkoutTable, customer } from '../../testing/checkout.ts'

test('the orders of some days add up to what each of them tells', async () => {
  const { shop, phone, cashier, order, order_sn, verify, use, pay, checkout, view } = await checkoutTable()
  await order({ 清蒸鲈鱼: 2, 宫保鸡丁: 1 })
  await verify()
  await use('生日减50')
  await pay(customer.pays)
  await order({ 清蒸鲈鱼: 0.01 })
  await checkout()

  // One recharge is paid, one is not; guests leave before they order; others are expected, and have paid a deposit.
  const recharge = async () => cashier.call('pay/newrecharge/', { user_id: 3, sum: 200 })
  const unpaid = await recharge()
  const paid = await recharge()
  await cashier.call('/v2/pay/pay/', { order_sn: paid, type: 2, code: customer.pays, sum: 200 })
  const table = (name: string) => shop.sql.get<{ id: number }>`select id from tables where name = ${name}`!.id
  const { order_sn: left } = await cashier.call('table/open/', { id: table('A06'), number: 2 })
  await cashier.call('table/close', { id: table('A06') })
  const [date, time] = dayjs().add(1, 'day').format('YYYY-MM-DD HH:mm').split(' ')
  const guests = {
    room_id: table('V03'),
    name: '钱女士',
    phone: '+86 100-0000-0102',
    people: 8,
    date: date!,
    time: time!,
  }
  // The whole answer is kept, as it carries the `order_sn` that the payment needs and the list is
  // searched for below.
  const expected = await cashier.call('appointment/scattered/', { ...guests, guarantee_deposit: 50 })
  await cashier.call('/v2/pay/pay/', { ...expected, type: 2, code: customer.pays, sum: 50 })

  const owner = phone('laoban')
  const list = (asked = {}) => owner.call('order/', { time: 0, nopage: 1, ...asked })
  const { data, statistics } = await list()
  const numbers = data.map((row) => row.order_sn)
  expect(numbers).toEqual(expect.arrayContaining([order_sn, paid, expected.order_sn]))
  // `arrayContaining` lets further rows pass, so those that must be missing are looked for on
  // their own.
  expect(numbers.filter((order_sn) => order_sn === left || order_sn === unpaid)).toEqual([])
  expect(data.find((row) => row.order_sn === order_sn)).toMatchObject({
    type: 2,
    area_name: '大厅',
    table_name: 'A05',
    user_name: '赵敏',
    amount: (await view()).amount,
  })

  const views = await Promise.all(numbers.map((order_sn) => owner.call('order/view/', { order_sn })))
  // Recharges and guests who are still expected are listed, and not added.
  const meals = views.filter(({ type }) => type === orderType.table)
  // At least two of the listed orders are no meals, or the totals couldn't show that these are
  // left out: of five views, three at most may be meals.
  expect(meals.length).toBeLessThan(views.length - 1)
  // Sums of yuan with decimals can be off by a tiny fraction, hence not an exact comparison.
  const total = (amounts: number[]) => expect.closeTo(amounts.reduce((sum, amount) => sum + amount, 0))
  expect(statistics).toEqual({
    sum: total(meals.map(({ amount }) => amount)),
    paid: total(meals.map(({ pay_amount }) => pay_amount)),
    coupons: 50,
    rounding: 0.69,
  })

  const found = async (asked: object) => (await list(asked)).data.map((row) => row.order_sn)
  expect(await found({ search_key: 'room_id', search_val: 'a05' })).toEqual([order_sn])
  expect(await found({ search_key: 'phone', search_val: '100 0000 0102' })).toEqual([expected.order_sn])
  expect(await found({ search_key: 'area_id', search_val: '999' })).toEqual([])
  // A reservation counts when its order does, not on the day of the meal: tomorrow's list is empty
  // though guests are expected then.
  expect(await found({ time: 3, start: date, end: date })).toEqual([])
  // Without a start and an end, a range runs from today to today.
  expect(await found({ time: 3 })).toEqual(numbers)
  // Paging cuts the rows only; `total` and `statistics` still cover all that was found.
  expect(await list({ nopage: 0, page: 2, pagesize: 2 })).toMatchObject({ thisPage: 2, total: data.length, statistics })
  expect(await phone('xinren').ask('order/', {})).toMatchObject({ code: 1 })
})

test('the list names the sum that an order names once it is opened', async () => {
  const { phone, order, verify, payByBalance, view, order_sn } = await billTable({ paysFirst: true })
  const owner = phone('laoban')
  async function named() {
    const { data } = await owner.call('order/', { nopage: 1 })
    const { is_vip, vip_amount, amount } = data.find((row) => row.order_sn === order_sn)!
    const { is_vip: ofMembers, dishes } = await view()
    const prices = dishes.map((dish) => (ofMembers ? dish.all_vip_price : dish.dishes_all_unit_price))
    return [is_vip ? vip_amount : amount, Number(prices.reduce((sum, price) => sum + price, 0).toFixed(2))]
  }
  await order({ 宫保鸡丁: 2 })
  expect(await named()).toEqual([84, 84])
  await verify()
  expect(await named()).toEqual([75.6, 75.6])
  await payByBalance()
  await order({ 麻婆豆腐: 1, 宫保鸡丁: 1 })
  // 75.6 is paid already; 37.8 for one more 宫保鸡丁 at nine tenths of 42 leaves 26 for the 麻婆豆腐.
  expect(await named()).toEqual([139.4, 139.4])
  // Nobody pays so much with a balance of 1100.
  await order({ 宫保鸡丁: 30 })
  // What is paid stays at 75.6, while the unpaid dishes go back to full prices: 31 × 42 + 26 =
  // 1328.
  expect(await named()).toEqual([1403.6, 1403.6])
})
