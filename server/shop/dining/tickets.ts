import dayjs from 'dayjs'
import { lineStatus } from '#contract/codes.ts'
import type { Part } from '../../db/sql.ts'
import type { Listener } from '../listener.ts'
import { orderById, type OrderRow } from '../orders/orders.ts'
import type { Row } from '../printers/paper.ts'
import { kitchen } from '../printers/printers.ts'
import { print } from '../printers/queue.ts'
import type { ActingShop } from '../shop.ts'

interface TicketLine {
  /** That makes it */
  station: string
  name: string
  quantity: number
  /** Only of what is weighed */
  unit: string
  /** Whether it waits for its call, or stands on the table */
  state: string
  remark: string
  /** Of several tables, the one that it is for */
  table_name: string | null
  /** Who ordered it */
  waiter: string
  time: number
}

/**
 * What the stations make: the dishes, and then what goes with them, as it was sold. Bottles that no station hands out are
 * fetched by whoever serves them.
 */
export const ticketLines = ({ sql }: ActingShop, wanted: Part) =>
  sql.all<TicketLine>`
    with lines as (
      select order_lines.id, order_lines.name, quantity, order_lines.unit, order_lines.by_weight, order_lines.stall_id, is_product,
        remark, sides, card ->> 'attachment' as attachment, tables.name as table_name, accounts.name as waiter,
        case when status = ${lineStatus.waiting} then '等叫' when on_table then '已上菜' else '' end as state,
        order_lines.create_time as time
      from order_lines
      join dishes on dishes.id = dish_id
      join accounts on accounts.id = order_lines.employee_id
      left join tables on tables.id = for_table_id
      where ${wanted}
    ), made as (
      select 0 as is_side, id, name, quantity, unit, by_weight, stall_id, is_product, remark, attachment, table_name, waiter, state,
        time
      from lines
      union all
      select 1, lines.id, value ->> 2, value ->> 1, side.unit, side.by_weight, side.stall_id, side.is_product,
        '配' || lines.name || ' ' || remark, side.card ->> 'attachment', table_name, waiter, state, time
      from lines join json_each(sides) join dishes as side on side.id = value ->> 0
    )
    select coalesce(stalls.name, ${kitchen}) as station, made.name, quantity, iif(by_weight, unit, '') as unit, state,
      remark || iif(attachment <> '', ' 附' || attachment, '') as remark, table_name, waiter, time
    from made left join stalls on stalls.id = stall_id
    where stall_id is not null or not is_product
    order by is_side, iif(is_side, 0, stall_id), made.id`

interface Place {
  area: string
  name: string
  /** That it seats */
  people: number
}

/** Where the guests sit, or sat last. */
export const placesOf = ({ sql }: ActingShop, { id, table_id }: OrderRow) =>
  sql.all<Place>`
    select areas.name as area, tables.name, tables.people from tables join areas on areas.id = area_id
    where order_id = ${id} or (tables.id = ${table_id} and not exists (select 1 from tables where order_id = ${id}))
    order by tables.id`

/** What all paper begins with. */
export const heading = (
  { now }: ActingShop,
  { people, order_sn }: OrderRow,
  places: Place[],
  { guests = people, waiters = '' } = {},
): Row[] => [
  { text: `${inWords(places.map(({ area }) => area))} ${tablesInWords(places)}`, right: `${guests}人`, large: true },
  { text: `单号 ${order_sn}` },
  { text: dayjs.unix(now()).format('YYYY-MM-DD HH:mm:ss'), right: waiters },
]

const inWords = (names: string[]) => [...new Set(names)].join('、')

/** Neighbours are named by the first and the last of them: "Y01-Y08、Y10". */
function tablesInWords(places: Place[]) {
  const rows: string[][] = []
  for (const { name } of places) {
    const [, letters, number] = /^(.*?)(\d+)$/.exec(rows.at(-1)?.at(-1) ?? '') ?? []
    if (number && name === letters + `${Number(number) + 1}`.padStart(number.length, '0')) rows.at(-1)!.push(name)
    else rows.push([name])
  }
  return rows.map((row) => (row.length > 2 ? `${row[0]}-${row.at(-1)}` : row.join('、'))).join('、')
}

/** What takes a line of its own would read like another dish. */
const inOneLine = (text: string) => text.trim().replace(/\s+/g, ' ')

/** A ticket for each station that makes something of these lines. `rowsOf` says what stands on it of them, and where. */
export function writeTickets(
  shop: ActingShop,
  order: OrderRow,
  lines: TicketLine[],
  above: string,
  rowsOf: (lines: TicketLine[], places: Place[]) => Row[] = dishRows,
) {
  if (!lines.length) return []
  const party = placesOf(shop, order)
  const note = order.desc.trim() ? [{ text: `备注：${inOneLine(order.desc)}`, tall: true }] : []
  return [...Map.groupBy(lines, ({ station }) => station)].map(([title, lines]) => {
    // What is for no certain one of several tables is for all who sit there.
    const own = party.filter(({ name }) => lines.some(({ table_name }) => (table_name ?? name) === name))
    const guests = own.length < party.length ? own.reduce((sum, { people }) => sum + people, 0) : order.people
    const head = heading(shop, order, own, { guests, waiters: inWords(lines.map(({ waiter }) => waiter)) })
    const rows = [...(above ? [{ text: above, large: true }] : []), ...head, ...note, ...rowsOf(lines, own)]
    return print(shop, { order_id: order.id, title, rows })
  })
}

/** What is the same for several tables is made at once: one row, which names them if it isn't for all on the ticket. */
export function dishRows(lines: TicketLine[], places: Place[], clock = (_line: TicketLine) => ''): Row[] {
  const rows = Map.groupBy(lines, (line) => {
    const { name, quantity, unit, state, remark } = line
    return JSON.stringify([clock(line), name, unit && quantity, unit, state, remark])
  })
  return [...rows.values()].map((same) => {
    const { name, quantity, unit, state, remark } = same[0]!
    const sum = same.reduce((sum, line) => sum + Math.round(line.quantity * 100), 0) / 100
    // Two fish of a pound are no fish of two pounds.
    const amount = unit ? `${same.length > 1 ? `${same.length} 各` : ''}${quantity}${unit}` : sum
    const tables = places.filter(({ name }) => same.some(({ table_name }) => table_name === name))
    const some = tables.length < places.length ? tablesInWords(tables) : ''
    const words = inOneLine(`${some} ${remark}`)
    const more = `${state}${words && `（${words}）`}`
    return { text: `${clock(same[0]!)}${name}`, right: `x${amount}`, more, large: true }
  })
}

/** What cooks have to know of dishes. It stands above them. */
type News = '' | '加菜' | '叫起' | '等叫' | '催菜' | '退菜' | '重做'

/** Tells each station concerned, if it has heard of these dishes. */
export function tellKitchen(shop: ActingShop, order: OrderRow, news: News, lines: { id: number }[]) {
  const ids = JSON.stringify(lines.map(({ id }) => id))
  const known = shop.sql.part`heard and order_lines.id in (select value from json_each(${ids}))`
  writeTickets(shop, order, ticketLines(shop, known), news)
}

/** Guests who move have their dishes brought to another table. Which of them are eaten, few waiters say. */
export function tellMove(shop: ActingShop, order: OrderRow, from: string, to: string) {
  const wanted = shop.sql.part`
    heard and to_come and order_lines.order_id = ${order.id} and coalesce(tables.name, ${to}) = ${to}`
  const lines = ticketLines(shop, wanted).map((line) => ({ ...line, table_name: to }))
  writeTickets(shop, order, lines, `换桌 ${from} → ${to}`, () => [])
}

/** Whoever changed the bill, and however: what is to be made since, for guests who are here, comes out in the kitchen. */
export const tickets: Listener = {
  changed(shop, order_id) {
    const { sql } = shop
    const order = orderById(shop, order_id)
    if (order.stage === 'reserved' || order.stage === 'cleared') return
    const added = sql.all<{ id: number }>`
      update order_lines set heard = 1
      where order_id = ${order_id} and to_come and not heard
        and (stall_id is not null or sides <> '[]' or not (select is_product from dishes where id = dish_id))
      returning id`
    if (!added.length) return
    const { heard } = sql.get<{ heard: number }>`
      select sum(heard) as heard from order_lines where order_id = ${order_id}`!
    tellKitchen(shop, order, heard > added.length ? '加菜' : '', added)
  },
}
