import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { testShop } from '../../testing.ts'

test('through a random evening, the map of tables promises nothing that the shop then refuses', async () => {
  const { shop, phone } = testShop()
  const waiters = [phone('fuwuyuan'), phone('huangli')]
  let now = dayjs().add(2, 'days').startOf('day').hour(11)
  shop.now = () => now.unix()
  const seed = Number(process.env.SEED ?? Math.floor(Math.random() * 1e6))
  let state = seed
  const below = (limit: number) => (state = (state * 48271 + 11) % 2147483647) % limit
  const { id: dish } = shop.sql.get<{ id: number }>`select id from dishes where name = '宫保鸡丁'`!

  for (let step = 0; step < 400; step++) {
    const { call, ask } = waiters[below(2)]!
    const time = now.add(below(8), 'hours').startOf('hour')
    const hour = { date: time.format('YYYY-MM-DD'), time: time.format('HH:mm') }
    const at = async (asked = {}) => (await call('table/', asked)).slice(0, 4)
    const here = below(4)
    const map = await at()
    const { id, status, order_sn, booked, closable, dishes } = map[here]!
    const told = `SEED=${seed} repeats it. Step ${step}, ${now.format('HH:mm')} ${JSON.stringify([map[here], hour])}`
    const does = async (expected: boolean, reply: Promise<{ code: number; data: unknown }>) => {
      const { code, data } = await reply
      expect(code === 0, `${told}: ${JSON.stringify(data)}`).toBe(expected)
    }
    const steps = [
      () => does(status === 0 && !booked, ask('table/open/', { id, number: 2 })),
      () => booked && does(status === 0, ask('table/start/', { order_sn: booked.order_sn, agreed: true })),
      () => order_sn && status === 1 && does(true, ask('order/order/', { order_sn, dishes: [{ id: dish, num: 1 }] })),
      () => does(closable, ask('table/close', { id })),
      () => {
        const to = map[below(4)]!
        return does(status === 1 && to.status === 0, ask('table/change/', { id, to: to.id }))
      },
      async () => {
        const lines = order_sn && status === 1 ? (await call('order/view/', { order_sn })).dishes : []
        const line = lines.find(({ dishes_status }) => dishes_status === 0)
        // Refused where somebody has asked for it already.
        if (line) await ask(below(2) ? 'order/back/' : 'order/gift/', { id: line.id })
      },
      async () => {
        if (!time.isAfter(now)) return
        const then = (await at({ booking: 1, ...hour }))[here]!
        const guests = { room_id: id, name: '钱女士', phone: '10000000102', people: 2, ...hour }
        await does(then.status === 0 && !then.booked, ask('appointment/scattered/', guests))
      },
      () => void (now = now.add(below(40), 'minutes')),
    ]
    await steps[below(steps.length)]!()
    // Guests who ate have paid, and their table is cleared for the next.
    if (dishes && below(6) === 0) {
      shop.sql.run`update orders set settle_time = ${now.unix()} where order_sn = ${order_sn}`
      await call('table/clear/', { id: (await at()).find((table) => table.order_sn === order_sn)!.id })
    }
  }
})
