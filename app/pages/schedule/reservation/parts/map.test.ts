/*
 * Covers what the table map shows: the label that lookOf gives a table on each tab, the rows that
 * mapRows builds by area, and which answer useTables keeps. Times are written with their offset,
 * so the results don't depend on the machine's time zone.
 */
import { expect, test, vi } from 'vitest'
import type { Table } from '#contract/tables.ts'
import { lookOf } from './looks.ts'
import { mapRows } from './rows.ts'
import { useTables } from './tables.ts'

vi.mock('#app/api/tables.ts', () => ({ reqAreaListEmployee: async () => ({ code: 0, data: [] }) }))

const table = (given: object = {}) => ({ name: 'A01', area_name: '大厅', status: 0, amount: 0, ...given }) as Table
const appointed = Date.parse('2027-01-15T14:00:00+08:00')
/**
 * Date.parse gives milliseconds, while appoint_time counts seconds.
 */
const booked = { appoint_time: appointed / 1000 }
const at = (time: string) => Date.parse(`2027-01-15T${time}+08:00`)

test.for([
  // On the tabs 全部, 空台, 使用中, 待清理 and 预约
  ['free', table(), ['空台', '空台', , , '预约']],
  ['in use', table({ status: 1, amount: 88 }), ['用餐中', , '用餐中', , ,]],
  ['without an order', table({ status: 1 }), ['待下单', , '待下单', , ,]],
  ['settled', table({ status: 2, amount: 88 }), ['清台', , , '清台', ,]],
  ['locked', table({ status: 4, booked }), ['锁台', '锁台', '锁台', '锁台', '锁台']],
  ['reserved', table({ booked }), ['预约30分', , , , '预约30分']],
] as const)('a table that is %s shows its state on the tabs where it belongs', ([, shown, labels]) => {
  // A hole in the expected labels means no look on that tab; Array.from makes it undefined. At
  // 13:29:30 there are 30.5 minutes left, and the label counts 30.
  expect([0, 1, 2, 3, 4].map((tab) => lookOf(shown, tab, at('13:29:30'))?.label)).toEqual(Array.from(labels))
})

test.for([
  ['14:00:00', '预约0分'],
  ['14:05:59', '超时5分'],
] as const)('at %s the clock of a table reserved for 14:00 reads %s', ([time, label]) => {
  expect(lookOf(table({ booked }), 0, at(time))?.label).toBe(label)
})

test('tables stand in fours under their areas; an area that nobody listed follows at the end', () => {
  const areas = ['大厅', '包间', '露台'].map((name, id) => ({ id, name }))
  const tables = [
    table({ area_name: '天井' }),
    ...Array.from({ length: 5 }, () => table()),
    table({ area_name: '包间', status: 2 }),
  ]
  // Tab 1 is for free tables. 包间 has just one with status 2, which the tab leaves out, while 露台
  // has no table at all and reads 暂无. The five of 大厅 split into 4 and 1.
  const rows = mapRows(areas, tables, (shown) => lookOf(shown, 1))
  expect(rows.map(({ heading, cells, note }) => heading ?? cells?.length ?? note)).toEqual([
    '大厅',
    4,
    1,
    '包间',
    '',
    '露台',
    '暂无',
    '天井',
    1,
  ])
  expect(mapRows(areas, [], (shown) => lookOf(shown, 0))).toEqual([])
})

test('of two loads that overlap the later one stays, and a failed one leaves only what still answers its question', async () => {
  const { tables, loadTables } = useTables()
  const answer =
    (name: string, after = 0) =>
    () =>
      new Promise<{ code: 0; data: Table[] }>((resolve) =>
        setTimeout(resolve, after, { code: 0, data: [table({ name })] }),
      )
  const refuse = async () => ({ code: 1, data: '请求错误，请稍后重试' }) as const
  const names = () => tables.value.map(({ name }) => name)

  // The first load answers after 20 ms, behind the second, and must not overwrite it.
  await Promise.all([loadTables(answer('old', 20)), loadTables(answer('new'))])
  expect(names()).toEqual(['new'])
  await loadTables(refuse)
  expect(names()).toEqual(['new'])
  // A different second argument is a different question, so the tables of the earlier one go when
  // this load fails.
  await loadTables(refuse, 'tomorrow')
  expect(names()).toEqual([])
})
