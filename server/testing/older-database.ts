import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { onTestFinished } from 'vitest'
import { openDatabase } from '../db/database.ts'

const migrations = new URL('../db/migrations/', import.meta.url)

/** A shop's database as it was before the migration with this number, with some of its records beside its one store. */
export function olderDatabase(before: string, records: string) {
  const folder = mkdtempSync(join(tmpdir(), 'varnoli-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'shop.db')
  const db = new DatabaseSync(file)
  db.enableDefensive(false)
  db.exec('create table migrations (name text primary key) strict')
  for (const name of readdirSync(migrations).sort()) {
    if (name >= before) break
    db.exec(readFileSync(new URL(name, migrations), 'utf8'))
    db.prepare('insert into migrations values (?)').run(name)
  }
  db.exec("insert into stores (id, store_name) values (1, '总店')")
  db.exec(records)
  db.close()
  return file
}

/** The same after the update */
export function updated(before: string, records: string) {
  const { sql, close } = openDatabase(olderDatabase(before, records))
  onTestFinished(close)
  return sql
}
