import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { smsType } from '#contract/codes.ts'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { testShop } from '../../testing.ts'
import { hashPassword } from '../passwords.ts'
import { catchUp } from './collecting.ts'
import { decide } from './provider.ts'
import { reverseCheckout } from './settlement.ts'

test('a table pays by its customer’s code, and is closed', async () => {
  const { order, order_sn, cart, pay, payable, checkout, view, cashier, id } = await checkoutTable()
  await order({ 宫保鸡丁: 2, 可乐: 3 })
  await expect(checkout()).rejects.toThrow('还有¥102.00未收，请收款后再结账')
  await expect(pay(customer.pays, 101)).rejects.toThrow('应付已变为¥102.00，请按新金额收款')
  await expect(pay('12')).rejects.toThrow('付款码不正确')
  expect(await pay(customer.pays)).toBe('收款成功')
  expect(await payable()).toBe(0)
  expect(await view()).toMatchObject({ pay_status: 0, pay_amount: 102 })

  await checkout()
  expect(await view()).toMatchObject({ pay_status: 1, table: { status: 2 }, paylist: [{ pay_amount: 102 }] })
  // Where guests eat first, only a manager opens a settled bill again.
  expect(await cashier.ask('order/draft/', { order_sn, dishes: cart({ 可乐: 1 }) })).toMatchObject({ code: 1 })
  await cashier.call('table/clear/', { id })
  expect(await view()).toMatchObject({ pay_status: 1, pay_amount: 102 })
})

test('less than a yuan is let go at the checkout', async () => {
  const { order, pay, checkout, view } = await checkoutTable()
  await order({ 清蒸鲈鱼: 1 })
  await pay(customer.pays)
  await order({ 清蒸鲈鱼: 0.01 })
  await checkout()
  expect(await view()).toMatchObject({ pay_status: 1, amount: 69.19, pay_amount: 68.5 })
})

test('a coupon that covers the bill at member prices leaves the balance nothing to pay', async () => {
  const { order, verify, use, payable, cashier, order_sn, checkout, view } = await checkoutTable()
  await order({ 可乐: 9 })
  await verify()
  await use('生日减50')
  expect([await payable(2), await payable(4)]).toEqual([4, 0])
  await expect(checkout()).rejects.toThrow('还有¥4.00未收，请收款后再结账')
  await cashier.call('/v2/order/checkout/', { order_sn, pay_type: 4 })
  expect(await view()).toMatchObject({ pay_status: 1, pay_amount: 0, discounted: [{ sum: 4.5 }, { sum: 49.5 }] })
})

test('a payment that waits is asked for until it is paid, and counts also when nobody asks', async () => {
  const { shop, order, pay, payable, cashier, phone, order_sn, wait } = await checkoutTable()
  await order({ 宫保鸡丁: 1 })
  const { err } = (await pay(customer.waits)) as { err: string }
  // Whoever scanned it finds it again, also on a page that was reloaded; a colleague is not asked to wait for it.
  const awaited = (who = cashier) => who.call('/v2/order/payable/', { order_sn, pay_type: 2 })
  expect([await awaited(), await awaited(phone('jingli'))]).toMatchObject([{ pay_no: err }, { pay_no: '' }])
  const ask = (pay_no = err) => cashier.ask('/v2/pay/query/', { order_sn, pay_no })
  expect([await ask(), await payable()]).toEqual([{ code: 0, data: { result: false } }, 42])
  wait(6)
  await Promise.all([catchUp(shop), ask(), ask()])
  expect([await ask(), await payable()]).toEqual([{ code: 0, data: { result: true } }, 0])
  expect(await awaited()).toMatchObject({ pay_no: '' })

  await order({ 宫保鸡丁: 1 })
  const declined = (await pay(customer.goesAway)) as { err: string }
  wait(6)
  expect(await ask(declined.err)).toEqual({ code: 1, data: '客人未完成付款，请重新收款' })
  expect(await payable()).toBe(42)
})

test('a code pays once, however often it is scanned, sent or answered', async () => {
  const { order, pay, payable, view, cashier, order_sn, phone } = await checkoutTable()
  await order({ 宫保鸡丁: 1 })
  // The provider's answer gets lost, then the shop's; the waiter scans again, a colleague too.
  const code = '1'.repeat(17) + '5'
  const body = { order_sn, type: 2, code, sum: 42 }
  const first = await cashier.ask('/v2/pay/pay/', body, 'lost')
  expect(await cashier.ask('/v2/pay/pay/', body, 'lost')).toEqual(first)
  expect(await cashier.ask('/v2/pay/pay/', body)).toEqual({ code: 0, data: '收款成功' })
  expect(await phone('fuwuyuan').ask('/v2/pay/pay/', { ...body, code: customer.pays })).toMatchObject({ code: 1 })
  expect([await payable(), (await view()).paylist]).toMatchObject([0, [{ pay_amount: 42 }]])

  // The same dish again is another payment, but never to a request that was answered before.
  await order({ 宫保鸡丁: 1 })
  expect(await cashier.ask('/v2/pay/pay/', body, 'lost')).toEqual(first)
  expect(await payable()).toBe(42)
  await pay(code)
  expect(await view()).toMatchObject({ pay_amount: 84 })
})

test('two phones that collect at once take the money once', async () => {
  const { order, order_sn, phone, view, wait, shop } = await checkoutTable()
  await order({ 宫保鸡丁: 1 })
  const scan = (name: string, code: string) => phone(name).ask('/v2/pay/pay/', { order_sn, type: 2, code, sum: 42 })
  await Promise.all([scan('shouyin', customer.waits), scan('fuwuyuan', customer.pays), scan('jingli', customer.waits)])
  wait(10)
  await catchUp(shop)
  expect((await view()).paylist).toMatchObject([{ pay_amount: 42 }])
})

test('money that comes after the order was paid another way goes back', async () => {
  const table = await checkoutTable()
  const { shop, order, pay, verify, payByBalance, view, wait, balance } = table
  await order({ 宫保鸡丁: 2, 可乐: 3 })
  await verify()
  const before = await balance()
  await pay(customer.waits)
  await payByBalance()
  expect(await balance()).toBe(before - 92.1)
  wait(6)
  await catchUp(shop)
  expect(await view()).toMatchObject({
    pay_amount: 92.1,
    paylist: [{ pay_amount: 102 }, { pay_amount: 92.1 }, { pay_amount: -102, pay_title: '扫码支付退款' }],
  })
  // The provider was told.
  expect(shop.sql.all`select * from refunds_to_tell`).toEqual([])
})

test('after a backup was brought back, no order and no refund gets a number that was given out since', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'backup-'))
  const [file, backup] = ['shop.db', 'backup.db'].map((name) => join(folder, name)) as [string, string]
  testShop(file).shop.sql.run`vacuum into ${backup}`
  const numbers = async (base: ReturnType<typeof testShop>, later: number) => {
    const { now } = base.shop
    base.shop.now = () => now() + later
    const { shop, order_sn, order, pay, verify, payByBalance, wait } = await checkoutTable({ base })
    await order({ 可乐: 3 })
    await verify()
    await pay(customer.waits)
    await payByBalance()
    wait(6)
    await catchUp(shop)
    const refund = shop.sql.get<{ pay_no: string }>`select pay_no from payments where refund_of is not null`!
    shop.close()
    return [order_sn, refund.pay_no]
  }
  const lost = await numbers(testShop(file), 0)
  const since = await numbers(testShop(backup), 600)
  rmSync(folder, { recursive: true })
  expect(new Set([...lost, ...since]).size).toBe(4)
})

test('a balance pays only for its own member, and only what it holds', async () => {
  const { order, verify, payByBalance, payable, cashier, order_sn, codeFor, shop, checkout, balance, view } =
    await checkoutTable()
  await order({ 宫保鸡丁: 2, 可乐: 3 })
  await expect(payByBalance()).rejects.toThrow('请先验证会员')

  const { phone } = shop.sql.get<{ phone: string }>`select phone from members where id = 1`!
  const other = shop.sql.get<{ phone: string }>`select phone from members where id = 2`!.phone
  const authcode = await codeFor(phone)
  const verifyWith = (phone: string, authcode: string) =>
    cashier.ask('/v2/order/setuser/', { order_sn, phone, authcode })
  expect(await verifyWith(other, authcode)).toEqual({ code: 1, data: '验证码错误或已过期' })
  expect(await verifyWith(phone, authcode)).toMatchObject({ code: 0, data: { user: { id: 1 }, user_balance: 1100 } })
  const wrong = authcode === '000000' ? '000001' : '000000'
  await codeFor(other)
  for (let attempt = 0; attempt < 4; attempt++) await verifyWith(other, wrong)
  expect(await verifyWith(other, wrong)).toEqual({ code: 1, data: '验证码多次错误，请5分钟后重试' })

  await order({ 宫保鸡丁: 30 })
  await expect(payByBalance()).rejects.toThrow('会员余额不足，当前余额¥1100.00')
  expect(await balance()).toBe(1100)
  // No page reads out members' prices that nobody can pay.
  expect((await view()).is_vip).toBe(0)
  await verify(4)
  shop.sql.run`
    insert into balance_entries (member_id, store_id, order_id, type, principal, gift, employee_id, create_time)
    select 4, 1, order_id, 1, 100000, 50000, employee_id, create_time from balance_entries limit 1`
  expect((await view()).is_vip).toBe(1)
  await payByBalance()
  // Paid at member prices, it stays paid whichever way it is looked at.
  expect([await payable(2), await payable(4)]).toEqual([0, 0])
  await checkout()
})

test('without an SMS service a restaurant of one’s own is told where the code is, and it works', async () => {
  const { cashier, order_sn, shop } = await checkoutTable()
  shop.sql.run`update beginning set demo = 0`
  const { phone } = shop.sql.get<{ phone: string }>`select phone from members where id = 1`!
  const printed = vi.spyOn(console, 'log').mockImplementation(() => {})
  const hint = await cashier.call('/authcode/consume/', { mobile: phone })
  const [, authcode = ''] = /验证码(\d{6})/.exec(printed.mock.calls.join())!
  printed.mockRestore()
  expect(hint).toBe('未接入短信服务，验证码在服务器上查看')
  expect(shop.sql.get`select 1 from sms_records where type = ${smsType.code}`).toBeUndefined()
  expect(await cashier.ask('/v2/order/setuser/', { order_sn, phone, authcode })).toMatchObject({ code: 0 })
})

test('a paid dish that is returned is paid back the way it was paid, and a checkout can be reversed', async () => {
  const { shop, order, order_id, verify, payByBalance, checkout, view, balance, payable, phone, cashier } =
    await checkoutTable()
  await order({ 宫保鸡丁: 2, 可乐: 3 })
  await order({ 宫保鸡丁: 1 })
  await verify()
  await payByBalance()
  await checkout()
  const before = await balance()
  const manager = phone('jingli')
  const { id } = (await view()).dishes.at(-1)!
  expect(await cashier.call('order/back/', { id })).toContain('请等待授权')
  const [request] = (await manager.call('manager/authorization/index/', { type: '0' })).data
  await manager.call('manager/authorization/approve/', { id: request!.id })
  expect(await balance()).toBe(before + 37.8)
  expect(await view()).toMatchObject({ pay_amount: 92.1, pay_status: 1, discounted: [{ sum: 9.9 }] })

  shop.transaction(() => reverseCheckout({ ...shop, staff: { id: manager.id, store_id: 1 } }, order_id))
  await order({ 麻婆豆腐: 1 })
  expect([await payable(), (await view()).table.status]).toEqual([26, 1])
})

test('a shown code collects the order and closes it', async () => {
  const { order, cashier, order_sn, shop, view, verify } = await checkoutTable()
  await order({ 宫保鸡丁: 1 })
  await verify()
  const show = () => cashier.call('order/qrpay/', { order_sn, sum: '42' })
  expect(await cashier.ask('order/qrpay/', { order_sn, sum: 40 })).toMatchObject({ code: 1 })
  expect(await show()).toMatch(/^data:image\/png/)
  await show()
  const [payment, ...others] = shop.sql.all<{ pay_no: string }>`select pay_no from payments where status = 0`
  expect(others).toEqual([])
  decide(shop, payment!.pay_no, true)
  await catchUp(shop)
  expect(await view()).toMatchObject({ pay_status: 1, table: { status: 2 } })
})

test.for<[string, (table: Awaited<ReturnType<typeof checkoutTable>>) => Promise<unknown>]>([
  ['payment', ({ pay }) => pay(customer.pays)],
  [
    'a coupon that covers the bill',
    async ({ verify, use, cashier, order_sn }) => {
      await verify()
      await use('生日减50')
      return cashier.ask('order/pay/', { order_sn, sum: 0 })
    },
  ],
])('in a store that is paid first, %s sends the dishes to the kitchen', async ([, pay]) => {
  const table = await checkoutTable({ store: 2, table: 'M01', seller: 'lianghong' })
  const { cashier, cart, order_sn, view } = table
  const { name } = (await cashier.call('dishes/index/', {}))[0]!
  await cashier.call('order/draft/', { order_sn, dishes: cart({ [name]: 1 }) })
  expect((await view()).dishes[0]).toMatchObject({ draft: 1 })
  await pay(table)
  expect(await view()).toMatchObject({ pay_status: 1, table: { status: 1 }, dishes: [{ draft: 0 }] })
})

test('a locked table is paid with its password, or once the lock is lifted', async () => {
  const { order, verify, cashier, order_sn, shop, id, view } = await checkoutTable()
  await order({ 宫保鸡丁: 1 })
  await verify()
  shop.sql.run`update tables set locked = 1, lock_password = ${await hashPassword('2468')} where id = ${id}`
  expect(await cashier.ask('order/pay/', { order_sn, type: 0 })).toMatchObject({ code: 1 })
  const paid = await cashier.ask('/v2/pay/pay/', { order_sn, type: 4, sum: 37.8 })
  expect(paid).toEqual({ code: 1, data: '该桌台已锁台，请先解锁' })
  expect(await cashier.ask('order/pay/', { order_sn, type: 0, pwd: 2468 })).toMatchObject({ code: 0 })
  expect(await view()).toMatchObject({ pay_status: 1, pay_amount: 37.8 })
})
