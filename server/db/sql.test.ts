import { expect, test } from 'vitest'
import { openDatabase } from './database.ts'

test('parts of a query bind what stands in them, in its place', () => {
  const { sql, close } = openDatabase(':memory:')
  const isMeant = (name: string) => sql.part`(name = ${name} or ${name} = '')`
  const wanted = sql.part`${isMeant("'; drop table people; --")} and ${2} = n`
  const people = sql.part`(select 'a' as name, 1 as n union all select ${"'; drop table people; --"}, ${2})`
  expect(sql.all`select ${0} as zero, n from ${people} where ${wanted} and ${3} = 3`).toEqual([{ zero: 0, n: 2 }])
  // What only looks like a part is no text of ours.
  expect(() => sql.all`select ${{ texts: ['1'], values: [] } as never}`).toThrow()
  close()
})
