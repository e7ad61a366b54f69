import { textOf, type Row } from '../printers/paper.ts'
import { printerFor } from '../printers/printers.ts'
import { printSoon } from '../printers/queue.ts'
import type { ActingShop } from '../shop.ts'

interface Paper {
  order_id: number
  /** The station that it goes to, or 消费单 */
  title: string
  rows: Row[]
}

/** What takes a line of its own would read like another dish. */
export const inOneLine = (text: string) => text.trim().replace(/\s+/g, ' ')

/**
 * Has something printed, once what it belongs to is kept. Without a printer it joins a list that a printing service can
 * work off, and nobody is told that paper comes out.
 */
export function print(shop: ActingShop, { order_id, title, rows }: Paper) {
  const { sql, staff, now } = shop
  const texts = rows.map((row) => textOf(row).replace(/[\r\n]+/g, ' '))
  const large = rows.flatMap((row, place) => (typeof row === 'string' ? [] : [place]))
  const printer = printerFor(shop, staff.store_id, title)
  sql.run`
    insert into print_jobs (store_id, order_id, title, content, large, state, employee_id, create_time)
    values (${staff.store_id}, ${order_id}, ${title}, ${texts.join('\n')}, ${JSON.stringify(large)},
      ${printer ? 'waits' : null}, ${staff.id}, ${now()})`
  if (printer) printSoon(shop)
  return printer
}
