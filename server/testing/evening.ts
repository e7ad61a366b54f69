import dayjs from 'dayjs'
import type { ApiReply } from '#contract/reply.ts'
import { orderById } from '../shop/orders/orders.ts'
import { catchUp } from '../shop/payments/collecting.ts'
import { askedFor, due } from '../shop/payments/due.ts'
import { setMember } from '../shop/payments/order-member.ts'
import { decide } from '../shop/payments/provider.ts'
import { refundRecharge } from '../shop/payments/recharge.ts'
import { reverseCheckout } from '../shop/payments/settlement.ts'
import type { Shop } from '../shop/shop.ts'
import { dice } from './dice.ts'
import { decree as decreed, testShop } from '../testing.ts'

type Phone = ReturnType<ReturnType<typeof testShop>['phone']>
type Act = () => Promise<unknown> | unknown

/** A restaurant that is paid after the meal, and a noodle bar that is paid before. */
const houses = [
  { store_id: 1, seats: ['A05', 'A06', 'A07', 'A08'], people: ['shouyin', 'fuwuyuan', 'jingli'], manager: 'jingli' },
  { store_id: 2, seats: ['M01', 'M02'], people: ['lianghong'], manager: 'laoban' },
]
/** One with a full card, and some whose card is soon empty */
const members = [1, 4, 5, 10]
const course = ['order', 'scan', 'pay by card', 'check out', 'clear']

/** An evening of accidents in both houses, the same one each time. */
export function evening(seed: number, file: string) {
  const { random, pick } = dice(seed)
  let passed = 0
  let base = start()

  function start() {
    const base = testShop(file)
    const { now } = base.shop
    base.shop.now = () => now() + passed
    const staffed = houses.map(({ people, manager, store_id, seats }) => ({
      store_id,
      seats,
      phones: people.map((name) => base.phone(name, store_id)),
      manager: base.phone(manager, store_id),
    }))
    return { ...base, houses: staffed }
  }

  /** Somebody does something; the shop may say no. Tells what it was if it came to something. */
  async function act() {
    const { shop, houses } = base
    const house = houses[random(4) ? 0 : 1]!
    const { ask } = pick(house.phones)
    const { id, order_id, order_sn } = pick(tablesOf(shop, house.seats))
    const acts = order_id ? atTable(house, ask, { id, order_id, order_sn }) : atEmptyTable(ask, id)
    // Half of the time the evening takes its course.
    const name = order_id && random(2) ? pick(course) : pick(Object.keys(acts))
    const reply = (await acts[name]!()) as ApiReply | undefined
    return reply?.code === 0 ? name : ''
  }

  const atEmptyTable = (ask: Phone['ask'], id: number): Record<string, Act> => ({
    open: () => ask('table/open/', { id, number: 2 }),
    reserve() {
      const [date, time] = dayjs
        .unix(base.shop.now() + 120)
        .format('YYYY-MM-DD HH:mm')
        .split(' ') as [string, string]
      const guest = { name: '钱女士', phone: '10000000102', people: 2, date, time }
      return ask('appointment/scattered/', { ...guest, room_id: id, guarantee_deposit: random(3) * 50 })
    },
  })

  function atTable(
    { store_id, manager }: (typeof base.houses)[number],
    ask: Phone['ask'],
    { id, order_id, order_sn }: { id: number; order_id: number; order_sn: string },
  ): Record<string, Act> {
    const { shop } = base
    const { sql } = shop
    const acting = { ...shop, staff: { id: manager.id, store_id } }
    const code = `${pick(['28', '13'])}${random(1e6)}`.padEnd(17, '0') + random(10)
    const dishes = sql.all<{ id: number }>`select id from dishes where store_id = ${store_id} limit 12`
    const lines = sql.all<{ id: number }>`select id from order_lines where order_id = ${order_id} and not ended`

    /** Sent again as often as not, since the answer was slow. */
    const pay = async (body: Parameters<typeof ask<'/v2/pay/pay/'>>[1]) => {
      const request = `${random(1e9)}`
      const replies = Array.from({ length: 1 + random(2) }, () => ask('/v2/pay/pay/', body, request))
      return (await Promise.all(replies))[0]!
    }
    const order = () => {
      const wanted = [{ id: pick(dishes).id, num: 1 + random(3) }]
      return ask(store_id === 1 ? 'order/order/' : 'order/draft/', { order_sn, dishes: wanted })
    }
    /** What a manager does without asking anybody */
    const decree = (work: () => unknown) => ({ code: Number(!decreed(shop, work)) })

    return {
      sit: () => ask('table/start/', { order_sn }),
      order,
      scan: () => pay({ order_sn, type: 2, code, sum: due(shop, order_id).due / 100 }),
      'pay by card': () => pay({ order_sn, type: 4, sum: askedFor(shop, orderById(shop, order_id), 4).most / 100 }),
      'show a code': () => ask('order/qrpay/', { order_sn, sum: due(shop, order_id).due / 100 }),
      'check out': () => ask('/v2/order/checkout/', { order_sn, pay_type: pick([2, 4]) }),
      serve: () => lines.length && ask('order/status/', { id: pick(lines).id, status: 3 }),
      clear: () => ask('table/clear/', { id }),
      close: () => ask('table/close', { id }),
      complain: () =>
        lines.length && ask(pick(['order/back/', 'order/change/', 'order/gift/'] as const), { id: pick(lines).id }),
      async consent() {
        const requests = sql.all<{ id: number }>`
          select id from authorizations where status = 0 and store_id = ${store_id}`
        if (!requests.length) return
        const answer = { id: pick(requests).id, remark: '不同意' }
        return manager.ask(random(4) ? 'manager/authorization/approve/' : 'manager/authorization/reject/', answer)
      },
      'open the bill again': () => decree(() => reverseCheckout(acting, order_id)),
      'show a card': () => decree(() => setMember(acting, orderById(shop, order_id), pick(members))),
      async 'choose coupons'() {
        const reply = await ask('order/coupons/', { order_sn })
        const held = reply.code ? [] : reply.data.usable.map(({ id }) => id)
        return ask('/v2/order/usecoupons/', { order_sn, coupons: held.slice(random(4), 5) })
      },
      async recharge() {
        const offers = sql.all<{ id: number }>`select id from activities where store_id = ${store_id}`
        const activity_id = pick([{ id: 0 }, ...offers]).id
        const wanted = { user_id: pick(members), activity_id, consume_sn: order_sn, checkout: random(2) === 1 }
        // Asked for a wrong sum, the shop names the right one.
        const refusal = await ask('pay/newrecharge/', { ...wanted, sum: 0.01 })
        const sum = Number(/¥([\d.]+)/.exec(refusal.data)?.[1] ?? 300)
        const body = activity_id ? { ...wanted, sum } : { user_id: wanted.user_id, sum }
        const reply = await ask('pay/newrecharge/', body)
        return reply.code ? reply : pay({ order_sn: reply.data, type: 2, code, sum })
      },
      'take a recharge back'() {
        const recharges = sql.all<{ id: number }>`
          select id from orders where type = 1 and settle_time is not null and store_id = ${store_id}
          order by id desc limit 4`
        return recharges.length && decree(() => refundRecharge(acting, pick(recharges).id))
      },
      'pay at the shown code'() {
        const codes = sql.all<{ pay_no: string }>`select pay_no from payments where status = 0`
        if (codes.length) decide(shop, pick(codes).pay_no, random(3) > 0)
        return { code: 0 }
      },
      'change the rules'() {
        const [everybody, both] = [Number(!random(4)), random(2)]
        sql.run`update stores set vip_mode = ${everybody}, discount_mode = ${both} where id = ${store_id}`
        return { code: 0 }
      },
      'let time pass': () => void (passed += random(30)),
      'catch up': () => catchUp(shop),
    }
  }

  return {
    act,
    random,
    restart() {
      base.shop.close()
      base = start()
    },
    shop: () => base.shop,
    phone: (name: string) => base.phone(name),
    wait: (seconds: number) => (passed += seconds),
  }
}

/** Each table with the order of those who sit there, or are expected. */
const tablesOf = ({ sql }: Shop, names: string[]) =>
  sql.all<{ id: number; order_id: number | null; order_sn: string }>`
    with expected as (
      select reservations.table_id, order_id from reservations join orders on orders.id = order_id
      where start_time is null and close_time is null)
    select tables.id, orders.id as order_id, order_sn
    from tables
    left join expected on expected.table_id = tables.id
    left join orders on orders.id = coalesce(tables.order_id, expected.order_id)
    where tables.name in (select value from json_each(${JSON.stringify(names)}))`
