import { expect, test, vi } from 'vitest'
import { shopServer } from './app.ts'
import { checkoutTable } from './testing/checkout.ts'

test('only the guest’s choice decides a payment, and whatever else is sent to its page stays out of the log', async () => {
  const { shop, order, order_sn, cashier, payable } = await checkoutTable()
  await order({ 可乐: 1 })
  await cashier.call('order/qrpay/', { order_sn, sum: 6 })
  const { pay_no } = shop.sql.get<{ pay_no: string }>`select pay_no from payments where status = 0`!
  const server = shopServer(shop, { app: '', pictures: '' })
  const logged = vi.spyOn(console, 'error')
  async function send(number: string, body: string | ReadableStream, type = 'application/x-www-form-urlencoded') {
    const init = { method: 'POST', headers: { 'Content-Type': type }, body, duplex: 'half' }
    const answer = await server.request(`/pay/${number}`, init as RequestInit)
    return [answer.status, /<title>(.*)<\/title>/.exec(await answer.text())?.[1]]
  }
  const broken = Object.assign(new Error('aborted'), { code: 'ECONNRESET' })
  const endless = () => new ReadableStream({ pull: (stream) => stream.enqueue(new Uint8Array(4096)) })

  expect(await send('unknown', endless())).toEqual([404, '付款码无效'])
  expect(await send(pay_no, endless())).toEqual([413, '内容太多，请重新扫码'])
  await send(pay_no, new ReadableStream({ pull: (stream) => stream.error(broken) }))
  for (const [form, type] of [['--x', 'multipart/form-data; boundary=x'], ['pays'], ['pays=yes']] as const)
    expect(await send(pay_no, form, type)).toEqual([303, undefined])
  expect([logged.mock.calls, await payable()]).toEqual([[], 6])
  logged.mockRestore()

  await send(pay_no, 'pays=1')
  expect(await payable()).toBe(0)
})
