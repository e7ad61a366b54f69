/*
 * Tests how places turn into bonuses, then follows contests and dish bonuses from their making to
 * the pay they bring. The first test calls `winners` with bare figures; the others act through the
 * same calls that staff make, on a fresh test shop. The contest test moves the shop's clock
 * forward by hand, so its steps depend on their order: contests are made before their days, sales
 * fall within them, and ending comes after.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { testShop } from '../../testing.ts'
import { reverseCheckout } from '../payments/settlement.ts'
import { endContests } from './ending.ts'
import { winners, type Standing } from './standings.ts'

/** Tomorrow at noon, when nobody has sold anything yet, and days after that. */
const noon = (later = 0) =>
  dayjs()
    .add(1 + later, 'day')
    .startOf('day')
    .add(12, 'hours')
const day = (later: number) => noon(later).format('YYYY-MM-DD')

test('places and their bonuses', () => {
  // The index serves as the person's id. The cast is needed because only the fields that matter
  // for placing are filled in, with `figure` also standing for `qualifies`.
  const standing = (figures: number[]) => figures.map((figure, id) => ({ id, figure, qualifies: figure }) as Standing)
  // With 30, 30, 10 and bonuses 100, 50, 20, the first two pool places 1 and 2: 150 / 2 = 75 each,
  // and the next person is third. With 30, 20, 20, 20 and bonuses 100, 60, three people hold
  // places 2 to 4, of which only place 2 brings anything: 60 / 3 = 20 each.
  const cases: [
    figures: number[],
    bonuses: number[],
    line: number,
    won: [id: number, place: number, bonus: number][],
  ][] = [
    [
      [30, 20, 10],
      [100, 50],
      0,
      [
        [0, 1, 100],
        [1, 2, 50],
      ],
    ],
    // Equals share their places and what these bring.
    [
      [30, 30, 10],
      [100, 50, 20],
      0,
      [
        [0, 1, 75],
        [1, 1, 75],
        [2, 3, 20],
      ],
    ],
    [
      [30, 20, 20, 20],
      [100, 60],
      0,
      [
        [0, 1, 100],
        [1, 2, 20],
        [2, 2, 20],
        [3, 2, 20],
      ],
    ],
    // Below the start line a place brings nothing, and nobody else moves up; nothing done is nothing won.
    [[30, 20], [100, 50], 25, [[0, 1, 100]]],
    [[0, 0], [100], 0, []],
  ]
  for (const [figures, bonuses, line, won] of cases)
    expect(
      winners(standing(figures), bonuses, line).map(({ person, place, bonus }) => [person.id, place, bonus]),
    ).toEqual(won)
})

test('a contest is made, people sell, it ends once the last bill is closed, and the prizes stand on their pay', async () => {
  const base = testShop()
  const { shop, phone } = base
  // `noon(-1)` is today at noon. Both contests start later than that, so they can still be made
  // and paired.
  shop.now = () => noon(-1).unix()
  // So each table's business is whose who opens it.
  shop.sql.run`delete from served_tables`
  const [head, waiter, other] = ['dianzhang', 'fuwuyuan', 'huangli'].map((name) => phone(name))
  const contest = { activity_type: 0, department: 0, race_type: 0, award: [{ bonus: '300', prize: '' }] }
  const make = (change: object) =>
    head!.call('admin/incentive/handle/', { ...contest, start_date: day(0), end_date: day(0), ...change })
  await expect(make({ race_type: 3 })).rejects.toThrow('不能比拼')
  await expect(waiter!.call('admin/incentive/handle/', contest)).rejects.toThrow('没有此权限')
  await make({})
  // The duel gets the day after the board contest, so that sales for one do not count in the
  // other.
  await make({ activity_type: 1, start_date: day(1), end_date: day(1), award: [{ bonus: '50', prize: '' }] })

  const duel = (await head!.call('admin/incentive/index/', { activity_type: 1 })).future[0]!
  const pair = (...employee: number[]) => head!.call('admin/incentive/pk/', { id: duel.id, employee })
  await expect(pair(waiter!.id, phone('chushi').id)).rejects.toThrow('只能选择参与部门')
  await pair(waiter!.id, other!.id)
  // The same two in reverse order are still the same pair.
  await expect(pair(other!.id, waiter!.id)).rejects.toThrow('已在同一组')

  // The clock now stands within the board contest's only day.
  shop.now = () => noon().unix()
  const sell = async (seller: string, table: string, dishes: Record<string, number>) => {
    const order = await checkoutTable({ base, seller, table })
    await order.order(dishes)
    return order
  }
  const first = await sell('fuwuyuan', 'A05', { 宫保鸡丁: 1 })
  await first.pay(customer.pays)
  await first.checkout()
  // This bill stays open on purpose: it already counts in the ranking, yet has to hold up the end
  // of the contest.
  const late = await sell('huangli', 'A06', { 宫保鸡丁: 1, 可乐: 1 })
  const [mine] = (await waiter!.call('incentive/', { activity_type: 0 })).my
  // The other waitress leads with 48, as her result shows later, so 42 for the one dish sold here
  // leaves a gap of 6.
  expect(mine!.ranking).toEqual({ ranking: 2, status: 0, diff: 6 })
  await expect(head!.call('admin/incentive/del/', { id: mine!.id })).rejects.toThrow('活动已开始')

  const pay = async (person: typeof head) =>
    (await person!.call('salary/', { month: noon().format('YYYYMM') })).list.flat()
  // The contest's day is over, but A06 has not paid, so this first attempt to end it must award
  // nothing.
  shop.now = () => noon(1).unix()
  shop.transaction(() => endContests(shop))
  expect(await pay(other)).not.toContainEqual({ subject: '排行奖励', sum: 300 })
  // `winner` is null while the places are open, then 1 for who won and 0 for who did not.
  const resultOf = async (person: typeof head) =>
    (await person!.call('incentive/result/', { activity_type: 0 })).data.map(({ bonus, winner }) => [bonus, winner])
  expect([await resultOf(waiter), await resultOf(other)]).toEqual([[[0, null]], [[0, null]]])
  expect((await waiter!.call('incentive/view/', { id: mine!.id })).waits_for).toEqual(['A06结账'])
  await late.pay(customer.pays)
  await late.checkout()
  // Ending has to bear repetition: after two runs the bonus must still be 300, not 600.
  for (let twice = 0; twice < 2; twice++) shop.transaction(() => endContests(shop))
  expect(await pay(other)).toContainEqual({ subject: '排行奖励', sum: 300 })
  expect((await other!.call('incentive/result/', { activity_type: 0 })).data).toMatchObject([
    { bonus: 300, score: 48, winner: 1 },
  ])
  // The same call gave null before the last bill was closed; 0 now tells that the contest is
  // decided.
  expect(await resultOf(waiter)).toEqual([[0, 0]])

  // The duel runs on the next day. Whoever else sells something has no place in it; nobody of the pair does, nobody wins.
  const others = await sell('heting', 'A09', { 宫保鸡丁: 1 })
  await others.pay(customer.pays)
  await others.checkout()
  const [pk] = (await waiter!.call('incentive/', { activity_type: 1 })).my
  expect(pk).not.toHaveProperty('ranking')
  // The duel's day has passed as well, with the only sale made by somebody outside the pair.
  shop.now = () => noon(2).unix()
  shop.transaction(() => endContests(shop))
  expect((await waiter!.call('incentive/pklist/', { id: duel.id })).list).toMatchObject([{ winner: 0 }])
  expect(await pay(waiter)).not.toContainEqual(expect.objectContaining({ subject: 'PK奖励' }))
})

test('a dish with a bonus pays who sold it, for as long as it stays sold', async () => {
  const base = testShop()
  const [head, waiter] = ['dianzhang', 'fuwuyuan'].map((name) => base.phone(name))
  const table = await checkoutTable({ base, seller: 'fuwuyuan' })
  const dish = table.cart({ 宫保鸡丁: 1 })[0]!.id
  // An empty start date is accepted, while an empty end date is refused just below.
  const boards = { data: [{ dishes_id: dish, sum: 2.5 }], start_date: '', end_date: `${day(3)} 15:30:00` }
  await expect(head!.call('admin/sales/bonus/', { ...boards, end_date: '' })).rejects.toThrow('请选择结束日期')
  await head!.call('admin/sales/bonus/', boards)
  // The dish already has a bonus running, so the same request cannot be made a second time.
  await expect(head!.call('admin/sales/bonus/', boards)).rejects.toThrow('已有销售活动')
  const [board] = (await waiter!.call('admin/sales/index/', { type: 0 })).data
  await table.order({ 宫保鸡丁: 3, 可乐: 1 })
  await table.pay(customer.pays)
  await table.checkout()
  const sold = async () => (await head!.call('admin/sales/list/', { id: board!.id })).data
  // Three portions at 2.5 each make 7.5; the cola in the same order carries no bonus and adds
  // nothing.
  const row = { id: waiter!.id, employee_name: '王小芳', step_val: 3, SUM: 7.5 }
  expect(await sold()).toEqual([row])
  expect(await waiter!.call('my/sales/', { activity_id: board!.id })).toMatchObject({ total: 1 })
  // A colleague who got a part of it keeps that, whatever becomes of the bill; what was sold is counted once.
  const cook = base.phone('chushi')
  const [reward] = (await waiter!.call('my/sales/', { activity_id: board!.id })).data
  // Hands 2.5 of the 7.5 to the cook, which leaves the waitress 5.
  await waiter!.call('my/dividends/allocate/', { id: reward!.id, to: [{ employee_id: cook.id, sum: 2.5 }] })
  expect(await sold()).toEqual([row])
  // Reopening the bill takes the sale off the list, and the next checkout has to bring it back
  // once, with the same 3 portions and 7.5.
  reverseCheckout({ ...base.shop, staff: { id: 1, store_id: 1 } }, table.order_id)
  expect(await sold()).toEqual([])
  await table.checkout()
  expect(await sold()).toEqual([row])
  // The shares survive the reversal and the second checkout: 5 and 2.5 still add up to the 7.5
  // sold.
  const awards = await Promise.all([waiter!, cook].map((person) => person.call('my/salary/', {})))
  expect(awards.map(({ sales }) => sales.dividends)).toEqual([5, 2.5])
  // One that never began leaves no trace.
  await head!.call('admin/sales/bonus/', {
    ...boards,
    data: [{ dishes_id: table.cart({ 可乐: 1 })[0]!.id, sum: 1 }],
    start_date: `${day(2)} 00:00:00`,
  })
  const [later] = (await waiter!.call('admin/sales/index/', { type: 1 })).data
  // Both are stopped together, to show the difference: the one that had begun stays listed with
  // its sales, the one still to come disappears.
  await head!.call('admin/sales/disable/', { id: [board!.id, later!.id] })
  expect((await waiter!.call('admin/sales/index/', { type: -1 })).data).toMatchObject([{ id: board!.id }])
  expect(await sold()).toEqual([row])
})
