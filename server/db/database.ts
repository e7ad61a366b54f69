import { chmodSync, existsSync, readdirSync, readFileSync } from 'node:fs'
import { DatabaseSync } from 'node:sqlite'
import { inWords } from '../disk.ts'
import { refuse } from '../shop/refusal.ts'
import { withParts, type Sql } from './sql.ts'

export interface Database {
  sql: Sql
  /** All of the work, or nothing of it. Once this returns, the change outlives a power cut. */
  transaction<Result>(work: () => Result): Result
  /** A part of a transaction that may fail alone: nothing of it is left, the fault is logged, and the rest goes on. */
  attempt(work: () => void): void
  /** Tells what would come of it: within a transaction the work is done, and undone. */
  rehearse<Result>(work: () => Result): Result
  close(): void
}

const migrations = new URL('./migrations/', import.meta.url)

/** Opens the shop's database, or makes it; whoever starts the server reads in a sentence what is in the way. */
export function openDatabase(file: string): Database {
  try {
    return connect(file)
  } catch (error) {
    throw inWords(error, file)
  }
}

function connect(file: string): Database {
  const db = new DatabaseSync(file, { timeout: 5000 })
  db.exec(`
    pragma journal_mode = wal;
    pragma synchronous = full;
    pragma foreign_keys = on;
    pragma cache_size = -65536;
  `)
  // Guests' phones and what people earn are nobody else's business on this machine.
  for (const part of [file, `${file}-wal`, `${file}-shm`]) if (existsSync(part)) chmodSync(part, 0o600)
  db.aggregate('totals', { varargs: true, start: () => new Map(), step: addUp, result: asJson } as never)

  const database: Database = {
    sql: withParts(db.createTagStore(1000) as never),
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
    attempt(work) {
      db.exec('savepoint part')
      try {
        work()
      } catch (error) {
        // Some faults, such as a full disk, end the whole transaction.
        if (!db.isTransaction) throw error
        db.exec('rollback to part')
        console.error(error)
      }
      db.exec('release part')
    },
    rehearse(work) {
      db.exec('savepoint rehearsal')
      try {
        return work()
      } finally {
        db.exec('rollback to rehearsal')
        db.exec('release rehearsal')
      }
    },
    close() {
      // The latest changes stand in a file beside it: a copy of the database alone would lack them.
      db.exec('pragma wal_checkpoint(truncate)')
      db.close()
    },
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

/**
 * Runs each numbered file once, in order. A file that has landed is never edited: the next change gets the next number. Of
 * an update that fails nothing is left, so the version before it still opens the shop.
 */
function migrate(db: DatabaseSync, { sql, transaction }: Database) {
  db.exec('create table if not exists migrations (name text primary key) strict')
  // One of them changes the text of tables itself, which is closed to everybody else.
  db.enableDefensive(false)
  const done = new Set(sql.all<{ name: string }>`select name from migrations`.map(({ name }) => name))
  const known = readdirSync(migrations).sort()
  if ([...done].some((name) => !known.includes(name))) refuse('数据库来自更新的版本，请先更新 Varnoli')
  if (done.size && done.size < known.length) console.log('正在升级数据库，几年的数据约需一分钟…')
  const outstanding = known.filter((name) => !done.has(name))
  const update = () => {
    for (const name of outstanding)
      try {
        db.exec(readFileSync(new URL(name, migrations), 'utf8'))
        sql.run`insert into migrations (name) values (${name})`
      } catch (error) {
        refuse(`数据库无法升级，数据没有改变（${name}：${(error as Error).message}）`)
      }
  }
  if (outstanding.length) transaction(update)
  db.enableDefensive(true)
}
