/*
 * Runs the real migrations against databases in an older state and against a fresh one. The tests
 * hold three promises: a failed update changes nothing, landed files stay as they are, and ids are
 * not reused. `olderDatabase` gives a file to start from, and `openDatabase` brings it up to date.
 */
import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { DatabaseSync } from 'node:sqlite'
import { expect, test } from 'vitest'
import { olderDatabase } from '../testing/older-database.ts'
import { openDatabase } from './database.ts'

const migrations = new URL('./migrations/', import.meta.url)

test('of an update that fails nothing is left, so that the version before it still opens the shop', () => {
  // The steps before the one that makes this table would succeed.
  const file = olderDatabase('054', 'create table jobs (id integer)')
  // Reads with a plain connection, because `openDatabase` would start the update itself. Both the
  // list of done migrations and the schema count, so a half-done update would show in either.
  const read = () => {
    const db = new DatabaseSync(file)
    const state = [db.prepare('select * from migrations').all(), db.prepare('select sql from sqlite_schema').all()]
    db.close()
    return state
  }
  const before = read()
  expect(() => openDatabase(file)).toThrow(/^数据库无法升级，数据没有改变（057-jobs.sql：/)
  expect(read()).toEqual(before)
})

test('migrations that running shops have done are never renamed or rewritten: no such shop could start a newer version', () => {
  // With each version that shops get, this number goes up, and the sum below follows.
  const landed = readdirSync(migrations).filter((name) => name < '141')
  // The name goes into the sum with the content, so renaming a file changes it as much as
  // rewriting. Sorting keeps the sum independent of the order in which the folder is read.
  const all = landed.sort().map((name) => `${name}\n${readFileSync(new URL(name, migrations), 'utf8')}`)
  expect(createHash('sha256').update(all.join('')).digest('hex')).toBe(
    '8d57a50c4e24a57f8db8d957ce90c946b2842d21a591852b212769a4ed893d7e',
  )
})

test('the number of a deleted record is never given out again, in an old shop as in a new one', () => {
  const records = `
    insert into departments (id, store_id, name, type) values (1, 1, '店长', 0), (7, 1, '服务员', 0);
    insert into grants values (1, 'tables'), (7, 'tables');`
  const older = olderDatabase('021', records)
  openDatabase(older).close()
  const fresh = openDatabase(':memory:')
  fresh.sql.run`insert into stores (id, store_name) values (1, '总店')`
  fresh.sql.run`insert into departments (id, store_id, name, type) values (7, 1, '服务员', 0)`

  for (const { sql, close } of [openDatabase(older), fresh]) {
    // Holds every table to it that is made later, too.
    expect(sql.all`
      select name from sqlite_schema
      where sql like '%  id integer primary key%' and sql not like '%  id integer primary key autoincrement%'`).toEqual(
      [],
    )
    expect(sql.all`pragma integrity_check`).toEqual([{ integrity_check: 'ok' }])
    expect(sql.all`pragma foreign_key_check`).toEqual([])

    // Without autoincrement SQLite goes on from the highest id left, so deleting the last record
    // would free its number. Here 7 and then 8 stay used up, and the next are 8 and 9.
    sql.run`delete from departments where id = 7`
    const add = () => sql.run`insert into departments (store_id, name, type) values (1, '领班', 0)`.lastInsertRowid
    expect(add()).toBe(8)
    sql.run`delete from departments where id = 8`
    expect(add()).toBe(9)
    close()
  }
})
