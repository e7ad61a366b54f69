import { expect, test } from 'vitest'
import { billTable, type Rules } from '../../testing/bill.ts'
import { customer } from '../../testing/checkout.ts'
import { updateOpenBills } from './open-bills.ts'

const evenings: [what: string, house: Rules, walk: (at: Awaited<ReturnType<typeof billTable>>) => Promise<void>][] = [
  [
    'a shown code pays for the dishes that it was shown for, whatever is ordered meanwhile',
    { paysFirst: true },
    async ({ order, lineOf, complain, agree, showCode, payCode, payable, view }) => {
      await order({ 宫保鸡丁: 1 })
      await showCode()
      await order({ 麻婆豆腐: 1 })
      await payCode()
      expect([(await lineOf('宫保鸡丁')).draft, (await lineOf('麻婆豆腐')).draft, await payable()]).toEqual([0, 1, 26])
      await complain('麻婆豆腐')
      expect(await view()).toMatchObject({ pay_status: 1, pay_amount: 42 })
      expect(await complain('宫保鸡丁')).toContain('已付款')
      expect(await agree()).toBe(42)
      expect((await view()).pay_amount).toBe(0)
    },
  ],
  [
    'what was paid for is given away with a manager, also while a dearer dish waits for its payment',
    { paysFirst: true },
    async ({ order, complain, pay, view }) => {
      await order({ 麻婆豆腐: 1 })
      await pay(customer.pays)
      await order({ 清蒸鲈鱼: 1 })
      expect(await complain('麻婆豆腐', 'gift')).toContain('请等待授权')
      await complain('清蒸鲈鱼')
      expect(await view()).toMatchObject({ pay_status: 1, pay_amount: 26 })
    },
  ],
  [
    'a round that was paid with a coupon keeps it, whatever the next one is paid with',
    { paysFirst: true, eitherOr: true },
    async ({ order, verify, use, pay, payable, payByBalance, view }) => {
      await order({ 宫保鸡丁: 3 })
      await verify()
      await use('生日减50')
      expect(await payable()).toBe(76)
      await pay(customer.pays)
      await order({ 宫保鸡丁: 1 })
      expect([await payable(2), await payable(4)]).toEqual([42, 37.8])
      await payByBalance()
      expect(await view()).toMatchObject({ pay_status: 1, amount_paid: 113.8 })
    },
  ],
  [
    'a dish that is returned gives back as much before the checkout as after it',
    {},
    async ({ order, verify, use, pay, checkout, complain, agree, manager, view }) => {
      await order({ 宫保鸡丁: 1, 清蒸鲈鱼: 1, 麻婆豆腐: 1 })
      await verify()
      await use('新客满100减10')
      await pay(customer.pays)
      await complain('宫保鸡丁')
      const { id } = (await manager.call('manager/authorization/index/', {})).data[0]!
      expect((await manager.call('manager/authorization/view/', { id })).sum).toBe(42)
      await checkout()
      const outdated = { id, sum: 32 }
      expect(await manager.ask('manager/authorization/approve/', outdated)).toEqual({
        code: 1,
        data: '金额已变为¥42.00，请核对后再授权',
      })
      expect(await agree()).toBe(42)
      expect((await view()).pay_amount).toBe(84.5)
    },
  ],
  [
    'a coupon with nothing left to take off goes back to its member',
    {},
    async ({ order, verify, use, pay, complain, agree, held }) => {
      await order({ 宫保鸡丁: 1, 蒜香拍黄瓜: 1 })
      await verify()
      await use('拍黄瓜一份')
      await pay(customer.pays)
      expect(await held()).not.toContain('拍黄瓜一份')
      await complain('蒜香拍黄瓜', 'change')
      expect(await agree()).toBe(0)
      expect(await held()).toContain('拍黄瓜一份')
    },
  ],
  [
    'a coupon that was paid with takes more off what is ordered later, also after the checkout',
    {},
    async ({ shop, order, verify, use, pay, payable, checkout, view }) => {
      shop.sql.run`update dishes set discountable = 0 where name = '清蒸鲈鱼'`
      await order({ 清蒸鲈鱼: 1, 可乐: 1 })
      await verify()
      await use('生日减50')
      await pay(customer.pays)
      await order({ 宫保鸡丁: 1 })
      expect(await payable()).toBe(0)
      await checkout()
      expect([await payable(), (await view()).pay_amount]).toEqual([0, 68.5])
    },
  ],
  [
    'all coupons of a bill wait together for a manager, as soon as they pass the limit or what was agreed to',
    {},
    async ({ order, verify, use, payable, agree, shop, manager, cashier, order_sn }) => {
      shop.sql.run`update stores set consent_sum = 6000`
      await order({ 宫保鸡丁: 5, 可乐: 1 })
      await verify()
      await use('生日减50', '新客满100减10')
      expect(await payable()).toBe(216 - 60)
      // The dearest cold dish is for free: the one that is ordered now.
      await use('生日减50', '新客满100减10', '凉菜任选一份')
      await order({ 蒜香拍黄瓜: 1 })
      expect(await payable()).toBe(234 - 60)
      await use('生日减50', '新客满100减10', '凉菜任选一份')
      expect(await payable()).toBe(234)
      expect(await agree()).toBe(78)
      expect(await payable()).toBe(234 - 78)
      shop.sql.run`update dishes set selling_price = 30000 where name = '口水鸡'`
      await order({ 口水鸡: 1 })
      expect(await payable()).toBe(534)
      const { id, sum } = (await manager.call('manager/authorization/index/', {})).data[0]!
      expect(sum).toBe(360)
      await manager.call('manager/authorization/reject/', { id, remark: '太多' })
      expect((await cashier.call('/v2/order/discounts/', { order_sn, pay_type: 2 })).map(({ type }) => type)).toEqual([
        '1',
      ])
    },
  ],
  [
    'a coupon gives the dish that it promised: also one that is never cheaper, and all of one that is weighed',
    {},
    async ({ shop, order, verify, use, payable }) => {
      shop.sql.run`update dishes set discountable = 0, by_weight = 1 where name = '蒜香拍黄瓜'`
      await order({ 蒜香拍黄瓜: 2.3, 可乐: 1 })
      await verify()
      await use('拍黄瓜一份')
      expect(await payable()).toBe(6)
    },
  ],
]

test.for(evenings)('%s', async ([, house, walk]) => walk(await billTable(house)))

test.for([
  ['all dishes that take part, at the prices that they are charged', { 蒜香拍黄瓜: 1, 可乐: 2 }, 16, 8],
  ['no dish that takes part', { 清蒸鲈鱼: 1 }, 0, 0],
] as const)('a recharge that pays a part of the meal counts %s', async ([, ordered, asked, off]) => {
  const { shop, order, verify, payable, cashier, order_sn } = await billTable({})
  const { id: fish } = shop.sql.get<{ id: number }>`select id from dishes where name = '清蒸鲈鱼'`!
  const { id: cola } = shop.sql.get<{ id: number }>`select id from dishes where name = '可乐'`!
  shop.sql.run`update stores set vip_mode = 1`
  shop.sql.run`
    update activities set pay_sum = 100, offset_sum = 5000, exclude_dishes = ${JSON.stringify([fish, cola])}
    where name = '充2倍餐费减20%'`
  const { id: activity_id } = shop.sql.get<{ id: number }>`select id from activities where name = '充2倍餐费减20%'`!
  await order(ordered)
  await verify()
  const before = await payable()
  const wanted = { user_id: 1, activity_id, consume_sn: order_sn, sum: asked || 60 }
  const reply = await cashier.ask('pay/newrecharge/', wanted)
  if (!asked) return expect(reply).toEqual({ code: 1, data: '该桌台的菜品不参与此活动' })
  await cashier.call('/v2/pay/pay/', { order_sn: reply.data, type: 2, code: customer.pays, sum: asked })
  expect(await payable()).toBe(before - off)
})

test('a second recharge pays for what the first one left of the meal', async () => {
  const { shop, order, payable, cashier, order_sn } = await billTable({})
  const { id: tofu } = shop.sql.get<{ id: number }>`select id from dishes where name = '麻婆豆腐'`!
  const { id: activity_id } = shop.sql.get<{ id: number }>`select id from activities where name = '充800当餐立减60'`!
  shop.sql.run`update activities set exclude_dishes = ${JSON.stringify([tofu])} where id = ${activity_id}`
  await order({ 宫保鸡丁: 2, 麻婆豆腐: 1 })
  const recharge = async () => {
    const reply = await cashier.ask('pay/newrecharge/', { user_id: 1, activity_id, consume_sn: order_sn, sum: 800 })
    if (reply.code) return reply.data
    await cashier.call('/v2/pay/pay/', { order_sn: reply.data, type: 2, code: customer.pays, sum: 800 })
    return payable()
  }
  expect([await recharge(), await recharge(), await recharge()]).toEqual([50, 26, '该桌台的菜品不参与此活动'])
})

test('bills that were open at the update keep what they paid for, and nothing else', async () => {
  const { shop, order, order_id, pay, payable, lineOf } = await billTable({ paysFirst: true })
  const { sql } = shop
  await order({ 宫保鸡丁: 1 })
  await pay(customer.pays)
  await order({ 麻婆豆腐: 1 })
  // As the version before left them: one was paid, but waits for the kitchen; the other one is only marked as paid.
  sql.run`update order_lines set draft = 1, vip = 0, round = 0 where order_id = ${order_id}`
  sql.run`insert into open_bills values (${order_id})`
  updateOpenBills(shop)
  expect([(await lineOf('宫保鸡丁')).draft, (await lineOf('麻婆豆腐')).draft, await payable()]).toEqual([0, 1, 26])
})
