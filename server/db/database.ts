import { readdirSync, readFileSync } from 'node:fs'
import { DatabaseSync } from 'node:sqlite'

type Value = string | number | bigint | null | Uint8Array

/**
 * SQL as tagged templates: what stands in `${}` is always bound, never pasted in.
 * The caller names the row's type, since only the query knows it.
 */
export interface Sql {
  all<Row>(query: TemplateStringsArray, ...values: Value[]): Row[]
  get<Row>(query: TemplateStringsArray, ...values: Value[]): Row | undefined
  run(query: TemplateStringsArray, ...values: Value[]): { changes: number; lastInsertRowid: number }
}

export interface Database {
  sql: Sql
  /** All of the work, or nothing of it. Once this returns, the change outlives a power cut. */
  transaction<Result>(work: () => Result): Result
  close(): void
}

const migrations = new URL('./migrations/', import.meta.url)

export function openDatabase(file: string): Database {
  const db = new DatabaseSync(file)
  db.exec(`
    pragma journal_mode = wal;
    pragma synchronous = full;
    pragma foreign_keys = on;
    pragma busy_timeout = 5000;
    pragma cache_size = -65536;
  `)
  db.aggregate('totals', { varargs: true, start: () => new Map(), step: addUp, result: asJson } as never)

  const database: Database = {
    sql: db.createTagStore(1000) as unknown as Sql,
    transaction(work) {
      db.exec('begin immediate')
      try {
        const result = work()
        db.exec('commit')
        return result
      } catch (error) {
        if (db.isTransaction) db.exec('rollback')
        throw error
      }
    },
    close: () => db.close(),
  }
  migrate(db, database)
  return database
}

/**
 * `totals(key, a, b, …)` adds up columns by key in one pass, as JSON: [[key, a, b, …], …]. SQLite's own `group by` sorts
 * all rows first, and takes four times as long for the hundreds of thousands of a year.
 */
function addUp(totals: Map<number, number[]>, key: number, ...values: number[]) {
  const sums = totals.get(key)
  if (sums) for (let place = 0; place < values.length; place++) sums[place]! += values[place]!
  else totals.set(key, values)
  return totals
}
const asJson = (totals: Map<number, number[]>) => JSON.stringify([...totals].map(([key, sums]) => [key, ...sums]))

/** Runs each numbered file once, in order. A file that has landed is never edited: the next change gets the next number. */
function migrate(db: DatabaseSync, { sql, transaction }: Database) {
  db.exec('create table if not exists migrations (name text primary key) strict')
  const done = new Set(sql.all<{ name: string }>`select name from migrations`.map(({ name }) => name))
  for (const name of readdirSync(migrations).sort()) {
    if (done.has(name)) continue
    transaction(() => {
      db.exec(readFileSync(new URL(name, migrations), 'utf8'))
      sql.run`insert into migrations (name) values (${name})`
    })
  }
}
