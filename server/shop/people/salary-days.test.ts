import dayjs, { type Dayjs } from 'dayjs'
import { expect, test, vi } from 'vitest'
import { dice } from '../../testing/dice.ts'
import { testShop } from '../../testing.ts'

/** `SEED=7 npm test -- salary-days` lives through others. */
const seed = Number(process.env.SEED ?? 1)

/** By "0", the first day of work, or the day from which it counts */
type Terms = Record<string, number>

const key = (day: Dayjs) => day.format('YYYY-MM-DD')
const namedIn = (terms: Terms) => Object.keys(terms).filter((day) => day !== '0')

test('a year in which base pay is agreed, taken back and put right: each month as on paper, day by day', async () => {
  const { random, pick } = dice(seed * 7919 + 1)
  let now = dayjs('2027-01-01 12:00').add(seed * 37, 'days')
  vi.setSystemTime(now.format())
  const { shop, phone } = testShop()
  shop.now = () => now.unix()
  const { call } = phone('laoban')
  const entry = now.subtract(random(60), 'days').startOf('day')
  const person = { name: '小林', phone: '13900000055', pwd: '654321', entry_time: key(entry) }
  await call('manager/account/handle/', person)
  const { id } = shop.sql.get<{ id: number }>`select max(id) as id from accounts`!
  shop.sql.run`update accounts set username = 'xiaolin' where id = ${id}`

  /** What a day pays a month, and since which month that is said */
  const paper = new Map<string, { pay: number; said: string }>()
  const payOn = (day: Dayjs) => paper.get(key(day))?.pay ?? 0
  const payBy = (terms: Terms, day: Dayjs) => {
    const since = namedIn(terms).filter((since) => since <= key(day))
    return terms[since.sort().at(-1) ?? '0'] ?? 0
  }
  /** From a day on, people are paid by what was said last. */
  function note(from: string, payFor: (day: Dayjs) => number) {
    const said = now.format('YYYY-MM')
    for (let day = now.subtract(2, 'years'); day.isBefore(now.add(120, 'days')); day = day.add(1, 'day'))
      if (key(day) >= from && payFor(day) !== payOn(day)) paper.set(key(day), { pay: payFor(day), said })
  }
  const wasPaid = () =>
    [...paper].some(([day, { pay, said }]) => pay && said < now.format('YYYY-MM') && day < now.format('YYYY-MM'))

  const done: unknown[] = []
  const end = now.add(1, 'year')
  while (now.isBefore(end)) {
    now = now.add(1 + random(25), 'days')
    const month = now.startOf('month')
    const last = month.subtract(1, 'month')
    const { list } = (await call('manager/account/view/', { id })).salary_data!
    const terms: Terms = Object.fromEntries(
      Object.entries(list).map(([day, pay]) => [day === '0' ? day : key(dayjs.unix(Number(day))), pay]),
    )
    const wanted = { ...terms }
    const some = now.subtract(70 - random(110), 'days').startOf('day')
    const act = pick(['first sum', 'from a day', 'from a day', 'take back'])
    if (act === 'first sum') wanted[0] = 1000 * (1 + random(9))
    if (act === 'from a day' && some.isAfter(entry)) wanted[key(some)] = 1000 * random(9)
    if (act === 'take back' && namedIn(terms).length) delete wanted[pick(namedIn(terms))]
    done.push([key(now), act, wanted])
    await call('manager/account/charge/', { id, salary: wanted })
    // Wages of last month aren't paid yet: a day of it may be named, or taken back. Another sum for
    // what began before is new.
    const eve = last.isAfter(entry) ? last.subtract(1, 'day') : entry
    const named = namedIn(wanted).filter((day) => day >= key(last))
    const open = payBy(wanted, eve) === payOn(eve) ? key(last) : [...named, key(month)].sort()[0]!
    note(wasPaid() ? open : '', (day) => (day.isBefore(entry) ? 0 : payBy(wanted, day)))
    for (const back of [2, 1, 0]) {
      const begun = month.subtract(back, 'months')
      const days = Array.from({ length: begun.daysInMonth() }, (_, day) => begun.add(day, 'days'))
      const sum = days.filter((day) => !day.isAfter(now)).reduce((all, day) => all + payOn(day), 0) / days.length
      const { stats } = await phone('xiaolin').call('my/salary/', { type: 2, day: key(begun) })
      const told = `SEED=${seed}: ${key(begun)} after ${JSON.stringify(done.slice(-4))}`
      expect(stats.base, told).toBeCloseTo(sum, 1)
    }
  }
})
