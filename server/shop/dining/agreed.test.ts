import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { testShop } from '../../testing.ts'
import { readTickets } from '../../testing/cook.ts'
import { dice } from '../../testing/dice.ts'

/** A dish as the chef has it today */
interface Dish {
  id: number
  name: string
  unit: string
  station: string
  sides: { id: number; num: number }[]
  gone?: boolean
}

/** What a guest and the house have shaken hands on, as somebody wrote it down that day */
interface Agreement {
  order_sn: string
  days: number
  tables: number
  dishes: { id: number; name: string; num: number }[]
}

test('through a month in which the menu changes, guests get what was agreed, from whoever makes it on their day', async () => {
  const seed = Number(process.env.SEED ?? Math.floor(Math.random() * 1e6))
  const { random, pick } = dice(seed + 1)
  const { shop, phone } = testShop()
  const { sql } = shop
  let now = dayjs().add(2, 'days').startOf('day').hour(12)
  shop.now = () => now.unix()
  const [{ call }, chef, owner] = [phone('fuwuyuan'), phone('chushizhang'), phone('laoban')]

  const menu = new Map<number, Dish>()
  const left = new Map<number, number>()
  const stations = ['砂锅', '炭烤', '点心']
  const stationId = (name: string) => sql.get<{ id: number }>`select max(id) as id from stalls where name = ${name}`!.id
  for (const name of stations) await owner.call('manager/stalls/handle/', { store_id: 1, name, salary_model: 1 })
  const { id: kind } = sql.get<{ id: number }>`select id from categories where store_id = 1 and type = 0`!

  const onMenu = (unit?: string) => [...menu.values()].filter((dish) => !dish.gone && (!unit || dish.unit === unit))
  const plain = () => onMenu().filter(({ unit, sides }) => unit !== '桌' && !sides.length)
  const sides = () => [...new Set([pick(plain()), pick(plain())])].map(({ id }) => ({ id, num: 1 + random(3) }))
  async function save(dish: Dish) {
    const { id, name, unit, station, sides } = dish
    const form = { name, unit, stall_id: stationId(station), is_bundle: 1 as const, extras: sides }
    await chef.call('kitchen/dishes/handle/', { id, by_weight: unit === '斤' ? 1 : 0, ...form, ...(!id && first) })
    dish.id ||= sql.get<{ id: number }>`select max(id) as id from dishes`!.id
    menu.set(dish.id, dish)
  }
  const first = { classification_id: kind, selling_price: 88, stocks: '900' }
  const invent = (unit: string, sides: Dish['sides'] = []) =>
    save({ id: 0, name: `${unit}菜${menu.size}`, unit, station: pick(stations), sides })
  for (const unit of ['份', '份', '份', '斤', '斤']) await invent(unit)
  for (const unit of ['份', '斤', '桌']) await invent(unit, sides())
  for (const { id } of menu.values()) left.set(id, 900)

  const agreed: Agreement[] = []
  sql.run`update tables set order_id = null where name like 'Y%'`
  const hall = sql.all<{ id: number }>`select id from tables where name like 'Y%'`.map(({ id }) => id)
  const written = ({ id, name, unit, sides }: Dish, num: number) => [
    { id, name, num },
    ...sides.map((side) => ({ id: side.id, name: menu.get(side.id)!.name, num: side.num * (unit === '斤' ? 1 : num) })),
  ]
  async function agree(banquet: boolean) {
    const days = 1 + random(6)
    const room_id = hall[days]!
    if (agreed.some((other) => other.days === days)) return
    const date = now.add(days, 'days').format('YYYY-MM-DD')
    const party = { room_id, name: '钱女士', phone: '10000000102', date, time: '12:30', guarantee_deposit: 0 }
    if (banquet) {
      const [meal, tables] = [pick(onMenu('桌')), 1 + random(3)]
      const { order_sn } = await call('appointment/epulary/', { ...party, people: tables, standard_id: meal.id })
      agreed.push({ order_sn, days, tables, dishes: written(meal, 1) })
      return
    }
    const { order_sn } = await call('appointment/scattered/', { ...party, people: 2 })
    const wanted = [...new Set([pick(onMenu()), pick(onMenu())])].map((dish) => ({ dish, num: 1 + random(3) }))
    await call('order/order/', { order_sn, dishes: wanted.map(({ dish, num }) => ({ id: dish.id, num })) })
    agreed.push({ order_sn, days, tables: 1, dishes: wanted.flatMap(({ dish, num }) => written(dish, num)) })
  }

  const changes = [
    () => save({ ...pick(onMenu()), name: `改名${random(1e6)}` }),
    () => save({ ...pick(onMenu()), station: pick(stations) }),
    () => save({ ...pick(onMenu().filter(({ sides }) => sides.length)), sides: sides() }),
    async () => {
      const dish = pick(onMenu())
      const isNeeded =
        onMenu(dish.unit).length < 2 || onMenu().some(({ sides }) => sides.some(({ id }) => id === dish.id))
      if (isNeeded || plain().length < 3) return
      await chef.call('kitchen/dishes/del/', { id: dish.id })
      menu.set(dish.id, { ...dish, gone: true })
    },
    async () => {
      await invent('桌', sides())
      left.set([...menu.keys()].at(-1)!, 900)
    },
    // A station closes: others make its dishes, and a new one opens.
    async () => {
      const closed = stations.shift()!
      for (const dish of onMenu()) if (dish.station === closed) await save({ ...dish, station: pick(stations) })
      await owner.call('manager/stalls/del/', { id: stationId(closed), store_id: 1 })
      stations.push(`档口${random(1e6)}`)
      await owner.call('manager/stalls/handle/', { store_id: 1, name: stations.at(-1)!, salary_model: 1 })
    },
  ]

  /** What each station reads. */
  const tickets = (order_sn: string) =>
    readTickets(shop)
      .filter((ticket) => ticket.order_sn === order_sn)
      .flatMap(({ station, rows }) => rows.map(({ name, num, times }) => ({ station, name, num: num * times })))
  const summed = (rows: { station: string; name?: string; num: number }[]) => {
    const sums = new Map<string, number>()
    for (const { station, name, num } of rows)
      sums.set(`${station} ${name}`, (sums.get(`${station} ${name}`) ?? 0) + num)
    return Object.fromEntries([...sums].sort())
  }

  for (let day = 0; day < 30; day++) {
    const told = `SEED=${seed} repeats it, on day ${day}`
    for (let act = random(4); act >= 0; act--) await (random(2) ? pick(changes)() : agree(random(2) > 0))
    for (const { order_sn, tables, dishes } of agreed.filter(({ days }) => !days)) {
      await call('table/start/', { order_sn, num: tables, remark: '少辣' })
      const rows = dishes.map(({ id, name, num }) => ({ station: menu.get(id)!.station, name, num: num * tables }))
      expect(summed(tickets(order_sn)), told).toEqual(summed(rows))
      for (const { id, num } of dishes) left.set(id, left.get(id)! - num * tables)
      // They have eaten.
      sql.run`update orders set close_time = ${shop.now()} where order_sn = ${order_sn}`
      sql.run`update tables set order_id = null where name like 'Y%'`
    }
    const stocks = sql.all<{
      id: number
      stocks: number
    }>`select id, stocks from dishes where id >= ${[...menu.keys()][0]!}`
    expect(new Map(stocks.map(({ id, stocks }) => [id, stocks])), told).toEqual(left)
    agreed.forEach((agreement) => agreement.days--)
    now = now.add(1, 'day')
  }
})
