import dayjs from 'dayjs'
import { expect, onTestFinished, test } from 'vitest'
import { kitchenCall, lineStatus, type LineStatus } from '#contract/codes.ts'
import type { OrderDish } from '#contract/orders.ts'
import type { Table } from '#contract/tables.ts'
import { customer } from '../../testing/checkout.ts'
import { dice } from '../../testing/dice.ts'
import { diningRoom } from '../../testing/dining.ts'
import { pass, spoken } from '../../testing/pass.ts'
import { receiptPrinter } from '../../testing/printer.ts'
import { openPrinters } from './printers.ts'
import { lookAfterPrinters, stopPrinters } from './queue.ts'

const { ordered, making, served, waiting, urged, gift } = lineStatus
const unserved: LineStatus[] = [ordered, making, waiting, urged, gift]

const houses = [
  { store_id: 1, people: ['fuwuyuan', 'jingli'], seats: ['A05', 'A06', 'A07'], paysFirst: false },
  { store_id: 2, people: ['lianghong', 'laoban'], seats: ['M01', 'M02'], paysFirst: true },
]
/** Of five stations, two of which have a printer */
const menu = '宫保鸡丁 麻婆豆腐 口水鸡 老醋花生 五常米饭 蒜蓉烤茄子 红烧牛肉面 担担面 凉拌木耳'.split(' ')

test('through an evening, the kitchen reads what to make, where and for whom, or phones say who has to be told', async () => {
  const seed = Number(process.env.SEED ?? Math.floor(Math.random() * 1e6) + 1)
  const { random, pick } = dice(seed)
  const { shop, phone, wait } = diningRoom()
  const kitchen = pass()
  const printers = [receiptPrinter(kitchen.hear), receiptPrinter(kitchen.hear)]
  for (const printer of printers) await printer.plugIn()
  const [hot, cold] = printers.map(({ port }) => ({ host: '127.0.0.1', port }))
  shop.printers = openPrinters(new Map(Object.entries({ 热菜: hot!, 凉菜: cold! })))
  onTestFinished(async () => {
    await stopPrinters(shop)
    for (const printer of printers) await printer.pullOut()
  })

  const stations = new Map(
    shop.sql.all<{ id: number; name: string }>`
      select dishes.id, stalls.name from dishes join stalls on stalls.id = stall_id`.map(({ id, name }) => [id, name]),
  )
  /** Phones call a dish a gift whether it was served or not. */
  const brought = new Set<number>()
  const isToCome = ({ id, dishes_status }: OrderDish) => unserved.includes(dishes_status) && !brought.has(id)
  /** Beside it phones also tell what a manager says of it. */
  const nameOf = ({ dishes_name, remark, dishes_status }: OrderDish) =>
    spoken(dishes_name, remark.replace(/(退菜|换菜|赠菜).*/, ''), dishes_status === waiting)

  const stores = houses.map(({ store_id, people, seats, paysFirst }) => {
    const [waiter, manager] = people.map((name) => phone(name, store_id))
    const { ask, call } = waiter!
    const dishes = shop.sql.all<{ id: number }>`
      select id from dishes where store_id = ${store_id} and name in (select value from json_each(${JSON.stringify(menu)}))`
    const tables = async () => (await call('table/', {})).filter(({ name }) => seats.includes(name))

    const order = (order_sn: string) =>
      ask(paysFirst ? 'order/draft/' : 'order/order/', {
        order_sn,
        dishes: Array.from({ length: 1 + random(3) }, () => ({
          id: pick(dishes).id,
          num: 1 + random(2),
          is_wait: random(3) === 0,
          remark: random(4) ? [] : ['不要辣'],
        })),
      })
    async function pay(order_sn: string) {
      const { payable: sum } = await call('/v2/order/payable/', { order_sn, pay_type: 2 })
      return ask('/v2/pay/pay/', { order_sn, type: 2, code: customer.pays, sum })
    }

    const atEmpty = ({ id, booked }: Table): Record<string, () => unknown> => ({
      open: () => ask('table/open/', { id, number: 2 }),
      async reserve() {
        const soon = dayjs.unix(shop.now() + 600)
        const hour = { date: soon.format('YYYY-MM-DD'), time: soon.format('HH:mm') }
        const guest = { ...hour, name: '钱女士', phone: '10000000102', people: 2, room_id: id }
        const reply = await ask('appointment/scattered/', guest)
        return reply.code ? reply : order(reply.data.order_sn)
      },
      sit: () => booked && ask('table/start/', { order_sn: booked.order_sn }),
    })

    const atTable = ({ id, order_sn }: Table, to: number): Record<string, () => unknown> => ({
      order: () => order(order_sn),
      'order more': () => order(order_sn),
      call: () => ask('orderdishes/handle/', { order_sn, type: random(3), status: pick(Object.values(kitchenCall)) }),
      hold: () => ask('order/wait/', { order_sn }),
      move: () => ask('table/change/', { id, to }),
      pay: () => (paysFirst || !random(4)) && pay(order_sn),
      async leave() {
        if (random(3)) return
        await pay(order_sn)
        await ask('/v2/order/checkout/', { order_sn, pay_type: 2 })
        const { unserved } = (await tables()).find((table) => table.id === id)!
        return ask('table/clear/', { id, unserved })
      },
      async agree() {
        const { data } = await manager!.call('manager/authorization/index/', {})
        const request = data.find(({ status }) => status === 0)
        return request && manager!.ask('manager/authorization/approve/', { id: request.id })
      },
    })

    const withDish = (order_sn: string, line: OrderDish): Record<string, () => unknown> => ({
      async serve() {
        if (!isToCome(line)) return
        const reply = await ask('order/status/', { id: line.id, status: served })
        if (reply.code) return reply
        kitchen.hand(order_sn, stations.get(line.dish_id)!, nameOf(line), line.dishes_number)
        brought.add(line.id)
      },
      async change() {
        // Within a minute it would only mend a slip of the finger.
        wait(1.1)
        const reply = await ask('order/status/', { id: line.id, status: pick([making, urged]) })
        if (!reply.code) brought.delete(line.id)
        return reply
      },
      'give away': () => line.dishes_status !== served && ask('order/gift/', { id: line.id }),
      return: () => ask('order/back/', { id: line.id }),
      exchange: () => ask('order/change/', { id: line.id }),
    })

    return {
      tables,
      view: (order_sn: string) => call('order/view/', { order_sn }),
      acts: (here: Table, there: Table, line?: OrderDish) =>
        here.order_sn ? { ...atTable(here, there.id), ...(line && withDish(here.order_sn, line)) } : atEmpty(here),
    }
  })

  /** What the phones say is still to be made for guests who sit here. For those who are expected, that is nothing. */
  async function compare(story: string) {
    for (const { tables, view } of stores)
      for (const { name, order_sn, booked } of await tables()) {
        if (booked) expect(kitchen.toMake(booked.order_sn), story).toEqual({})
        const { dishes, unheard } = order_sn ? await view(order_sn) : { dishes: [], unheard: '' }
        const hasPaper = (station: string) => shop.printers.byName.has(station) && !unheard.includes(station)
        const sums: Record<string, number> = {}
        for (const line of dishes.filter(isToCome)) {
          const station = stations.get(line.dish_id)!
          const dish = `${station} ${name} ${nameOf(line)}`
          if (hasPaper(station)) sums[dish] = (sums[dish] ?? 0) + line.dishes_number
        }
        const read = Object.entries(kitchen.toMake(order_sn)).filter(([dish]) => hasPaper(dish.split(' ')[0]!))
        expect(Object.fromEntries(read), story).toEqual(sums)
      }
  }

  let last = 0
  /** Whoever has written what no printer takes reads at once which station they have to tell, or on the order's page. */
  async function ensureTold(view: (order_sn: string) => Promise<{ unheard: string }>, reply: unknown, story: string) {
    const tickets = shop.sql.all<{ id: number; title: string; order_sn: string }>`
      select print_jobs.id, title, order_sn from print_jobs join orders on orders.id = order_id
      where print_jobs.id > ${last} and close_time is null`
    for (const { id, title, order_sn } of tickets) {
      last = id
      if (shop.printers.byName.has(title)) continue
      expect(JSON.stringify(reply) + (await view(order_sn)).unheard, story).toMatch(
        new RegExp(`${title}(、.+)?没有打印机.*请告诉厨房`),
      )
    }
  }

  const story = [`SEED=${seed} repeats it.`]
  for (let step = 0; step < 250; step++) {
    const { tables, view, acts } = pick(stores)
    const map = await tables()
    const [here, there] = [pick(map), pick(map)]
    const { dishes } = here.order_sn ? await view(here.order_sn) : { dishes: [] }
    const line = dishes.length ? pick(dishes) : undefined
    const able = acts(here, there, line)
    const act = pick(Object.keys(able))
    const reply = await able[act]!()
    story.push(`${step} ${here.name} ${act} ${line ? nameOf(line) : ''} ${JSON.stringify(reply)}`)
    await ensureTold(view, reply, story.join('\n'))
    // A cable comes out, perhaps while it prints, and somebody finds it ten minutes later. Once it is the power.
    wait(0.5)
    const printer = printers[Math.floor(step / 40) % 2]!
    if (step % 40 === 15) printer.bytesLeft = random(300)
    if (step === 95) Object.assign(printer, { bytesLeft: 20 + random(300), fallsSilent: true })
    if (step % 40 === 35) {
      await printer.pullOut()
      Object.assign(printer, { bytesLeft: Infinity, fallsSilent: false })
      await printer.plugIn()
    }
    await lookAfterPrinters(shop)
    await compare(story.join('\n'))
  }
  // An evening without a guest would be right in any case.
  for (const { sheets } of printers) expect(sheets, story.join('\n')).not.toEqual([])
})
