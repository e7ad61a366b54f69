import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { personOf } from '../../db/seed/persona.ts'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { findOrder } from '../orders/orders.ts'
import { addPayment } from './ledger.ts'

test('where guests pay first, dishes that cost them nothing wait for no payment', async () => {
  const { shop, cashier, cart, order_sn, view } = await checkoutTable({ store: 2, table: 'M01', seller: 'lianghong' })
  shop.sql.run`update dishes set selling_price = 0, vip_price = 0 where name = '卤蛋'`
  const draft = (wanted: Record<string, number>, sn = order_sn) =>
    cashier.call('order/draft/', { order_sn: sn, dishes: cart(wanted) })
  expect(await draft({ 卤蛋: 1 })).toBe('下单成功')
  expect(await view()).toMatchObject({ pay_status: 1, dishes: [{ draft: 0 }] })

  // Nor do they wait for others that the guests think better of.
  await draft({ 卤蛋: 1, 担担面: 1 })
  const dear = (await view()).dishes.find(({ dishes_name }) => dishes_name === '担担面')!
  await cashier.call('order/back/', { id: dear.id })
  expect(await view()).toMatchObject({ pay_status: 1, dishes: [{ draft: 0 }, { draft: 0 }] })

  // A deposit pays for what was ordered ahead and for what follows; its rest goes back in the end.
  const { id: room_id } = shop.sql.get<{ id: number }>`select id from tables where name = 'M02'`!
  const date = dayjs.unix(shop.now()).add(1, 'day').format('YYYY-MM-DD')
  const guests = {
    room_id,
    name: '钱女士',
    phone: '10000000102',
    people: 2,
    date,
    time: '12:00',
    guarantee_deposit: 100,
  }
  const reserved = (await cashier.call('appointment/scattered/', guests)).order_sn
  expect(await draft({ 红烧牛肉面: 1 }, reserved)).toBe('')
  const seller = personOf(shop, 'lianghong', 2)
  const owed = async () => (await cashier.call('appointment/view/', { order_sn: reserved })).deposit_due
  expect(await owed()).toBe(100)
  addPayment(seller, findOrder(seller, reserved), { type: 2, amount: 100_00 })
  expect(await owed()).toBe(0)
  await cashier.call('table/start/', { order_sn: reserved, agreed: true })
  const bill = () => cashier.call('order/view/', { order_sn: reserved })
  expect(await bill()).toMatchObject({ pay_amount: 100, dishes: [{ draft: 0, dishes_status: 0 }] })
  expect(await draft({ 担担面: 1 }, reserved)).toBe('下单成功')
  await cashier.call('/v2/order/checkout/', { order_sn: reserved, pay_type: 2 })
  expect(await bill()).toMatchObject({ pay_status: 1, pay_amount: 50, dishes: [{ draft: 0 }, { draft: 0 }] })
})

test('in a store that is paid first, what the second round costs has nothing to do with what the first saved', async () => {
  const { cashier, cart, order_sn, verify, use, pay } = await checkoutTable({
    store: 2,
    table: 'M01',
    seller: 'lianghong',
  })
  const draft = (wanted: Record<string, number>) => cashier.call('order/draft/', { order_sn, dishes: cart(wanted) })
  const sums = async () => {
    const { qrcode, original, coupons } = await cashier.call('order/payable/', { order_sn })
    return [qrcode, original, coupons.balance, coupons.ids.length]
  }
  await draft({ 担担面: 5 })
  await verify()
  expect(await sums()).toEqual([80, 90, 0, 0])
  await use('生日减50')
  expect(await sums()).toEqual([30, 90, 50, 1])
  await pay(customer.pays)
  await draft({ 卤蛋: 1 })
  expect(await sums()).toEqual([3, 3, 0, 0])
})

test('a coupon that comes after a payment is taken off what is still to be paid', async () => {
  const { cashier, order_sn, order, verify, use, pay } = await checkoutTable()
  await order({ 宫保鸡丁: 2 })
  await pay(customer.pays)
  await order({ 宫保鸡丁: 1 })
  await verify()
  await use('新客满100减10')
  const { qrcode, original, coupons } = await cashier.call('order/payable/', { order_sn })
  expect([original, coupons.qrcode, qrcode]).toEqual([42, 10, 32])
})
