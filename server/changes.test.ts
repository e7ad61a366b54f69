import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { billColors } from '#contract/codes.ts'
import type { Path } from '#contract/index.ts'
import { handlers } from './calls/index.ts'
import { testShop } from './testing.ts'

test('a form in which nothing was changed leaves every record as it is', async () => {
  const { shop, phone } = testShop()
  const { sql } = shop
  const owner = phone('laoban')
  const start_date = dayjs().add(3, 'days').format('YYYY-MM-DD')
  const contest = { activity_type: 0, department: 0, race_type: 0, start_line: '99.5', start_date } as const
  await owner.call('admin/incentive/handle/', { ...contest, end_date: start_date, award: [{ bonus: '500' }] })
  await owner.call('manager/charge/handle/', { name: '周总', mobile: '13900001111', limits: '5000', status: 0 })
  await owner.call('finance/billscategory/handle/', { name: '停车', color: billColors[1], type: 1, bill_type: -1 })
  await owner.call('manager/mentor/clausehandle/', { type: 0, content: '尊敬师傅' })
  await owner.call('manager/pointsrules/explain/', { content: '<p>按制度加减分</p>' })
  const target = [{ month: dayjs().format('YYYYMM'), target_sum: '8000.5', target_num: 3 }]
  const waitress = phone('fuwuyuan').id
  await owner.call('manager/employee/target/', { employee_id: waitress, target })
  const salary = { 0: '4200', [dayjs().add(2, 'month').format('YYYY-MM-01')]: '4500.5' }
  await owner.call('manager/account/charge/', { id: waitress, salary, was: {} })
  const { now } = shop
  shop.now = () => now() + 60
  const rule = { is_global: 0, type: 0, rules: { 3000: { bonus: '5.5', ratio: '1' } } } as const
  await owner.call('admin/performance/handle/', { ...rule, employee_id: [waitress] })

  const tables = sql.all<{ name: string }>`
    select name from sqlite_master where type = 'table' and name not in ('answers', 'sqlite_sequence')`
  const all = () => tables.map(({ name }) => [name, sql.all([`select * from "${name}"`] as never).map(plain)])
  const before = all()
  const saving = Object.entries(handlers).filter(([, { held }]) => held)
  for (const [path] of saving) {
    let saved = 0
    for (let id = 1; id < 70; id++) {
      const reply = await owner.ask(
        path as Path,
        { [path.startsWith('admin/access/') ? 'department_id' : 'id']: id, was: {} } as never,
      )
      if (reply.code === 0) saved++
    }
    expect([path, saved > 0, all()]).toEqual([path, true, before])
  }
})

/** Texts of JSON say the same in any order, and with or without what is empty. */
function read(value: unknown): unknown {
  if (typeof value === 'string' && /^[{[]/.test(value)) return JSON.parse(value, (_name, held) => read(held))
  return value === '' || value === 0 || (Array.isArray(value) && !value.length) ? undefined : value
}
const plain = (row: unknown) => Object.entries(row as object).map(([name, value]) => [name, read(value)])
