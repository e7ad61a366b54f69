import { expect, test } from 'vitest'
import { contestType, departmentType, raceType } from '#contract/codes.ts'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { quietMonth } from '../../testing/month.ts'
import { endContests } from './ending.ts'

/** Contests of one day, 20 April, in a shop where nobody has sold anything yet. */
function contests() {
  const base = quietMonth()
  const { shop, phone, owner } = base
  const make = async (contest: { activity_type: 0 | 1; department: 0 | 1; race_type: 0 | 3 }) => {
    const award = [{ bonus: '800', prize: '' }]
    const days = { start_date: '2027-04-20', end_date: '2027-04-20' }
    await owner.call('admin/incentive/handle/', { ...contest, ...days, award })
    return shop.sql.get<{ id: number }>`select max(id) as id from contests`!.id
  }
  const pair = (id: number, ...people: string[]) =>
    owner.call('admin/incentive/pk/', { id, employee: people.map((name) => phone(name).id) })
  const ends = () => shop.transaction(() => endContests(shop))
  return { ...base, make, pair, ends }
}

test('where guests pay first, the waitress who serves them gets a bonus once, and a contest waits until they have left', async () => {
  const base = contests()
  const { shop, phone, owner, comes, make, ends } = base
  const [opener, waitress] = [phone('fuwuyuan'), phone('huangli')]
  shop.sql.run`update stores set payment_scheme = 1`
  shop.sql.run`insert into served_tables select id, ${waitress.id} from tables where store_id = 1 and name = 'A06'`
  const id = await make({
    activity_type: contestType.board,
    department: departmentType.hall,
    race_type: raceType.business,
  })
  const sit = (table: string) => checkoutTable({ base, seller: 'fuwuyuan', table })
  const eat = async ({ cashier, order_sn, cart, pay }: Awaited<ReturnType<typeof sit>>, dish: string) => {
    await cashier.call('order/draft/', { order_sn, dishes: cart({ [dish]: 1 }) })
    await pay(customer.pays)
  }

  comes('2027-04-20 23:30')
  const [own, served] = [await sit('A05'), await sit('A06')]
  await owner.call('admin/sales/bonus/', {
    data: served.cart({ 宫保鸡丁: 1, 麻婆豆腐: 1 }).map(({ id }) => ({ dishes_id: id, sum: 2 })),
    start_date: '',
    end_date: '2027-04-30',
  })
  await eat(own, '清蒸鲈鱼')
  await eat(served, '宫保鸡丁')
  await own.cashier.call('table/clear/', { id: own.id, unserved: 1 })
  comes('2027-04-21 00:01')
  ends()
  expect((await opener.call('incentive/view/', { id })).waits_for).toEqual(['A06清台'])
  await eat(served, '麻婆豆腐')
  await eat(served, '可乐')
  await served.cashier.call('table/clear/', { id: served.id, unserved: 3 })
  ends()
  const earned = shop.sql.all`
    select holder_id as id, sum(sum) / 100 as sum, ranking from earnings where kind in (4, 6) group by holder_id, ranking`
  expect(earned).toEqual([
    { id: waitress.id, sum: 4, ranking: null },
    { id: waitress.id, sum: 800, ranking: 1 },
  ])
})

test('cooks of one station are no pair, and who reaches the same as the other has neither won nor lost', async () => {
  const base = contests()
  const { phone, idOf, comes, serve, make, pair, ends } = base
  const stations = { chushi: '热菜', gaofeng: '热菜', majun: '凉菜' }
  for (const [cook, station] of Object.entries(stations))
    await base.owner.call('manager/account/charge/', {
      id: phone(cook).id,
      department_id: idOf('departments', '厨师'),
      stall_id: idOf('stalls', station),
    })
  const kitchen = await make({
    activity_type: contestType.duels,
    department: departmentType.kitchen,
    race_type: raceType.margin,
  })
  await expect(pair(kitchen, 'chushi', 'gaofeng')).rejects.toThrow('同一档口成绩相同，请选择其他档口的员工')
  await pair(kitchen, 'chushi', 'majun')

  const hall = await make({
    activity_type: contestType.duels,
    department: departmentType.hall,
    race_type: raceType.business,
  })
  await pair(hall, 'fuwuyuan', 'huangli')
  await pair(hall, 'fuwuyuan', 'heting')
  await pair(hall, 'huangli', 'jingli')
  comes('2027-04-20 12:00')
  await serve({ 宫保鸡丁: 1 })
  await serve({ 宫保鸡丁: 1 }, 'huangli')
  await serve({ 清蒸鲈鱼: 1 }, 'jingli')
  comes('2027-04-21 00:01')
  ends()
  const results = ['fuwuyuan', 'huangli', 'heting'].map(async (name) => {
    const { data } = await phone(name).call('incentive/result/', { activity_type: contestType.duels })
    return data.map(({ bonus, winner, tied }) => ({ bonus, winner, tied }))
  })
  expect(await Promise.all(results)).toEqual([
    [{ bonus: 1200, winner: 1, tied: false }],
    [{ bonus: 400, winner: 1, tied: true }],
    [{ bonus: 0, winner: 0, tied: false }],
  ])
})
