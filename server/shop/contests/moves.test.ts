import { expect, test } from 'vitest'
import { contestType, departmentType, raceType } from '#contract/codes.ts'
import { checkoutTable, customer } from '../../testing/checkout.ts'
import { quietMonth } from '../../testing/month.ts'
import { keepJobs } from '../people/jobs.ts'
import { endContests } from './ending.ts'

test('whoever leaves or moves after the last day has won what they won, and who comes to a station shares in nothing of before', async () => {
  const base = quietMonth()
  const { shop, phone, owner, idOf, serve, comes } = base
  const { sql } = shop
  const [hot, cold] = [idOf('stalls', '热菜'), idOf('stalls', '凉菜')]
  const [seller, other, cook, newcomer, chef] = ['fuwuyuan', 'huangli', 'chushi', 'gaofeng', 'majun'].map(
    (name) => phone(name).id,
  ) as [number, number, number, number, number]
  sql.run`
    update dishes set gross_profit = iif(name = '宫保鸡丁', 2000, 1600),
      stall_id = case name when '宫保鸡丁' then ${hot} when '麻婆豆腐' then ${cold} end`
  sql.run`
    update staff set stall_id = case account_id when ${cook} then ${hot} when ${chef} then ${cold} end where store_id = 1`
  keepJobs(shop)
  const becomes = (id: number, position: string, stall_id?: number) =>
    owner.call('manager/account/charge/', { id, department_id: idOf('departments', position), stall_id })

  const promise = (activity_type: 0 | 1, department: 0 | 1, race_type: 0 | 3, bonus: string) =>
    owner.call('admin/incentive/handle/', {
      ...{ activity_type, department, race_type, start_line: '1', award: [{ bonus, prize: '' }] },
      ...{ start_date: '2027-05-16', end_date: '2027-05-31' },
    })
  await promise(contestType.board, departmentType.hall, raceType.business, '300')
  await promise(contestType.duels, departmentType.hall, raceType.business, '50')
  await promise(contestType.board, departmentType.kitchen, raceType.margin, '200')
  const [duel] = (await owner.call('admin/incentive/index/', { activity_type: contestType.duels })).future
  await owner.call('admin/incentive/pk/', { id: duel!.id, employee: [seller, other] })
  sql.run`insert into targets (store_id, employee_id, month, target_sum, target_num)
    select 1, value, '202705', 100000, 100 from json_each(${JSON.stringify([seller, cook, chef, newcomer])})`
  const reached = async () =>
    Object.fromEntries(
      await Promise.all(
        [seller, cook, chef, newcomer].map(async (employee_id) => [
          employee_id,
          (await owner.call('manager/employee/viewtarget/', { employee_id, month: '202705' })).finished.sum,
        ]),
      ),
    )

  comes('2027-05-20 12:00')
  await serve({ 宫保鸡丁: 3, 麻婆豆腐: 2 })
  await serve({ 宫保鸡丁: 1 }, 'huangli')
  // From the cold dishes to the hot ones, half an hour before the end
  comes('2027-05-31 21:00')
  const forgotten = await checkoutTable({ base, seller: 'huangli', table: 'A05' })
  await forgotten.order({ 宫保鸡丁: 1 })
  comes('2027-05-31 23:30')
  await becomes(newcomer, '厨师', hot)
  await becomes(chef, '厨师', hot)
  const may = { [seller]: 126 + 52, [cook]: 5 * 42, [chef]: 52, [newcomer]: 0 }
  expect(await reached()).toEqual(may)

  comes('2027-06-01 00:30')
  await becomes(seller, '厨师')
  await owner.call('manager/account/del/', { id: cook })
  await forgotten.pay(customer.pays)
  await forgotten.checkout()
  shop.transaction(() => endContests(shop))
  const prizes = sql.all<{ name: string; sum: number }>`
    select name, sum(sum) / 100 as sum from earnings join accounts on accounts.id = holder_id
    where ranking is not null group by name order by sum`
  expect(prizes).toEqual([
    { name: '孙磊', sum: 200 },
    { name: '王小芳', sum: 350 },
  ])
  expect(await reached()).toEqual(may)

  // Wages stand where somebody worked as the month ended.
  const departments = async (month: string) => {
    const wages = await Promise.all(
      ([0, 1] as const).map((department) => owner.call('admin/salary/index/', { month, type: '', department })),
    )
    return wages.map(({ data }) => data.data.filter(({ id }) => [seller, cook].includes(id)).map(({ id }) => id))
  }
  expect([await departments('202705'), await departments('202706')]).toEqual([
    [[seller], [cook]],
    [[], [seller, cook]],
  ])
})
