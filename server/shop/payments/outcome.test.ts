/*
 * Checks the reason the payer's phone is given for each way a payment can fail to come in, and who
 * counts as having replaced it. Payments run in sequence on one order, each voiding the one
 * before, so every query depends on the earlier steps. The test ends by making sure that no
 * payment is left waiting.
 */
import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'

test('a phone learns what came of its own payment, and why it did not come in', async () => {
  const { shop, order, order_sn, cashier, pay, phone, wait } = await checkoutTable()
  await order({ 宫保鸡丁: 1 })
  const colleague = phone('jingli')
  const bill = { order_sn, pay_type: 2 }
  const own = async (of = cashier) => (await of.call('/v2/order/payable/', bill)).paid
  const query = (reply: Awaited<ReturnType<typeof pay>>) =>
    cashier.ask('/v2/pay/query/', { order_sn, pay_no: (reply as { err: string }).err })

  const declined = await pay(customer.goesAway)
  wait(10)
  expect(await query(declined)).toEqual({ code: 1, data: '客人未完成付款，请重新收款' })

  const given = await pay('2'.repeat(17) + '6')
  const replaced = await pay(customer.waits)
  expect(await query(given)).toEqual({ code: 1, data: '已发起新的收款' })
  const picture = await colleague.call('order/qrpay/', { order_sn, sum: 42 })
  expect(await query(replaced)).toEqual({ code: 1, data: '同事已发起新的收款' })
  const code = picture.split('#')[1]
  const shown = async () => (await colleague.call('order/view/', { order_sn, code })).code
  expect(await shown()).toBe('')
  // This voids the colleague's code. The colleague now reads that somebody else replaced it, and
  // the 42 counts as the cashier's own alone.
  await pay(customer.pays)
  expect([await shown(), await own(), await own(colleague)]).toEqual([
    '同事已发起新的收款',
    { sum: 42, own: 42 },
    { sum: 42, own: 0 },
  ])

  // Of two recharges that a member is shown the code of, the second counts.
  const recharge = (of: typeof cashier) => of.call('pay/newrecharge/', { user_id: 3, sum: 100 })
  const first = await recharge(cashier)
  const [, firstCode] = (await cashier.call('pay/qrrecharge/', { order_sn: first })).split('#')
  // This is a separate order, so whyUnpaid finds it through the shared type and member instead of
  // a later payment on the first one.
  await recharge(colleague)
  expect(await cashier.call('order/view/', { order_sn: first, code: firstCode })).toMatchObject({
    code: '同事已发起新的收款',
  })
  expect(shop.sql.get`select count(*) as waiting from payments where status = 0`).toEqual({ waiting: 0 })
})
