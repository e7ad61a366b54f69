/*
 * Follows a waitress and a cook through three April meals, with their rules changing in between,
 * and a bill paid in May. It compares the target, which shows what the closest rule has counted,
 * with the pay pages, which show all the work behind the dividends. Each meal adds to the same
 * month, so the order of steps matters.
 */
import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { percent, quietMonth, yuan } from '../../testing/month.ts'
import { keepJobs } from '../people/jobs.ts'

test('each dish counts once, in the month that has its dividends, whatever rules take each other’s place', async () => {
  const base = quietMonth()
  const { shop, phone, idOf, agree, serve, comes } = base
  const [waitress, cook] = [phone('fuwuyuan'), phone('chushi')]
  const station = idOf('stalls', '热菜')
  // Only this dish belongs to the station, so a station's rule counts 42 of a meal where the whole
  // store's counts 68.
  shop.sql.run`update dishes set stall_id = iif(name = '宫保鸡丁', ${station}, null) where store_id = 1`
  shop.sql.run`update staff set stall_id = null where store_id = 1`
  keepJobs(shop)
  /** What their dividends of a month were earned on, and what the whole year was */
  const work = async ({ call }: typeof cook, month: string) => {
    const { order } = await call('my/salary/', { type: 2, day: `${month}-01` })
    return [order!.income, (await call('salary/', { month: month.replace('-', '') })).total]
  }
  const target = async ({ call }: typeof cook, kind: { rule_type: 0 } | { allocated: 0 }) => {
    const { sum, aim, order_num } = await call('my/dividends/', { period: 1, ...kind })
    return [sum.sum_order, aim, order_num]
  }

  const [waiters, cooks] = [
    { department_id: idOf('departments', '服务员') },
    { department_id: idOf('departments', '厨师'), is_global: 1 },
  ] as const
  await agree({ ...waiters, rules: { 100: percent(10) } })
  await agree({ ...cooks, rules: { 100: percent(1) } })
  await serve({ 宫保鸡丁: 2, 麻婆豆腐: 1 })
  const targets = async () => [await target(waitress, { rule_type: 0 }), await target(cook, { allocated: 0 })]
  expect(await targets()).toEqual([
    [110, 100, 1],
    [110, 100, 1],
  ])

  // Cooks are paid by the dish from now on, and one of them soon by what his station makes, too.
  await agree({ ...waiters, rules: { 200: percent(10) } })
  // A rule that counts dishes doesn't take over the amounts from before: the cook starts again
  // with the 2 portions of the next meal, while the waitress goes on from 110 to 178.
  await agree({ ...cooks, type: 1, rules: { 3: yuan(1) } })
  await serve({ 宫保鸡丁: 1, 麻婆豆腐: 1 })
  expect(await targets()).toEqual([
    [178, 200, 2],
    [2, 3, 2],
  ])
  shop.sql.run`update staff set stall_id = ${station} where account_id = ${cook.id}`
  keepJobs(shop)
  // The station's rule is closer than the whole store's, so its 50 becomes the cook's target,
  // though the rule by the dish still runs. The orders stay at 3, as they are counted over all his
  // rules.
  await agree({ stall_id: station, stall_rules: { [cook.id]: 100 }, rules: { 50: percent(10) } })
  await serve({ 宫保鸡丁: 1, 麻婆豆腐: 1 })
  expect(await targets()).toEqual([
    [246, 200, 3],
    [42, 50, 3],
  ])
  // 110 + 68 + 68: of the third meal two of the cook's rules counted 68 and 42, and only the
  // larger stands.
  const april = [246, 246]
  expect([await work(waitress, '2027-04'), await work(cook, '2027-04')]).toEqual([april, april])

  // A bill of April is paid once April's wages are: it is May's.
  comes('2027-04-30 22:00')
  const late = await checkoutTable({ base, seller: 'fuwuyuan' })
  await late.order({ 宫保鸡丁: 1 })
  comes('2027-05-03 12:00')
  await late.pay(customer.pays)
  await late.checkout()
  for (const person of [waitress, cook])
    expect([await work(person, '2027-04'), await work(person, '2027-05')]).toEqual([
      [246, 288],
      [42, 288],
    ])
})
