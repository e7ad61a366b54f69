import { expect, test } from 'vitest'
import { testShop } from '../../testing.ts'
import { jobsAt } from './jobs.ts'

test('a job is kept with its days: hired, promoted, sent to the kitchen, let go, and back again', async () => {
  const { shop, phone } = testShop()
  const { sql } = shop
  const { call } = phone('laoban')
  const begun = shop.now()
  let hour = 0
  /** Each thing happens an hour after the one before it. */
  const then = async (happens: Promise<unknown>) => {
    await happens
    hour++
    shop.now = () => begun + hour * 3600
  }
  const idOf = (position: string) =>
    sql.get<{ id: number }>`select id from departments where name = ${position} and store_id = 1`!.id
  const station = sql.get<{ id: number }>`select id from stalls where name = '凉菜'`!.id

  const file = { name: '小林', phone: '13900000055', pwd: '654321', entry_time: '2020-01-01' }
  await then(call('manager/account/handle/', file))
  const { id } = sql.get<{ id: number }>`select max(id) as id from accounts`!
  await then(call('manager/account/charge/', { id, department_id: idOf('服务员') }))
  await then(call('manager/account/charge/', { id, department_id: idOf('前厅经理') }))
  await then(call('manager/account/charge/', { id, department_id: idOf('前厅经理'), discount: 90 }))
  await then(call('manager/account/charge/', { id, department_id: idOf('厨师'), stall_id: station }))
  await then(call('manager/account/del/', { id }))
  await then(call('manager/account/handle/', { ...file, pwd: '' }))

  const here = { ...shop, staff: { id: 1, store_id: 1 } }
  const at = (hours: number) => {
    const job = jobsAt(here, begun + hours * 3600 + 60).find(({ account_id }) => account_id === id)
    if (!job) return
    const position = sql.get<{ name: string }>`select name from departments where id = ${job.department_id}`?.name
    return job.stall_id === station ? `${position} 凉菜` : (position ?? '')
  }
  expect([-1, 0, 1, 2, 3, 4, 5, 6].map(at)).toEqual([
    undefined,
    '服务员',
    '服务员',
    '前厅经理',
    '前厅经理',
    '厨师 凉菜',
    undefined,
    '',
  ])
})
