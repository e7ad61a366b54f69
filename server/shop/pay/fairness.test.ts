/*
 * Has a cook paid per portion make one ordinary dish and many that cost next to nothing, and
 * checks that the price caps the pay.
 */
import { expect, test } from 'vitest'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { quietMonth, yuan } from '../../testing/month.ts'
import { keepJobs } from '../people/jobs.ts'

test('paid by the piece, a dish brings a cook no more than its price', async () => {
  const base = quietMonth()
  const { shop, phone, idOf, agree, earned } = base
  const [station, cook] = [idOf('stalls', '热菜'), phone('chushi').id]
  shop.sql.run`update dishes set stall_id = ${station} where name in ('宫保鸡丁', '可乐')`
  shop.sql.run`update staff set stall_id = ${station} where account_id = ${cook}`
  // Claims go by the jobs held when the guests sat down, so the station must be in place before
  // the meal starts.
  keepJobs(shop)
  await agree({ stall_id: station, stall_rules: { [cook]: 100 }, type: 1, rules: { 0: yuan(1.2) } })
  const meal = await checkoutTable({ base })
  // The 50 colas come to 50 fen, so at 120 fen a portion floor(50 * 100 / 120) = 41 hundredths
  // count instead of 5000.
  shop.sql.run`update dishes set selling_price = 1, vip_price = 1 where name = '可乐'`
  await meal.order({ 宫保鸡丁: 1, 可乐: 50 })
  await meal.pay(customer.pays)
  await meal.checkout()
  // 50 colas for a fen each
  expect(await earned('chushi')).toBe(1.2 + 0.49)
})
