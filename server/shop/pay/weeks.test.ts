import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { dice } from '../../testing/dice.ts'
import { quietMonth } from '../../testing/month.ts'
import { payroll, type Agreement, type Meal, type Step } from '../../testing/payroll.ts'

const staff = ['fuwuyuan', 'huangli', 'heting', 'jingli', 'chushi', 'majun', 'gaofeng']
const menu = { 宫保鸡丁: 42, 蒜香拍黄瓜: 18 }

/** `SEED=7 npm test -- pay/weeks` lives through others. */
const seed = Number(process.env.SEED ?? 1)

test('two months of a restaurant in which people, stations, menu and terms change: wages as on paper', async () => {
  const begins = dayjs('2027-01-01 12:00').add(104 + (seed - 1) * 37, 'days')
  const months = [0, 1, 2].map((later) => begins.startOf('month').add(later, 'months').format('YYYY-MM'))
  const base = quietMonth(begins.format())
  const { shop, phone, owner, idOf, agree, comes } = base
  const { sql } = shop
  const { random, pick } = dice(seed * 7919 + 1)
  const { jobs, agreements, jobOf, follow, wage } = payroll()
  const [hot, cold] = [idOf('stalls', '热菜'), idOf('stalls', '凉菜')]
  const [waiter, manager, cook] = ['服务员', '前厅经理', '厨师'].map((name) => idOf('departments', name)) as [
    number,
    number,
    number,
  ]
  const makes: Record<string, number> = { 宫保鸡丁: hot, 蒜香拍黄瓜: cold }
  sql.run`update dishes set stall_id = iif(name = '宫保鸡丁', ${hot}, ${cold}) where store_id = 1`
  sql.run`update dishes set stocks = 1e6`

  let now = dayjs.unix(shop.now())
  const people = staff.map((name) => {
    const { id } = phone(name)
    const job = sql.get<{ position: number; station: number | null }>`
      select department_id as position, stall_id as station from staff where account_id = ${id} and store_id = 1`!
    jobs.push({ person: id, ...job, start: 0, end: Infinity })
    return { id, name }
  })
  const here = () => people.filter(({ id }) => jobOf(id, now.unix()))
  const tables = sql.all<{ id: number; name: string }>`
    select id, name from tables where store_id = 1 and order_id is null and locked = 0 limit 10`
  const kept = tables.splice(8)
  const hosts = new Map<string, number>()
  const meals: { at: Awaited<ReturnType<typeof checkoutTable>>; table: string; paper: Meal }[] = []
  const expected = () => meals.filter(({ paper }) => paper.sat > now.unix())
  const open = () => meals.filter(({ paper }) => paper.sat <= now.unix() && !paper.paid)

  /** Their open tables stay theirs. */
  function leaveTables(person: number) {
    for (const { table, paper } of open()) if (hosts.get(table) === person) paper.server ??= person
    for (const [table, host] of hosts) if (host === person) hosts.delete(table)
  }
  function begin(person: number, position: number, station: number | null) {
    const before = jobOf(person, now.unix())
    if (before?.position === position && before.station === station) return
    if (before) before.end = now.unix()
    jobs.push({ person, position, station, start: now.unix(), end: Infinity })
  }

  async function order(table: string, at: (typeof meals)[number]['at'], sat = now.unix()) {
    const ordered = Object.entries(menu).map(([name, price]) => ({ name, price, portions: 1 + random(9) }))
    await at.order(Object.fromEntries(ordered.map(({ name, portions }) => [name, portions])))
    const dishes = ordered.map((dish) => ({ ...dish, station: makes[dish.name]!, returned: false }))
    meals.push({ at, table, paper: { sat, paid: false, dishes } })
  }
  /** Guests who had reserved sit down when they said. */
  async function receive({ at, paper }: (typeof meals)[number]) {
    now = dayjs.unix(paper.sat)
    comes(now.format())
    await owner.call('table/start/', { order_sn: at.order_sn })
    for (const dish of paper.dishes) dish.station = makes[dish.name]!
  }

  const acts = {
    async sit() {
      const free = tables.filter(({ name }) => !open().some(({ table }) => table === name))
      if (!free.length) return
      const { name: table } = pick(free)
      await order(table, await checkoutTable({ base, table }))
    },
    async reserve() {
      const room = kept.find(({ name }) => ![...open(), ...expected()].some(({ table }) => table === name))
      if (!room) return
      const comes = now
        .add(1 + random(9), 'days')
        .startOf('day')
        .hour(18)
      const guests = { room_id: room.id, name: '钱女士', phone: '10000000102', people: 2 }
      const time = { date: comes.format('YYYY-MM-DD'), time: '18:00' }
      const { order_sn } = await owner.call('appointment/scattered/', { ...guests, ...time })
      await order(room.name, await checkoutTable({ base, table: room.name, reserved: order_sn }), comes.unix())
    },
    /** What was ordered before is still made where it was; what is for another day, where it is made then. */
    async 'change stations'() {
      const dish = pick(Object.keys(menu))
      makes[dish] = pick([hot, cold])
      sql.run`update dishes set stall_id = ${makes[dish]} where name = ${dish} and store_id = 1`
    },
    async pay() {
      if (!open().length) return
      const { at, table, paper } = pick(open())
      await at.pay(customer.pays)
      await at.checkout()
      await at.cashier.call('table/clear/', { id: at.id })
      paper.server ??= hosts.get(table) ?? at.cashier.id
      paper.paid = true
      follow(paper, now.unix(), true)
    },
    async 'take back'() {
      const paid = meals.filter(({ paper }) => paper.paid && paper.dishes.some(({ returned }) => !returned))
      if (!paid.length) return
      const { at, paper } = pick(paid)
      const place = paper.dishes.findIndex(({ returned }) => !returned)
      await at.cashier.call('order/back/', { id: (await at.view()).dishes[place]!.id })
      const [request] = (await owner.call('manager/authorization/index/', {})).data
      await owner.call('manager/authorization/approve/', { id: request!.id })
      paper.dishes[place]!.returned = true
      follow(paper, now.unix(), false)
    },
    async 'serve tables'() {
      const hall = here().filter(({ id }) => jobOf(id, now.unix())!.position !== cook)
      if (!hall.length) return
      const { id } = pick(hall)
      const theirs = tables.filter(({ name }) => (hosts.get(name) ?? id) === id && random(2))
      await owner.call('manager/account/allot', { id, table: theirs.map((table) => table.id) })
      for (const [table, host] of hosts) if (host === id) hosts.delete(table)
      for (const { name } of theirs) hosts.set(name, id)
    },
    async move() {
      const { id } = pick(here())
      const position = pick([waiter, waiter, manager, cook, cook])
      const station = position === cook ? pick([hot, cold]) : null
      await owner.call('manager/account/charge/', {
        id,
        department_id: position,
        ...(station && { stall_id: station }),
      })
      if ((position === cook) !== (jobOf(id, now.unix())!.position === cook)) leaveTables(id)
      begin(id, position, station)
    },
    async leave() {
      if (here().length < 5) return
      const { id } = pick(here())
      await owner.call('manager/account/del/', { id })
      leaveTables(id)
      jobOf(id, now.unix())!.end = now.unix()
      for (const agreement of agreements)
        if ('person' in agreement.whom && agreement.whom.person === id)
          agreement.end ??= Math.max(agreement.start, now.unix())
    },
    async 'come back'() {
      const gone = people.filter(({ id }) => !jobOf(id, now.unix()))
      if (!gone.length) return
      const { id } = pick(gone)
      const { name, phone } = sql.get<{
        name: string
        phone: string
      }>`select name, phone from accounts where id = ${id}`!
      await owner.call('manager/account/handle/', { name, phone, entry_time: now.format('YYYY-MM-DD') })
      await owner.call('manager/account/charge/', { id, department_id: waiter })
      begin(id, waiter, null)
    },
    async agree() {
      const station = pick([hot, cold])
      const cooks = here().filter(({ id }) => jobOf(id, now.unix())!.station === station)
      const shares = Object.fromEntries(cooks.map(({ id }, place) => [id, place ? 10 : 110 - cooks.length * 10]))
      const [of, whom] = pick<[Agreement['of'], Agreement['whom']]>([
        ['own', { position: waiter }],
        ['own', { person: pick(here()).id }],
        ['house', { position: manager }],
        [{ station }, { shares }],
      ])
      if ('shares' in whom && !cooks.length) return
      const by = station === cold && typeof of === 'object' ? 'dishes' : 'money'
      const brings = 1 + random(900) / 100
      const steps: Step[] = [{ from: random(2) * 100, brings, as: by === 'money' ? 'percent' : 'each' }]
      if (by === 'money' && random(2)) steps.push({ from: 300 + random(900), brings: 20 + random(80), as: 'sum' })
      const next = random(3) ? undefined : now.add(1, 'month').startOf('month')
      const rules = Object.fromEntries(
        steps.map(({ from, brings, as }) => [from, { bonus: brings, ratio: as === 'percent' ? 1 : 0 } as const]),
      )
      await agree(
        {
          ...('position' in whom && { department_id: whom.position }),
          ...('person' in whom && { employee_id: [whom.person] }),
          ...('shares' in whom && { stall_id: station, stall_rules: whom.shares }),
          is_global: of === 'house' ? 2 : 0,
          type: by === 'money' ? 0 : 1,
          rules,
        },
        next?.format('YYYY-MM-DD HH:mm') ?? 0,
      )
      agreements.push({ of, by, whom, steps, start: next?.unix() ?? now.unix() })
    },
  }
  const names = Object.keys(acts) as (keyof typeof acts)[]
  const often = (['sit', 'sit', 'pay', 'pay', 'take back'] as const).flatMap((act) => [act, act, act])

  const end = now.add(2, 'months')
  while (now.isBefore(end)) {
    const next = now.add(30 + random(900), 'minutes')
    for (const meal of expected().sort((one, other) => one.paper.sat - other.paper.sat))
      if (meal.paper.sat <= next.unix()) await receive(meal)
    now = next
    comes(now.format())
    const act = pick([...names, ...often])
    await acts[act]()
    for (const month of months) {
      const days = { start: `${month}-01`, end: dayjs(`${month}-01`).endOf('month').format('YYYY-MM-DD') }
      const { list } = await owner.call('finance/salary/performance/', days)
      const told = people.map(({ id, name }) => {
        const row = list.find((row) => 'employee_id' in row && row.employee_id === id)
        return [name, Math.round((row?.dividends ?? 0) * 100)]
      })
      const reckoned = people.map(({ id, name }) => [name, wage(month, id)])
      expect(told, `SEED=${seed}: ${month} after “${act}” on ${now.format('D.M. HH:mm')}`).toEqual(reckoned)
    }
  }
})
