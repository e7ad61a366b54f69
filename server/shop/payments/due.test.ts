import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { catchUp } from './collecting.ts'
import { decide } from './provider.ts'

type Table = Awaited<ReturnType<typeof checkoutTable>>

interface Case {
  ordered: Record<string, number>
  /** What happens before somebody asks for the sum */
  then?: (table: Table) => Promise<unknown>
  money: number
  balance?: number
}

const lineOf = async (table: Table, name: string) =>
  (await table.view()).dishes.find(({ dishes_name }) => dishes_name === name)!.id
const back = async (table: Table, name: string) => table.cashier.call('order/back/', { id: await lineOf(table, name) })

/** The third member pays for an offer that helps to pay this meal. */
async function recharge({ cashier, shop, order_sn }: Table, offer: string, sum: number) {
  const { id } = shop.sql.get<{ id: number }>`select id from activities where name = ${offer}`!
  const wanted = { user_id: 3, activity_id: id, consume_sn: order_sn, sum }
  const recharge = await cashier.call('pay/newrecharge/', wanted)
  await cashier.call('/v2/pay/pay/', { order_sn: recharge, type: 2, code: customer.pays, sum })
}
const eitherOr = (table: Table) => table.shop.sql.run`update stores set discount_mode = 0`

const neverCheaper = ({ shop }: Table) => shop.sql.run`update dishes set discountable = 0 where name = '宫保鸡丁'`

const meal = { 宫保鸡丁: 2, 可乐: 3 }

const cases: Record<string, Case> = {
  'nothing ordered': { ordered: {}, money: 0 },
  'member prices only when the balance pays': { ordered: meal, then: (t) => t.verify(), money: 102, balance: 92.1 },
  'a member without stored value': { ordered: meal, then: (t) => t.verify(3), money: 102, balance: 102 },
  'unless the store gives them to all members': {
    ordered: meal,
    then(t) {
      t.shop.sql.run`update stores set vip_mode = 1`
      return t.verify(3)
    },
    money: 92.1,
    balance: 92.1,
  },
  'a weighed dish, to the fen': { ordered: { 清蒸鲈鱼: 1.35 }, money: 92.48, balance: 92.48 },
  'half a fen that fractions miss': { ordered: { 清蒸鲈鱼: 1.15 }, money: 78.78 },
  'gifts and returns cost nothing': {
    ordered: { ...meal, 麻婆豆腐: 1, 蒜香拍黄瓜: 1 },
    async then(t) {
      await t.cashier.call('order/gift/', { id: await lineOf(t, '麻婆豆腐') })
      await back(t, '蒜香拍黄瓜')
    },
    money: 102,
  },
  'an amount and a dish together, at either price': {
    ordered: { ...meal, 蒜香拍黄瓜: 2 },
    then: (t) => t.verify().then(() => t.use('新客满100减10', '拍黄瓜一份')),
    money: 138 - 18 - 10,
    balance: 92.1 + 32 - 16 - 10,
  },
  'one dish is not given twice': {
    ordered: { ...meal, 蒜香拍黄瓜: 1 },
    then: (t) => t.verify().then(() => t.use('拍黄瓜一份', '凉菜任选一份')),
    money: 102,
  },
  'of those that do not go together the first stays': {
    ordered: { 宫保鸡丁: 12 },
    then(t) {
      t.shop.sql.run`update stores set consent_sum = 20000`
      return t.verify().then(() => t.use('家宴满500减80', '晚市满200减30', '生日减50'))
    },
    money: 504 - 80 - 50,
  },
  'never below nothing': {
    ordered: { 可乐: 2 },
    then: (t) => t.verify().then(() => t.use('生日减50')),
    money: 0,
    balance: 0,
  },
  'too little is spent after a return': {
    ordered: { 宫保鸡丁: 1, 清蒸鲈鱼: 1 },
    async then(t) {
      await t.verify()
      await t.use('新客满100减10')
      expect(await t.payable()).toBe(100.5)
      await back(t, '宫保鸡丁')
    },
    money: 68.5,
  },
  'taken off again': {
    ordered: meal,
    then: (t) => t.verify().then(() => t.use('新客满100减10').then(() => t.use())),
    money: 102,
  },
  'a share of a recharge follows what is eaten': {
    ordered: { 蒜香拍黄瓜: 11, 宫保鸡丁: 18 },
    async then(t) {
      await recharge(t, '充2倍餐费减20%', 1908)
      expect(await t.payable()).toBe(763.2)
      await back(t, '宫保鸡丁')
    },
    money: 158.4,
  },
  'but never passes what was granted': {
    ordered: { 蒜香拍黄瓜: 11 },
    then: (t) => recharge(t, '充2倍餐费减20%', 396).then(() => t.order({ 宫保鸡丁: 1 })),
    money: 240 - 39.6,
  },
  'the fixed sum of a recharge stays': {
    ordered: { 蒜香拍黄瓜: 11, 宫保鸡丁: 18 },
    then: (t) => recharge(t, '充800当餐立减60', 800).then(() => back(t, '宫保鸡丁')),
    money: 138,
  },
  'a dish that is never cheaper stays out of coupons': {
    ordered: {},
    async then(t) {
      neverCheaper(t)
      await t.order({ 宫保鸡丁: 3, 可乐: 3 })
      await t.verify()
      await t.use('生日减50')
    },
    money: 126,
  },
  'but counts for their threshold': {
    ordered: {},
    async then(t) {
      neverCheaper(t)
      await t.order({ 宫保鸡丁: 3, 可乐: 3 })
      await t.verify()
      await t.use('新客满100减10')
    },
    money: 134,
  },
  'and out of percentages, but not of member prices': {
    ordered: {},
    async then(t) {
      neverCheaper(t)
      await t.order({ 蒜香拍黄瓜: 11, 宫保鸡丁: 18 })
      await recharge(t, '充2倍餐费减20%', 396)
    },
    money: 954 - 39.6,
  },
  'what was ordered before the menu said so stays as it was': {
    ordered: { 宫保鸡丁: 3 },
    async then(t) {
      neverCheaper(t)
      await t.verify()
      await t.use('生日减50')
    },
    money: 76,
  },
  'member prices count once, whoever else shows a card': {
    ordered: meal,
    async then(t) {
      t.shop.sql.run`update stores set vip_mode = 1`
      await t.verify(3)
      await t.pay(customer.pays)
      await t.order(meal)
      await t.verify()
    },
    money: 92.1,
  },
  'what money has paid stays at ordinary prices, the rest is for members': {
    ordered: { 宫保鸡丁: 7 },
    async then(t) {
      await t.pay(customer.pays)
      await t.order({ 麻婆豆腐: 1, 可乐: 1 })
      await t.verify()
    },
    money: 32,
    balance: 31.5,
  },
  'what the balance has paid stays at member prices, the rest is as it is paid': {
    ordered: meal,
    async then(t) {
      await t.verify()
      await t.payByBalance()
      await t.order(meal)
    },
    money: 102,
    balance: 92.1,
  },
  'a coupon for what is ordered after the balance has paid leaves its member prices whole': {
    ordered: { 宫保鸡丁: 1, 可乐: 1 },
    async then(t) {
      await t.verify()
      await t.payByBalance()
      await t.order(meal)
      await t.use('新客满100减10')
    },
    money: 92,
    balance: 82.1,
  },
  'and so does the share of a recharge, which grows with it': {
    ordered: { 宫保鸡丁: 5, 麻婆豆腐: 2 },
    async then(t) {
      await recharge(t, '充2倍餐费减20%', 524)
      await back(t, '麻婆豆腐')
      await t.verify()
      await t.payByBalance()
      await t.order({ 可乐: 10 })
    },
    money: 48,
    balance: 44,
  },
  'either member prices or a coupon: the coupon takes more off': {
    ordered: meal,
    then: (t) => (eitherOr(t), t.verify().then(() => t.use('新客满100减10'))),
    money: 92,
    balance: 92,
  },
  'either member prices or a coupon: the member prices do': {
    ordered: { 宫保鸡丁: 3 },
    then: (t) => (eitherOr(t), t.verify().then(() => t.use('新客满100减10'))),
    money: 116,
    balance: 113.4,
  },
}

test.each(Object.entries(cases))('due: %s', async (_name, { ordered, then, money, balance }) => {
  const table = await checkoutTable()
  if (Object.keys(ordered).length) await table.order(ordered)
  await then?.(table)
  expect(await table.payable()).toBe(money)
  if (balance !== undefined) expect(await table.payable(4)).toBe(balance)
  const { qrcode } = await table.cashier.call('order/payable/', { order_sn: table.order_sn })
  expect(qrcode).toBe(money)
})

test('a deposit that is paid when the guests already sit there waits for what they order', async () => {
  const { cashier, cart, shop } = await checkoutTable()
  const { id } = shop.sql.get<{ id: number }>`select id from tables where name = 'A06'`!
  const [date, time] = dayjs().add(1, 'minute').format('YYYY-MM-DD HH:mm').split(' ')
  const guest = { name: '钱女士', phone: '10000000101', people: 2, date: date!, time: time! }
  const { order_sn } = await cashier.call('appointment/scattered/', { ...guest, room_id: id, guarantee_deposit: 50 })
  await cashier.call('order/qrpay/', { order_sn, sum: 50 })
  await cashier.call('table/start/', { order_sn })
  const { pay_no } = shop.sql.get<{ pay_no: string }>`select pay_no from payments where status = 0`!
  decide(shop, pay_no, true)
  await catchUp(shop)
  const view = () => cashier.call('order/view/', { order_sn })
  expect(await view()).toMatchObject({ pay_status: 0, pay_amount: 50, table: { status: 1 } })
  await cashier.call('order/order/', { order_sn, dishes: cart({ 宫保鸡丁: 1 }) })
  await cashier.call('/v2/order/checkout/', { order_sn, pay_type: 2 })
  expect(await view()).toMatchObject({ pay_status: 1, pay_amount: 42, table: { status: 2 } })
})

test('a deposit is asked for before the guests come, and then counts as paid', async () => {
  const { cashier, cart, shop } = await checkoutTable()
  const { id } = shop.sql.get<{ id: number }>`select id from tables where name = 'A06'`!
  const day = new Date(Date.now() + 26 * 3600_000)
  const date = `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`
  const guest = { name: '钱女士', phone: '10000000101', people: 2, date, time: '12:00' }
  const { order_sn } = await cashier.call('appointment/scattered/', { ...guest, room_id: id, guarantee_deposit: 50 })
  await cashier.call('order/order/', { order_sn, dishes: cart({ 宫保鸡丁: 2 }) })
  const due = async () => (await cashier.call('order/payable/', { order_sn })).qrcode
  expect(await due()).toBe(50)
  await cashier.call('/v2/pay/pay/', { order_sn, type: 2, sum: 50, code: '1'.repeat(18) })
  expect(await due()).toBe(0)
  expect(await cashier.ask('/v2/order/checkout/', { order_sn, pay_type: 2 })).toMatchObject({ code: 1 })
  expect((await cashier.call('order/view/', { order_sn })).pay_status).toBe(1)

  await cashier.call('table/start/', { order_sn, agreed: true })
  expect(await cashier.call('order/payable/', { order_sn })).toMatchObject({ qrcode: 34, original: 34 })
  const { pay_status, dishes } = await cashier.call('order/view/', { order_sn })
  expect(pay_status).toBe(0)
  // It stays whatever they eat: no manager has to give anything back.
  expect(await cashier.call('order/back/', { id: dishes[0]!.id, remark: '延时' })).toBe('退菜成功')
})
