import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import dayjs from 'dayjs'
import { afterAll, expect, test } from 'vitest'
import { evening } from '../../testing/evening.ts'
import type { Shop } from '../shop.ts'
import { catchUp } from './collecting.ts'
import { due } from './due.ts'

const folder = mkdtempSync(join(tmpdir(), 'ledger-'))
afterAll(() => rmSync(folder, { recursive: true }))

/** Where two ledgers tell different things of the same money. There is no such place, at any time. */
const contradictions = ({ sql }: Shop) => ({
  'booked, but not paid by the customer': sql.all`
    select pay_no from payments left join demo_provider using (pay_no)
    where status = 1 and pay_no is not null and refund_of is null
      and (result is not 'paid' or payments.amount <> demo_provider.amount)`,
  'given back beyond what was paid': sql.all`
    select refund_of from payments as refunds where refund_of is not null group by refund_of
    having -sum(amount) > (select amount from payments where id = refunds.refund_of)`,
  'balances below nothing': sql.all`
    select member_id from balance_entries group by member_id having sum(principal) < 0 or sum(gift) < 0`,
  'a card that was charged other than the order says': sql.all`
    select order_id from balance_entries join orders on orders.id = order_id and orders.type <> 1 group by order_id
    having -sum(principal + gift) <> (
      select sum(amount) from payments where order_id = balance_entries.order_id and payments.type = 4 and status = 1)`,
  'a recharge that credited other than what was paid': sql.all`
    select order_id from recharges join orders on orders.id = order_id
    where iif(settle_time is null or refunded, 0, amount + gift) <> (
      select coalesce(sum(principal + gift), 0) from balance_entries where order_id = orders.id)`,
  'a recharge that was paid other than it asked': sql.all`
    select order_id from recharges join orders on orders.id = order_id
    where settle_time is not null and iif(refunded, 0, recharges.amount) <> (
      select sum(amount) from money_received where order_id = orders.id)`,
  'guests who left without a meal, but not without paying': sql.all`
    select orders.id from orders join money_received on order_id = orders.id
    where settle_time is null and close_time is not null group by orders.id having sum(amount) <> 0`,
  'closed meals that are not paid to the fen': sql.all`
    select order_id from order_sums join orders on orders.id = order_id
    where settle_time is not null and orders.type <> 1 and gross <>
      (select coalesce(sum(sum), 0) from discounts where order_id = orders.id and final) +
      (select coalesce(sum(amount), 0) from received_and_rounded where order_id = orders.id)`,
  'payments of nothing': sql.all`select id from payments where amount = 0`,
  'more let go than the last fen': sql.all`
    select order_id from received_and_rounded where type = 9 group by order_id having sum(amount) not between 0 and 99`,
  'discounts that cost something': sql.all`select id from discounts where final and sum < 0`,
  'coupons used twice': sql.all`
    select held_coupon_id from discounts where final and held_coupon_id is not null group by 1 having count(*) > 1`,
})
test('whatever happens in an evening, at every moment all ledgers tell the same', async () => {
  const { act, restart, random, shop, phone, wait } = evening(20_26, join(folder, 'shop.db'))
  const happened = new Set<string>()
  for (let step = 0; step < 800; step++) {
    if (random(80) === 0) restart()
    // Two at once, on average.
    const acts = await Promise.all(Array.from({ length: 1 + random(3) }, act))
    acts.forEach((name) => happened.add(name))
    const found = Object.entries(contradictions(shop())).filter(([, rows]) => rows.length)
    expect(found, `after step ${step}: ${acts.join()}`).toEqual([])
  }
  const risky = ['scan', 'pay by card', 'recharge', 'take a recharge back', 'consent', 'open the bill again', 'sit']
  expect([...happened]).toEqual(expect.arrayContaining(risky))

  // Once all customers have decided, nobody's money is on its way, and no closed order asks for more.
  wait(300)
  await catchUp(shop())
  const { sql } = shop()
  expect(sql.all`select * from refunds_to_tell`).toEqual([])
  expect(sql.all`
    select pay_no from demo_provider where result = 'paid'
      and pay_no not in (select pay_no from payments where status = 1 and pay_no is not null)`).toEqual([])
  const settled = sql.all<{ id: number }>`select id from orders where settle_time is not null and type <> 1`
  expect(settled.length).toBeGreaterThan(15)
  for (const { id } of settled)
    for (const payType of [2, 4] as const)
      expect(due(shop(), id, payType), `order ${id}`).toMatchObject({ due: 0, excess: 0 })

  // The figures of these days are those of the orders' own pages.
  const { call } = phone('laoban')
  const [day, end] = [-1, 1].map((away) => dayjs().add(away, 'day').format('YYYY-MM-DD')) as [string, string]
  const { flow, receipts, discounts, order_num } = await call('finance/statistics/income/', { type: 0, day, end })
  const listed = (await call('order/', { time: 3, start: day, end, nopage: 1 })).data
  // Guests who gave everything back had no meal.
  const orders = listed.filter(({ id, type }) => type === 2 && sql.get`select 1 from meals where id = ${id}`)
  const views = await Promise.all(orders.map(({ order_sn }) => call('order/view/', { order_sn })))
  // A deposit has paid only for what the guests have ordered so far.
  const unspent = orders.reduce((sum, { id }) => sum + due(shop(), id).excess / 100, 0)
  const total = (amounts: number[]) => expect.closeTo(amounts.reduce((sum, amount) => sum + amount, 0))
  expect({ flow, receipts, discounts, order_num }).toEqual({
    flow: total(views.map(({ amount }) => amount)),
    receipts: total([...views.map(({ pay_amount }) => pay_amount), -unspent]),
    discounts: total(views.flatMap(({ discounted }) => discounted.map(({ sum }) => sum))),
    order_num: orders.length,
  })
  shop().close()
}, 120_000)
