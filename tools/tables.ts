import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { openDatabase } from '../server/db/database.ts'

const folder = 'server/db/migrations'
export const file = 'server/db/tables.sql'

const head = `-- The tables of a fresh shop as they are today, for people to read: the migrations have made them so, step by step.
-- After a new migration, and when git finds a conflict here, write this file anew: npm run tables
`

interface Column {
  table: string
  definition: string
  /** Told above the change, or beside it */
  above: string
  beside: string
}

/** Whatever a fresh database consists of, with what its migrations say of it. */
export function describeTables() {
  const { sql, close } = openDatabase(':memory:')
  const made = sql.all<{ name: string; table: string; text: string }>`
    select name, tbl_name as "table", sql as text from sqlite_schema
    where sql is not null and name not in ('migrations', 'sqlite_sequence') order by rowid`
  close()

  const migrations = readdirSync(folder)
    .sort()
    .map((name) => readFileSync(`${folder}/${name}`, 'utf8'))
    .join('\n')
  const notes = new Map(
    [...migrations.matchAll(/((?:^-- .*\n)+)create (?:table|view|(?:unique )?index) (\w+)/gm)].map(
      ([, note = '', name = '']) => [name, note],
    ),
  )
  const added: Column[] = [
    ...migrations.matchAll(/((?:^-- .*\n)*)^alter table (\w+) add column ([^;]+);(?: *-- (.*))?/gm),
  ]
    // A table that was made anew has its columns from there, and one that was dropped is gone.
    .filter(
      ({ index, 2: table, 3: definition = '' }) =>
        index > migrations.lastIndexOf(`create table ${table} `) &&
        index > migrations.lastIndexOf(`alter table ${table} drop column ${definition.split(' ')[0]};`),
    )
    .map(([, above = '', table = '', definition = '', beside = '']) => ({ table, definition, above, beside }))

  const written = ({ name, text }: (typeof made)[number]) => {
    const columns = added.filter(({ table }) => table === name)
    const first = columns.reduce((text, { definition }) => text.replace(`, ${definition}`, ''), text)
    const plain = first.replace(/^CREATE (\w+( INDEX)?)/, (start) => start.toLowerCase())
    return `${notes.get(name) ?? ''}${columns.reduce(withColumn, plain)};\n`
  }
  // Each table is followed by its indexes.
  const whole = made.filter(({ name, table }) => name === table)
  return [
    head,
    ...whole.map((table) =>
      [table, ...made.filter((part) => part !== table && part.table === table.name)].map(written).join(''),
    ),
  ].join('\n')
}

/** SQLite squeezes a new column in behind the last one: here it gets a line of its own, and its comment. */
function withColumn(text: string, { definition, above, beside }: Column) {
  const lines = text.split('\n')
  const last = lines.findLastIndex((line) => /^ {2}(?!primary key|unique|check)[\w"]/.test(line))
  // A comma more takes the place of a space before the comment.
  const [, before = '', comma, after = ''] = /^(.*?)(,?)( *--.*)?$/.exec(lines[last]!)!
  lines[last] = `${before},${comma ? after : after.replace(/^ (?= )/, '')}`
  const column = `  ${definition}${comma}`
  const added = beside ? `${column.padEnd(44)} -- ${beside}` : column
  lines.splice(
    last + 1,
    0,
    ...above
      .split('\n')
      .filter(Boolean)
      .map((line) => `  ${line}`),
    added,
  )
  return lines.join('\n')
}

if (import.meta.main) writeFileSync(file, describeTables())
