import type { ActingShop } from '../shop.ts'

/** What stands on paper in a line of its own: in double size, what has to be read from afar. */
export type Row = string | { large: string }

interface Job {
  order_id: number
  /** The station that it goes to, or 消费单 */
  title: string
  rows: Row[]
}

/** What takes a line of its own would read like another dish. */
export const inOneLine = (text: string) => text.trim().replace(/\s+/g, ' ')

/** Hands a job to the shop's printers. */
export function print({ sql, staff, now }: ActingShop, { order_id, title, rows }: Job) {
  const texts = rows.map((row) => (typeof row === 'string' ? row : row.large).replace(/[\r\n]+/g, ' '))
  const large = rows.flatMap((row, place) => (typeof row === 'string' ? [] : [place]))
  sql.run`
    insert into print_jobs (store_id, order_id, title, content, large, employee_id, create_time)
    values (${staff.store_id}, ${order_id}, ${title}, ${texts.join('\n')}, ${JSON.stringify(large)}, ${staff.id}, ${now()})`
}
