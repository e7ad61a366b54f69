/*
 * Checks which provider a shop's payments and refunds reach, by switching the demo flag, the trial
 * setting and the connected provider. The second test records the numbers its own provider is
 * called with, and follows a paid dish through its return and approval to the refund. Both
 * `settings` and `connected` are shared by the whole module, so they are put back when that test
 * ends.
 */
import { expect, onTestFinished, test } from 'vitest'
import { settings } from '../../settings.ts'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import type { Shop } from '../shop.ts'
import { catchUp } from './collecting.ts'
import { connected, type PaymentProvider } from './provider.ts'

test('without a provider no code is taken for paid in a restaurant of one’s own', async () => {
  const { shop, order, order_sn, pay, cashier } = await checkoutTable()
  await order({ 可乐: 1 })
  // With the demo off and no trial, `providerOf` has only `connected.provider` left, which is
  // unset here, so it refuses.
  shop.sql.run`update beginning set demo = 0`
  const refused = '尚未接入收款服务，没有扣款'
  await expect(pay(customer.pays)).rejects.toThrow(refused)
  await expect(cashier.call('order/qrpay/', { order_sn, sum: 6 })).rejects.toThrow(refused)
  // The refusal has to come before a payment is written down, or a row would wait for an answer
  // that nobody gives.
  expect(
    shop.sql.all`select * from payments where order_id = (select id from orders where order_sn = ${order_sn})`,
  ).toEqual([])
})

test('neither the demo nor a trial moves real money, refunds included; a restaurant of one’s own does, by numbers that all take', async () => {
  const reached: string[] = []
  const answer = async (...numbers: string[]) => {
    reached.push(...numbers)
    return { state: 'paid', wallet: 'wechat' } as const
  }
  const provider: PaymentProvider = {
    charge: (pay_no) => answer(pay_no),
    show: async () => '',
    ask: (pay_no) => answer(pay_no),
    close: (pay_no) => answer(pay_no),
    refund: async (pay_no, _amount, refund_no) => void (await answer(pay_no, refund_no)),
  }
  connected.provider = provider
  onTestFinished(() => void Object.assign(settings, { tryPayments: false }))
  onTestFinished(() => void delete connected.provider)

  async function payAndReturn(demo: number, tryPayments: boolean) {
    const { shop, phone, order, pay, view, cashier } = await checkoutTable()
    shop.sql.run`update beginning set demo = ${demo}`
    Object.assign(settings, { tryPayments })
    await order({ 宫保鸡丁: 1 })
    expect(await pay(customer.pays)).toBe('收款成功')
    await cashier.call('order/back/', { id: (await view()).dishes[0]!.id })
    const manager = phone('jingli')
    const { data } = await manager.call('manager/authorization/index/', { type: '0' })
    await manager.call('manager/authorization/approve/', { id: data[0]!.id })
    return shop
  }
  async function owed(shop: Shop) {
    // Catching up comes first, so that the count is of refunds that still couldn't be told.
    await catchUp(shop)
    return shop.sql.all`select * from refunds_to_tell`.length
  }
  expect(await owed(await payAndReturn(1, false))).toBe(0)
  expect(await owed(await payAndReturn(0, true))).toBe(0)
  expect(reached).toEqual([])
  const shop = await payAndReturn(0, false)
  // An update has left the provider out: the guest has nothing back yet.
  delete connected.provider
  expect(await owed(shop)).toBe(1)
  connected.provider = provider
  expect(await owed(shop)).toBe(0)
  // The charge and its refund share the payment's number, and the refund adds its own: two
  // different ones.
  expect(new Set(reached).size).toBe(2)
  expect(reached.filter((number) => !/^[\da-z]{32}$/.test(number))).toEqual([])
})
