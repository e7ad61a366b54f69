import { expect, test, vi } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { till } from '../../testing/till.ts'
import { catchUp } from './collecting.ts'
import { refundRecharge } from './recharge.ts'
import { sendNotices } from './notices.ts'

/** A table whose guest recharges, and an SMS service that answers when the test wants it to. */
async function tableWithSms() {
  const table = await checkoutTable()
  const { shop, phone } = table
  const sent: string[] = []
  const answers: PromiseWithResolvers<void>[] = []
  shop.sms = {
    send(_phone, content) {
      sent.push(content)
      const answer = Promise.withResolvers<void>()
      answers.push(answer)
      return answer.promise
    },
  }
  const listed = async () =>
    (await phone('jingli').call('manager/sms/index/', { type: '1' })).data
      .map(({ content }) => content)
      .filter((content) => sent.includes(content))
  return { ...table, sent, answers, recharge: till(table).pay, listed }
}

test('a member hears once of what has come in, however the SMS service answers', async () => {
  const { shop, sent, answers, recharge, listed } = await tableWithSms()
  const first = '您在江南春·湖滨店成功充值500元，当前余额550元，感谢您的惠顾。'
  await recharge(500, '充500送50')
  expect(sent).toEqual([])
  // It takes its time, and further turns begin meanwhile.
  const turns = [sendNotices(shop), sendNotices(shop)]
  await recharge(30.5)
  turns.push(sendNotices(shop))
  expect(sent).toEqual([first, '您在江南春·湖滨店成功充值30.5元，当前余额580.5元，感谢您的惠顾。'])
  expect(await listed()).toEqual([])

  // The second is refused, and stands on the console alone. A third never gets an answer.
  const log = vi.spyOn(console, 'error').mockReturnValue()
  answers[0]!.resolve()
  answers[1]!.reject(new Error('No such number'))
  await Promise.all(turns)
  expect(log.mock.lastCall![0]).toContain(sent[1])
  log.mockRestore()
  await recharge(20)
  void sendNotices(shop)
  await recharge(10, '', {}, customer.waits)
  shop.now = () => Math.floor(Date.now() / 1000) + 10
  await catchUp(shop)
  await sendNotices(Object.assign(shop, { sms: { send: async () => {} } }))
  expect(sent).toHaveLength(3)
  expect(await listed()).toEqual([first])
})

test('what was taken back by then is not told, nor where nobody would read it; of a meal that it paid, what is left is', async () => {
  const { shop, cashier, order, order_sn, sent, recharge, wait } = await tableWithSms()
  const back = await recharge(500)
  const { id } = shop.sql.get<{ id: number }>`select id from orders where order_sn = ${back}`!
  shop.transaction(() => refundRecharge({ ...shop, staff: { id: cashier.id, store_id: 1 } }, id))
  await order({ 宫保鸡丁: 2 })
  await recharge(800 + 24, '充800当餐立减60', { consume_sn: order_sn, checkout: true })
  void sendNotices(shop)
  expect(sent).toEqual(['您在江南春·湖滨店成功充值824元，当前余额800元，感谢您的惠顾。'])

  // In a restaurant of one's own without an SMS service
  await recharge(500, '', {}, customer.waits)
  shop.sql.run`update beginning set demo = 0`
  const { sms } = shop
  shop.sms = { ...sms, staysHere: true }
  wait(10)
  await catchUp(shop)
  void sendNotices(shop)
  expect(sent).toHaveLength(1)
})
