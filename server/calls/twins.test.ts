import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { testShop } from '../testing.ts'

test('what is asked under a path of its own is answered as its neighbour answers it', async () => {
  const { shop, phone } = testShop()
  const { sql } = shop
  const [owner, waiter] = [phone('laoban'), phone('fuwuyuan')]
  const today = dayjs()
  const tomorrow = today.add(1, 'day').format('YYYY-MM-DD')
  await owner.call('admin/incentive/handle/', {
    activity_type: 1,
    department: 0,
    race_type: 0,
    award: [{ bonus: '100' }],
    start_date: tomorrow,
    end_date: tomorrow,
  })
  const contest = sql.get<{ id: number }>`select max(id) as id from contests`!
  await owner.call('admin/incentive/pk/', { ...contest, employee: [waiter.id, phone('huangli').id] })
  const { list: pairs, data } = await waiter.call('incentive/pklist/', contest)
  const month = { start: today.startOf('month').format('YYYY-MM-DD'), end: today.endOf('month').format('YYYY-MM-DD') }

  const cases: [answer: unknown, neighbour: unknown][] = [
    [await waiter.call('my/list/', {}), await waiter.call('salary/', {})],
    [await waiter.call('my/points/', {}), (await waiter.call('points/person/', { employee_id: waiter.id })).points],
    [await waiter.call('manager/rules/index/', {}), await waiter.call('rules/', {})],
    [await waiter.call('incentive/base/', contest), data],
    [await waiter.call('incentive/pkview/', { id: pairs[0]!.id }), pairs[0]],
    [
      await owner.call('manager/statistics/income/', { type: 2 }),
      await owner.call('manager/statistics/filters/', month),
    ],
    [
      await owner.call('manager/authorization/discount/', {}),
      await owner.call('manager/authorization/index/', { type: '3' }),
    ],
  ]
  for (const [answer, neighbour] of cases) expect(answer).toEqual(neighbour)

  const order_sn = await phone('shouyin').call('pay/recharge/', { user_id: 1, sum: 100 })
  expect(sql.get`select type from orders where order_sn = ${order_sn}`).toEqual({ type: 1 })

  for (const content of ['每周一课', '每月一考']) await owner.call('manager/mentor/clausehandle/', { type: 0, content })
  const [[clause, ...others]] = await owner.call('manager/mentor/clause/', {})
  expect(await phone('laoban', 2).ask('manager/mentor/clausedel/', { id: clause!.id })).toMatchObject({ code: 1 })
  await owner.call('manager/mentor/clausedel/', { id: clause!.id })
  expect((await owner.call('manager/mentor/clause/', {}))[0]).toEqual(others)
})
