/*
 * Checks on a database in memory that queries put together from parts bind each value where it
 * stands, and that a repeated query isn't compiled again.
 */
import { constants, DatabaseSync } from 'node:sqlite'
import { expect, test, vi } from 'vitest'
import { openDatabase } from './database.ts'

test('parts of a query bind what stands in them, in its place', () => {
  const { sql, close } = openDatabase(':memory:')
  const isMeant = (name: string) => sql.part`(name = ${name} or ${name} = '')`
  const wanted = sql.part`${isMeant("'; drop table people; --")} and ${2} = n`
  const people = sql.part`(select 'a' as name, 1 as n union all select ${"'; drop table people; --"}, ${2})`
  // Seven values are bound in the order of the text: 0, two of people, three of wanted, then 3.
  // One out of place could change the row found.
  expect(sql.all`select ${0} as zero, n from ${people} where ${wanted} and ${3} = 3`).toEqual([{ zero: 0, n: 2 }])
  // What only looks like a part is no text of ours.
  expect(() => sql.all`select ${{ texts: ['1'], values: [] } as never}`).toThrow()
  close()
})

test('a query with a join is compiled once, however often it is asked: with some versions of Node it was at every call', () => {
  const made = vi.spyOn(DatabaseSync.prototype, 'createTagStore')
  const { sql, close } = openDatabase(':memory:')
  // Asked for each thing that a query wants to read, while it is compiled.
  const compiles = vi.fn(() => constants.SQLITE_OK)
  // The spy is set before the database is opened, so its first context is that connection.
  const db = made.mock.contexts[0] as DatabaseSync
  db.setAuthorizer(compiles)
  const ask = (store: number) =>
    sql.all`select tables.name from tables join areas on areas.id = area_id where areas.store_id = ${store}`
  ask(0)
  // Shows that the authorizer is heard at all; otherwise its silence below would prove nothing.
  expect(compiles).toHaveBeenCalled()
  compiles.mockClear()
  for (let store = 1; store <= 100; store++) ask(store)
  expect(compiles).not.toHaveBeenCalled()
  close()
})
