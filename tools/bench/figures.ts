import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import dayjs from 'dayjs'
import { seed } from '../../server/db/seed/index.ts'
import { openShop, type Shop } from '../../server/shop/shop.ts'
import { testShop } from '../../server/testing.ts'
import { cpuTime } from './cpu-time.ts'

const lines = 1_000_000
const years = 3

/** How long the server works on the figures of a month and of a year, in a shop with a million order lines of three years. */
export async function figures() {
  const folder = mkdtempSync(join(tmpdir(), 'figures-'))
  const file = join(folder, 'shop.db')
  const before = openShop(file, [])
  seed(before, '')
  repeatHistory(before)
  before.close()

  const { shop, phone } = testShop(file)
  const { call } = phone('laoban')
  const ago = (unit: 'month' | 'year') => dayjs().subtract(1, unit)
  const month = { type: 2, day: ago('month').format('YYYY-MM-DD') }
  const year = { type: 3, day: ago('year').format('YYYY-MM-DD') }
  const days = (unit: 'month' | 'year') => ({
    start: ago(unit).startOf(unit).format('YYYY-MM-DD'),
    end: ago(unit).endOf(unit).format('YYYY-MM-DD'),
  })

  const table: Record<string, object> = {}
  for (const path of ['index', 'income', 'member', 'table', 'sales', 'stalls', 'refund'] as const) {
    const ask = (period: object) => cpuTime(() => call(`finance/statistics/${path}/`, period as typeof month))
    table[`finance/statistics/${path}/, ms`] = { month: await ask(month), year: await ask(year) }
  }
  const list = (unit: 'month' | 'year') => cpuTime(() => call('order/', { time: 3, ...days(unit) }))
  table['order/, ms'] = { month: await list('month'), year: await list('year') }
  shop.close()
  rmSync(folder, { recursive: true })
  return table
}

/** The year of the demo shop again and again, until there are enough order lines. */
function repeatHistory({ sql, transaction }: Shop) {
  const { count } = sql.get<{ count: number }>`select count(*) as count from order_lines`!
  transaction(() => {
    sql.run`
      create temp table copies as
      with recursive numbers (n) as (select 1 union all select n + 1 from numbers where n < ${Math.ceil(lines / count)})
      select n * 1000000 as ahead, n % ${years} * 364 * 86400 + n * 60 as ago from numbers`
    sql.run`create temp table past as select id from orders where close_time is not null and type = 2`
    sql.run`
      insert into orders (id, order_sn, store_id, type, table_id, people, employee_id, member_id, server_id, create_time,
        start_time, settle_time, close_time)
      select id + ahead, order_sn || ahead, store_id, type, table_id, people, employee_id, member_id, server_id,
        create_time - ago, start_time - ago, settle_time - ago, close_time - ago
      from orders join copies where id in past`
    sql.run`
      insert into order_lines (id, order_id, dish_id, name, quantity, price, vip_price, status, gift, employee_id,
        create_time, stall_id, cost)
      select id + ahead, order_id + ahead, dish_id, name, quantity, price, vip_price, status, gift, employee_id,
        create_time - ago, stall_id, cost
      from order_lines join copies where order_id in past`
    sql.run`
      insert into payments (order_id, type, amount, status, employee_id, create_time, done_time, wallet, gift)
      select order_id + ahead, type, amount, status, employee_id, create_time - ago, done_time - ago, wallet, gift
      from payments join copies where order_id in past`
    sql.run`
      insert into abnormal_lines (line_id, kind, remark, employee_id, create_time)
      select line_id + ahead, kind, remark, employee_id, create_time - ago
      from abnormal_lines join copies where line_id in (select id from order_lines where order_id in past)`
  })
}
