import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import dayjs from 'dayjs'
import { afterAll, expect, test } from 'vitest'
import { testShop } from '../../testing.ts'
import { orderById } from '../orders/orders.ts'
import { catchUp } from './collecting.ts'
import { due } from './due.ts'
import { setMember } from './payments.ts'
import { decide } from './provider.ts'

const folder = mkdtempSync(join(tmpdir(), 'ledger-'))
afterAll(() => rmSync(folder, { recursive: true }))

const seats = ['A05', 'A06', 'A07', 'A08']
const guests = [1, 2, 4]

/** An evening of accidents, the same one each time. */
function evening(seed: number) {
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647
    return seed % below
  }
  const pick = <Item>(items: Item[]) => items[random(items.length)]!
  const file = join(folder, `${seed}.db`)
  let passed = 0
  let base = start()

  function start() {
    const base = testShop(file)
    const { now } = base.shop
    base.shop.now = () => now() + passed
    return { ...base, phones: ['shouyin', 'fuwuyuan', 'jingli'].map((name) => base.phone(name)) }
  }
  const restart = () => {
    base.shop.close()
    base = start()
  }
  const tables = () =>
    base.shop.sql.all<{ id: number; order_id: number | null; order_sn: string | null; settle_time: number | null }>`
      select tables.id, order_id, order_sn, settle_time from tables left join orders on orders.id = order_id
      where name in (select value from json_each(${JSON.stringify(seats)}))`

  /** Whatever somebody does next; the server may say no. */
  async function act() {
    const { shop } = base
    const { ask } = pick(base.phones)
    const { id, order_id, order_sn, settle_time } = pick(tables())
    if (!order_id || !order_sn) return ask('table/open/', { id, number: 2 })
    if (settle_time) return ask('table/clear/', { id })
    const twice = async (path: '/v2/pay/pay/', body: Parameters<typeof ask<typeof path>>[1]) => {
      const request = `${random(1e9)}`
      await Promise.all(Array.from({ length: 1 + random(2) }, () => ask(path, body, request)))
    }
    const code = `${pick(['28', '13'])}${random(1e6)}`.padEnd(17, '0') + random(10)
    const acts = [
      () => ask('order/order/', { order_sn, dishes: [{ id: 1 + random(12), num: 1 + random(2) }] }),
      () => ask('order/order/', { order_sn, dishes: [{ id: 1 + random(12), num: 1 + random(3) }] }),
      () => twice('/v2/pay/pay/', { order_sn, type: 2, code, sum: due(shop, order_id).due / 100 }),
      () => twice('/v2/pay/pay/', { order_sn, type: 4, sum: due(shop, order_id, 4).due / 100 }),
      () => ask('order/qrpay/', { order_sn, sum: due(shop, order_id).due / 100 }),
      () => ask('/v2/order/checkout/', { order_sn, pay_type: 2 }),
      () => ask('table/close', { id }),
      async () => {
        const { dishes } = (await ask('order/view/', { order_sn })).data as { dishes: { id: number }[] }
        return dishes.length ? ask('order/back/', { id: pick(dishes).id }) : undefined
      },
      async () => {
        // The member was verified; the code itself has a test of its own.
        const order = orderById(shop, order_id)
        if (!order.member_id) setMember({ ...shop, staff: { id: 1, store_id: 1 } }, order, pick(guests))
        const { usable } = (await ask('order/coupons/', { order_sn })).data as { usable: { id: number }[] }
        return ask('/v2/order/usecoupons/', { order_sn, coupons: usable.slice(random(4), 5).map(({ id }) => id) })
      },
      async () => {
        const sum = 100 + random(300)
        const reply = await ask('pay/newrecharge/', { user_id: pick(guests), sum })
        return twice('/v2/pay/pay/', { order_sn: reply.data, type: 2, code, sum })
      },
      async () => {
        const waiting = shop.sql.all<{ pay_no: string }>`select pay_no from payments where status = 0`
        if (waiting.length) decide(shop, pick(waiting).pay_no, random(3) > 0)
      },
      async () => void (passed += random(20)),
      () => catchUp(shop),
    ]
    return pick(acts)()
  }
  return {
    act,
    restart,
    random,
    shop: () => base.shop,
    phone: (name: string) => base.phone(name),
    wait: (seconds: number) => (passed += seconds),
  }
}

test('after 1,000 payments, cancellations, repeats and restarts every ledger tells the same', async () => {
  const { act, restart, random, shop, phone, wait } = evening(20_26)
  // Two at once, on average.
  for (let step = 0; step < 500; step++) {
    if (random(50) === 0) restart()
    else await Promise.all(Array.from({ length: 1 + random(3) }, act))
  }
  wait(300)
  await catchUp(shop())
  const { sql } = shop()
  const number = (row: { sum: number } | undefined) => row!.sum

  // What customers paid is what the shop has booked, each payment once.
  const booked = number(sql.get`
    select sum(payments.amount) as sum from payments join demo_provider using (pay_no) where status = 1`)
  const taken = number(sql.get`select sum(amount) as sum from demo_provider where result = 'paid'`)
  expect(taken).toBeGreaterThan(100_000)
  expect(booked).toBe(taken)
  expect(
    sql.all`select id from payments where status = 0 or (refund_of is not null and type < 4 and pay_no is null)`,
  ).toEqual([])

  // Balances hold what was recharged and not spent, and never less than nothing.
  const balances = number(sql.get`select sum(principal + gift) as sum from balance_entries`)
  const recharged = number(sql.get`
    select sum(amount + gift) as sum from recharges join orders on orders.id = order_id where settle_time is not null`)
  const spent = number(sql.get`select sum(amount) as sum from payments where type = 4 and status = 1`)
  expect(spent).toBeGreaterThan(0)
  expect(balances).toBe(recharged - spent)
  expect(sql.all`
    select member_id from balance_entries group by member_id having sum(principal) < 0 or sum(gift) < 0`).toEqual([])

  // Closed orders are paid to the fen, and no coupon was used twice.
  const settled = sql.all<{ id: number }>`
    select id from orders where settle_time is not null and exists (select 1 from payments where order_id = orders.id)`
  expect(settled.length).toBeGreaterThan(130)
  for (const { id } of settled) expect(due(shop(), id), `order ${id}`).toMatchObject({ due: 0, excess: 0 })
  expect(sql.all`
    select held_coupon_id from discounts join orders on orders.id = order_id and settle_time is not null
    where held_coupon_id is not null group by 1 having count(*) > 1`).toEqual([])

  // The figures of these days are those of the orders' own pages.
  const { call } = phone('laoban')
  const [day, end] = [-1, 1].map((away) => dayjs().add(away, 'day').format('YYYY-MM-DD')) as [string, string]
  const { flow, receipts, discounts, order_num } = await call('finance/statistics/income/', { type: 0, day, end })
  const orders = (await call('order/', { time: 3, start: day, end, nopage: 1 })).data.filter(({ type }) => type === 2)
  const views = await Promise.all(orders.map(({ order_sn }) => call('order/view/', { order_sn })))
  const total = (amounts: number[]) => expect.closeTo(amounts.reduce((sum, amount) => sum + amount, 0))
  expect({ flow, receipts, discounts, order_num }).toEqual({
    flow: total(views.map(({ amount }) => amount)),
    receipts: total(views.map(({ pay_amount }) => pay_amount)),
    discounts: total(views.flatMap(({ discounted }) => discounted.map(({ sum }) => sum))),
    order_num: orders.length,
  })
  shop().close()
}, 120_000)
