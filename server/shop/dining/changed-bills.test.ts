import dayjs from 'dayjs'
import { lineStatus } from '#contract/codes.ts'
import { expect, test } from 'vitest'
import { billTable, type Rules } from '../../testing/bill.ts'
import { customer } from '../../testing/checkout.ts'
import { releaseMissed } from './reservations.ts'
import { giveCoupon } from '../members/held-coupons.ts'
import { orderById } from '../orders/orders.ts'
import { catchUp } from '../payments/collecting.ts'
import { addPayment } from '../payments/ledger.ts'
import { decide } from '../payments/provider.ts'

type Table = Awaited<ReturnType<typeof billTable>>
const first = { paysFirst: true }

/** Guests who come at noon tomorrow, for A07. They sit down then, or at once. */
async function reserve({ shop, cashier, wait }: Table, { deposit = 0, banquet = 0 } = {}) {
  const { sql } = shop
  const { id: room_id } = sql.get<{ id: number }>`select id from tables where store_id = 1 and name = 'A07'`!
  const noon = dayjs.unix(shop.now()).add(1, 'day').startOf('day').hour(12)
  const guests = {
    room_id,
    name: '钱女士',
    phone: '10000000102',
    people: 2,
    date: noon.format('YYYY-MM-DD'),
    time: '12:00',
  }
  const { id: standard_id } = sql.get<{ id: number }>`select id from dishes where store_id = 1 and unit = '桌'`!
  const wanted = { ...guests, guarantee_deposit: deposit }
  const { order_sn } = banquet
    ? await cashier.call('appointment/epulary/', { ...wanted, standard_id, standard: 888, prepare_number: banquet })
    : await cashier.call('appointment/scattered/', wanted)
  const pay = (sum: number) =>
    cashier.ask('/v2/pay/pay/', { order_sn, type: 2, code: `${String(sum * 100).padStart(17, '1')}0`, sum })
  const sit = (agreed = false) => cashier.ask('table/start/', { order_sn, agreed, num: banquet || 2 })
  const view = () => cashier.call('order/view/', { order_sn })
  const comes = () => wait(noon.unix() - shop.now())
  return { order_sn, room_id, pay, sit, view, comes }
}

test.for<[what: string, house: Rules, walk: (at: Table) => Promise<void>]>([
  [
    'a paid dish that is exchanged for a cheaper one pays for it: it is cooked, and the rest goes back',
    first,
    async ({ order, pay, complain, agree, lineOf, view }) => {
      await order({ 宫保鸡丁: 1 })
      await pay(customer.pays)
      await complain('宫保鸡丁', 'change')
      await order({ 麻婆豆腐: 1 })
      await agree()
      expect(await view()).toMatchObject({ pay_status: 1, pay_amount: 26 })
      expect((await lineOf('麻婆豆腐')).draft).toBe(0)
    },
  ],
  [
    'a bill that was paid with a coupon stays as it is, whatever the chef makes of its dishes',
    {},
    async ({ shop, order, verify, use, pay, payable, checkout, complain, agree }) => {
      await order({ 蒜香拍黄瓜: 5, 麻婆豆腐: 1 })
      await verify()
      await use('生日减50')
      await pay(customer.pays)
      shop.sql.run`
        update dishes set discountable = 0, by_weight = 1, selling_price = 9900,
          classification_id = (select classification_id from dishes where name = '五常米饭' and store_id = 1)
        where name = '蒜香拍黄瓜'`
      expect(await payable()).toBe(0)
      await checkout()
      await complain('麻婆豆腐')
      expect(await agree()).toBe(26)
    },
  ],
  [
    'a code pays for its dishes, also when their cart is sent again meanwhile',
    first,
    async ({ cashier, order_sn, cart, showCode, payCode, lineOf, payable, order }) => {
      const send = () => cashier.call('order/draft/', { order_sn, cart: 'one', dishes: cart({ 宫保鸡丁: 1 }) })
      await send()
      await showCode()
      await send()
      await order({ 麻婆豆腐: 1 })
      await payCode()
      expect([(await lineOf('宫保鸡丁')).draft, (await lineOf('麻婆豆腐')).draft, await payable()]).toEqual([0, 1, 26])
    },
  ],
  [
    'a coupon that is chosen while an older code is shown isn’t lost: its money goes back',
    {},
    async ({ order, verify, showCode, use, payCode, view }) => {
      await order({ 宫保鸡丁: 2 })
      await verify()
      await showCode()
      await use('生日减50')
      await payCode()
      expect(await view()).toMatchObject({ pay_status: 1, pay_amount: 34 })
    },
  ],
  [
    'a coupon that was paid with asks a manager before it takes much more; nobody agrees to what a colleague has chosen',
    {},
    async ({ shop, order, verify, use, pay, payable, complain, manager, cashier, order_sn, cart }) => {
      shop.sql.run`update stores set consent_sum = 6000`
      shop.sql.run`update coupons set face_amount = 50000 where coupon_name = '生日减50'`
      shop.sql.run`update dishes set discountable = 0 where name = '可乐'`
      await order({ 宫保鸡丁: 1, 清蒸鲈鱼: 6, 可乐: 1 })
      await verify()
      await use('生日减50')
      await complain('清蒸鲈鱼')
      expect(await payable()).toBe(6)
      await pay(customer.pays)
      await manager.call('order/order/', { order_sn, dishes: cart({ 清蒸鲈鱼: 6 }) })
      expect(await payable()).toBe(411)
      const request = (await manager.call('manager/authorization/index/', {})).data[0]!
      const asked = await manager.call('manager/authorization/view/', { id: request.id })
      expect([asked.sum, asked.employee_name]).toEqual([453, '赵敏'])
      await manager.call('manager/authorization/reject/', { id: request.id, remark: '太多' })
      expect(await payable()).toBe(411)
      await cashier.call('order/order/', { order_sn, dishes: cart({ 可乐: 1 }) })
      expect(await payable()).toBe(417)
    },
  ],
  [
    'a coupon that goes with no other doesn’t either where another member has chosen that one',
    {},
    async ({ shop, order, verify, use, payable, cashier, order_sn }) => {
      const { id: coupon_id } = shop.sql.get<{
        id: number
      }>`select id from coupons where coupon_name = '家宴满500减80'`!
      shop.sql.run`update stores set consent_sum = 100000`
      for (const member_id of [1, 2]) giveCoupon(shop, { coupon_id, member_id })
      await order({ 宫保鸡丁: 24 })
      await verify(1)
      await use('家宴满500减80')
      await cashier.call('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum: await payable() })
      await verify(2)
      await use('家宴满500减80')
      expect(await payable()).toBe(0)
    },
  ],
])('%s', async ([, house, walk]) => walk(await billTable(house)))

test.for<[what: string, house: Rules, walk: (at: Table) => Promise<void>]>([
  [
    'less than one yuan is let go for each order, however often it is settled',
    first,
    async ({ shop, order, checkout, view }) => {
      shop.sql.run`update dishes set selling_price = 80 where name = '五常米饭'`
      await order({ 五常米饭: 1 })
      await checkout()
      await order({ 五常米饭: 1 })
      await expect(checkout()).rejects.toThrow('还有¥0.80未收')
      expect((await view()).pay_status).toBe(0)
    },
  ],
  [
    'a manager reads what a dish costs, also if a coupon lapses with it that nobody has paid with',
    {},
    async ({ order, verify, use, lineOf, cashier, complain, agree, payable }) => {
      await order({ 宫保鸡丁: 1, 麻婆豆腐: 2, 五常米饭: 2 })
      await verify()
      await use('新客满100减10')
      await cashier.call('order/status/', { id: (await lineOf('五常米饭')).id, status: 3 })
      await complain('五常米饭')
      expect([await agree(), await payable()]).toEqual([6, 94])
    },
  ],
  [
    'a wrong sum at one till leaves alone what waits at the other',
    {},
    async ({ shop, order, pay, cashier, order_sn, view }) => {
      await order({ 宫保鸡丁: 1 })
      await pay(customer.waits)
      await order({ 可乐: 1 })
      const old = { order_sn, sum: 42 }
      expect(await cashier.ask('/v2/pay/pay/', { ...old, type: 2, code: customer.pays })).toMatchObject({ code: 1 })
      expect(await cashier.ask('order/qrpay/', old)).toMatchObject({ code: 1 })
      expect(shop.sql.get`select count(*) as count from payments where status = 0`).toEqual({ count: 1 })
      expect((await view()).pay_amount).toBe(0)
    },
  ],
  [
    'a member’s card takes a new code once others may sit at the table',
    {},
    async ({ shop, cashier, id, order, verify, payByBalance, payable }) => {
      const { id: to } = shop.sql.get<{ id: number }>`select id from tables where store_id = 1 and name = 'A07'`!
      await order({ 宫保鸡丁: 1 })
      await verify()
      await payByBalance()
      await cashier.call('table/change/', { id, to })
      await order({ 清蒸鲈鱼: 1 })
      await expect(payByBalance(await payable())).rejects.toThrow('请先验证会员')
    },
  ],
])('%s', async ([, house, walk]) => walk(await billTable(house)))

test('a deposit stays until its guests have eaten; those who leave without ordering have it back', async () => {
  const table = await billTable(first)
  const { cashier, manager, cart } = table
  const { order_sn, room_id, pay, sit, view, comes } = await reserve(table, { deposit: 50 })
  await pay(50)
  const day = dayjs.unix(table.shop.now()).add(1, 'day').format('M月D日')
  expect(await sit()).toEqual({ code: 1, data: `预约日期是${day}，请核对` })
  await cashier.call('order/draft/', { order_sn, dishes: cart({ 麻婆豆腐: 1 }) })
  comes()
  await sit()
  expect(await view()).toMatchObject({ pay_status: 0, pay_amount: 50, dishes: [{ draft: 0 }] })
  await cashier.call('printer/print/', { order_sn })
  const { content } = table.shop.sql.get<{ content: string }>`select content from print_jobs order by id desc limit 1`!
  expect(content).toMatch(/合计  26.00\n已收  50.00\n结账后退还  24.00$/)

  await cashier.call('order/back/', { id: (await view()).dishes[0]!.id })
  const { id } = (await manager.call('manager/authorization/index/', {})).data[0]!
  const { sum } = await manager.call('manager/authorization/view/', { id })
  await manager.call('manager/authorization/approve/', { id, sum })
  expect([sum, (await view()).pay_amount]).toEqual([26, 50])

  const map = await cashier.call('table/', {})
  expect(map.find((other) => other.id === room_id)).toMatchObject({ closable: true, deposit: 50 })
  await cashier.call('table/close', { id: room_id })
  expect((await view()).pay_amount).toBe(0)
})

test('dishes that are paid ahead come, however late the guests are, and a banquet is asked for beside them', async () => {
  const table = await billTable(first)
  const { cashier, cart, shop, wait } = table
  const { order_sn, pay, sit, view, comes } = await reserve(table, { banquet: 2 })
  await cashier.call('order/draft/', { order_sn, dishes: cart({ 麻婆豆腐: 1 }) })
  await pay(26)
  await cashier.call('order/draft/', { order_sn, dishes: cart({ 宫保鸡丁: 1 }) })
  comes()
  wait(13 * 3600)
  releaseMissed(shop)
  const dishes = (await view()).dishes.map((dish) => [dish.dishes_name, dish.dishes_status])
  expect(dishes).toEqual([['麻婆豆腐', lineStatus.reserved]])
  await sit()
  const { payable } = await cashier.call('/v2/order/payable/', { order_sn, pay_type: 2 })
  expect(payable).toBe(2 * 888)
})

test('the last table of a banquet can be cleared, though its own meal was taken back, and pays for no other’s', async () => {
  const table = await billTable(first)
  const { cashier, cart, manager } = table
  const { order_sn, pay, sit, view, comes } = await reserve(table, { banquet: 2 })
  comes()
  await sit()
  await pay(2 * 888)
  await cashier.call('order/back/', { id: (await view()).dishes[0]!.id })
  const { id } = (await manager.call('manager/authorization/index/', {})).data[0]!
  await manager.call('manager/authorization/approve/', { id, sum: 888 })
  const taken = async () => (await cashier.call('table/', {})).filter((other) => other.order_sn === order_sn)
  const eating = (await taken()).find(({ dishes }) => dishes)!
  await cashier.call('order/draft/', { order_sn, room_id: eating.id, dishes: cart({ 麻婆豆腐: 1 }) })
  await cashier.call('table/clear/', { id: eating.id, unserved: 2 })
  const [last] = await taken()
  expect(last).toMatchObject({ unserved: 1 })
  await cashier.call('table/clear/', { id: last!.id, unserved: 1 })
  expect(await taken()).toEqual([])
})

test('what a deposit has paid stays at ordinary prices; the balance has its own for the rest', async () => {
  const { shop, cashier, order_id, order, verify, payable, payByBalance } = await billTable()
  shop.sql.run`update stores set vip_mode = 0`
  shop.sql.run`update dishes set selling_price = 560000, vip_price = 492800 where name = '清蒸鲈鱼'`
  await order({ 清蒸鲈鱼: 1 })
  const person = { ...shop, staff: { id: cashier.id, store_id: 1 } }
  addPayment(person, orderById(shop, order_id), { type: 2, amount: 5_000_00 })
  await verify()
  expect([await payable(2), await payable(4)]).toEqual([600, 528])
  await payByBalance()
  expect(await payable()).toBe(0)
})

test('a meal takes one offer that follows its price: of two that are paid at once, the second is a plain recharge', async () => {
  const { shop, cashier, order, order_sn, payable, balance } = await billTable()
  const { id: activity_id } = shop.sql.get<{ id: number }>`select id from activities where name = '充2倍餐费减20%'`!
  await order({ 宫保鸡丁: 2 })
  const recharge = (user_id: number) =>
    cashier.ask('pay/newrecharge/', { user_id, activity_id, consume_sn: order_sn, sum: 168 })
  const before = await Promise.all([balance(1), balance(2)])
  for (const { data } of [await recharge(1), await recharge(2)])
    await cashier.call('pay/qrrecharge/', { order_sn: data })
  for (const { pay_no } of shop.sql.all<{ pay_no: string }>`select pay_no from payments where status = 0`)
    decide(shop, pay_no, true)
  await catchUp(shop)
  expect(await payable()).toBe(84 * 0.8)
  expect(await Promise.all([balance(1), balance(2)])).toEqual(before.map((sum) => sum + 168))
  expect(await recharge(1)).toEqual({ code: 1, data: '本餐已用过按比例减免的充值' })
})
