import type { Shop } from '../shop/shop.ts'

interface TicketRow {
  name: string
  /** How many, or how much of what is weighed */
  num: number
  unit: string
  /** So many of that weight */
  times: number
  waits: boolean
  words: string
}

/** A ticket as it hangs at the pass */
interface Ticket {
  station: string
  /** 加菜, 退菜, 换桌 A01 → A05 …; nothing above the first that a table orders */
  news: string
  area: string
  tables: string[]
  order_sn: string
  waiters: string
  note: string
  rows: TicketRow[]
}

const dish = /^(.+?) {2}x(?:(\d+) 各)?([\d.]+)(\D*?)( {2}等叫)?(?:（(.*)）)?$/

/** What has come out in the kitchen since, as a cook reads it. */
export function readTickets({ sql }: Shop, since = 0) {
  const jobs = sql.all<{ id: number; title: string; content: string }>`
    select id, title, content from print_jobs where id > ${since} and title <> '消费单' order by id`
  return jobs.map(({ id, title, content }) => ({ id, ...readTicket(title, content.split('\n')) }))
}

export function readTicket(station: string, rows: string[]): Ticket {
  const top = rows.findIndex((row) => row.startsWith('单号 '))
  const [area = '', names = ''] = rows[top - 1]!.split(/ +/)
  const isNote = rows[top + 2]?.startsWith('备注：')
  return {
    station,
    news: rows.slice(0, top - 1).join(' '),
    area,
    tables: names.split('、'),
    order_sn: rows[top]!.slice(3),
    waiters: rows[top + 1]!.split(/ {2}/)[1] ?? '',
    note: isNote ? rows[top + 2]!.slice(3) : '',
    rows: rows.slice(top + (isNote ? 3 : 2)).map((row) => {
      const [, name, times, num, unit, waits, words] = dish.exec(row) ?? []
      if (!name) throw new Error(`Nobody can read "${row}"`)
      return {
        name,
        num: Number(num),
        unit: unit!,
        times: Number(times ?? 1),
        waits: Boolean(waits),
        words: words ?? '',
      }
    }),
  }
}
