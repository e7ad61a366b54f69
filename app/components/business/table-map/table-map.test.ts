/*
 * Checks how tables are cut into rows for the map, and which of several loads decides what is
 * shown. The request for areas is mocked with an empty list, so the loads depend on the answers
 * that the second test hands in.
 */
import { expect, test, vi } from 'vitest'
import type { Table } from '#contract/tables.ts'
import { mapRows } from './rows.ts'
import { useTables } from './tables.ts'

vi.mock('#app/api/tables.ts', () => ({ reqAreaListEmployee: async () => ({ code: 0, data: [] }) }))

const table = (given: object = {}) => ({ name: 'A01', area_name: '大厅', status: 0, ...given }) as Table
const look = { picture: 'waiting', tone: 'free', label: '空台' } as const

test('tables stand in fours under their areas; an area that nobody listed follows at the end', () => {
  const areas = ['大厅', '包间', '露台'].map((name, id) => ({ id, name }))
  const tables = [
    table({ area_name: '天井' }),
    ...Array.from({ length: 5 }, () => table()),
    table({ area_name: '包间', status: 2 }),
  ]
  const rows = mapRows(areas, tables, ({ status }) => (status ? undefined : look))
  // Each row is reduced to its heading, its number of cells or its note. Five tables give 4 and 1;
  // an area whose one table has no look gets an empty note, one without tables gets 暂无.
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
  expect(mapRows(areas, [], () => look)).toEqual([])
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

  // The first load starts earlier but answers 20 ms later, so its reply arrives when it is no
  // longer the latest and is dropped.
  await Promise.all([loadTables(answer('old', 20)), loadTables(answer('new'))])
  expect(names()).toEqual(['new'])
  await loadTables(refuse)
  expect(names()).toEqual(['new'])
  // Both loads before asked the default question; this one differs, so its failure empties the
  // list instead of keeping it.
  await loadTables(refuse, 'tomorrow')
  expect(names()).toEqual([])
})
