/*
 * Builds a shop with years of history in a temporary file and times the calls that look back over
 * it. The periods are fixed when the module loads, and a list says which user asks what and how
 * many milliseconds it may take. The file is seeded, multiplied by repeatHistory and opened again
 * as a test shop; then each body is sent in turn and gets a row of its own.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import dayjs from 'dayjs'
import type { BodyOf, Calls, Path } from '#contract/index.ts'
import { seed } from '../../server/db/seed/index.ts'
import { listeners } from '../../server/listeners.ts'
import { openShop } from '../../server/shop/shop.ts'
import { testShop } from '../../server/testing.ts'
import { cpuTime } from './cpu-time.ts'
import { repeatHistory } from './history.ts'

/**
 * Ties each path to bodies of its own type in the contract; paths may be left out, and a path with
 * several bodies is timed once for each.
 */
type Asked = { [P in Path]?: BodyOf<Calls[P]>[] }

const day = (date: dayjs.Dayjs) => date.format('YYYY-MM-DD')
const lastMonth = dayjs().subtract(1, 'month')
const lastYear = dayjs().subtract(1, 'year')
/**
 * Whole calendar periods that are over: a run in the middle of March asks for all of February, and
 * for January to December of the year before.
 */
const month = { start: day(lastMonth.startOf('month')), end: day(lastMonth.endOf('month')) }
const year = { start: day(lastYear.startOf('year')), end: day(lastYear.endOf('year')) }
const ever = { start: '2011-10-01', end: '2099-12-31' }

const figures = (period: { type: 2 | 3; day: string }): Asked => ({
  'finance/statistics/index/': [period],
  'finance/statistics/income/': [period],
  'finance/statistics/member/': [period],
  'finance/statistics/table/': [period],
  'finance/statistics/sales/': [period],
  'finance/statistics/stalls/': [period],
  'finance/statistics/refund/': [period],
})

/** What pages ask that looks back, and how long the server may work on it, in ms: meanwhile all other phones wait. */
const pages: { user: string; goal: number; asked: Asked }[] = [
  {
    user: 'laoban',
    goal: 50,
    asked: {
      'kitchen/dishes/index/': [{}, { key: '鱼' }, { pagesize: 50 }],
      'front/product/index/': [{}],
      'kitchen/dishes/logs/': [{ id: 1 }],
      'manager/mentor/data/': [{ date: 0 }, { date: 2 }],
      'manager/referrals/index/': [{ type: 0, period: 1 }],
      'manager/sms/index/': [{}],
      'manager/statistics/users/': [{}],
      'member/': [{}, { phone: '4321' }, { phone: '雅琴' }],
      'member/last/': [{ min: 10, max: 29 }, { min: 60 }],
      'member/view/': [{ id: 4711 }],
      'finance/bills/incentive/': [month],
      'admin/incentive/ranking/': [{}],
      'incentive/view/': [{ id: 1 }],
      ...figures({ type: 2, day: month.start }),
      'order/': [{ time: 3, ...month }],
    },
  },
  {
    user: 'laoban',
    goal: 200,
    asked: {
      // These tell of the year too, whatever month they are asked for.
      'finance/salary/performance/': [month],
      'admin/salary/index/': [{ department: 0 }],
      'manager/statistics/profit/': [year],
      'my/abnormal/': [{ ...ever, employee_id: 0, allocated: 0 }],
      ...figures({ type: 3, day: year.start }),
      'order/': [{ time: 3, ...year }],
    },
  },
  { user: 'laoban', goal: Infinity, asked: { 'order/': [{ time: 3, ...ever }] } },
  { user: 'chushizhang', goal: 50, asked: { 'employee/mentor/share/': [{ mentee_id: 7 }] } },
  { user: 'chushi', goal: 50, asked: { 'my/salary/': [{ type: 2 }], 'my/dividends/': [month] } },
  { user: 'chushi', goal: 200, asked: { 'salary/': [{}], 'my/salary/': [{ type: 3 }] } },
  { user: 'fuwuyuan', goal: 50, asked: { 'table/': [{}], 'my/sales/': [{}] } },
]

/** How long the server works on each, in a large restaurant after five years. */
export async function years() {
  const folder = mkdtempSync(join(tmpdir(), 'years-'))
  const file = join(folder, 'shop.db')
  const before = openShop(file, listeners)
  seed(before, '')
  // repeatHistory writes to the file through a connection of its own, so this one is closed first.
  before.close()
  repeatHistory(file)

  const { shop, phone } = testShop(file)
  const table: Record<string, object> = {}
  for (const { user, goal, asked } of pages) {
    const { call } = phone(user)
    for (const [path, bodies] of Object.entries(asked))
      for (const body of bodies) {
        // Object.entries loses the tie between a path and its bodies, hence the casts; the type
        // Asked has already checked the pairs where they are listed.
        const ms = await cpuTime(() => call(path as Path, body as never))
        // The body is part of the key, or several bodies for one path would overwrite each other's
        // row. A time equal to the goal still passes, and a goal of Infinity is never missed.
        table[`${path} ${JSON.stringify(body)}`] = { ms, goal, '': ms > goal ? 'too slow' : '' }
      }
  }
  shop.close()
  rmSync(folder, { recursive: true })
  return table
}
