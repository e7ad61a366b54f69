import dayjs from 'dayjs'
import { lineStatus } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import { digits } from '../money.ts'
import { due, type Due } from '../payments/due.ts'
import type { StaffedShop } from '../shop.ts'
import type { OrderRow } from '../orders/orders.ts'
import { guestsBill, printerFor } from '../printers/printers.ts'
import { inOneLine, print, type Row } from './print.ts'
import { ensureHere } from './serving.ts'

const heading = ({ sql, now }: StaffedShop, { table_id, people, order_sn }: OrderRow): Row[] => {
  const table = sql.get<{ name: string }>`
    select areas.name || ' ' || tables.name as name from tables join areas on areas.id = area_id
    where tables.id = ${table_id}`
  return [
    { large: `${table?.name ?? ''}  ${people}人` },
    `单号 ${order_sn}`,
    dayjs.unix(now()).format('YYYY-MM-DD HH:mm'),
  ]
}

const nothing = '没有可打印的菜品'
const sent = '已送打印'
/** For a printing service, or for a printer that is away */
const queued = '已加入打印队列'

/** What comes off the total, and what is left of it. Before the guests sit down only their deposit is due. */
function toPay({ discounts, received, due, isMeal }: Due) {
  const off = discounts.filter(({ inForce, sum }) => inForce && sum)
  if (!isMeal || (!off.length && !received)) return []
  return [
    ...off.map(({ title, sum }) => `${title} -${digits(sum)}`),
    ...(received ? [`已收 ${digits(received)}`] : []),
    `应收 ${digits(due)}`,
  ]
}

/** By the kitchen's stations, also what waits for its payment. */
export function printBill(shop: StaffedShop, order: OrderRow) {
  const lines = shop.sql.all<{ name: string; quantity: number; amount: number }>`
    select name, quantity, amount from order_lines where order_id = ${order.id} and not ended order by stall_id, id`
  if (!lines.length) refuse(nothing)
  const rows = lines.map(({ name, quantity, amount }) => `${name}  x${quantity}  ${digits(amount)}`)
  const total = lines.reduce((sum, { amount }) => sum + amount, 0)
  const sums = [`合计 ${digits(total)}`, ...toPay(due(shop, order.id))]
  // It is for now: without its printer, each further tap would bring one more bill later.
  const fault = printerFor(shop, shop.staff.store_id, guestsBill)?.fault
  if (fault) refuse(`打印机${fault}，请稍后重试`)
  const job = { order_id: order.id, title: guestsBill, rows: [...heading(shop, order), ...rows, ...sums] }
  return `消费单${print(shop, job) ? sent : queued}`
}

interface TicketLine {
  /** The station that makes it */
  stall: string
  name: string
  quantity: number
  /** Only of what is weighed */
  unit: string
  /** Whether it waits for its call, or stands on the table */
  state: string
  remark: string
  /** Since when the kitchen may know of it: what was ordered ahead is made once its guests are here */
  time: number
}

/** What the stations make: the dishes, and then what others make to go with them, as it was sold. */
const ticketLines = ({ sql }: StaffedShop, order: OrderRow) =>
  sql.all<TicketLine>`
    with lines as (
      select order_lines.id, order_lines.name, quantity, unit, by_weight, stall_id,
        trim(coalesce(tables.name, '') || ' ' || remark) as remark,
        case when status = ${lineStatus.waiting} then '等叫' when on_table then '已上菜' else '' end as state,
        max(order_lines.create_time, ${order.start_time}) as time, sides
      from order_lines
      left join tables on tables.id = for_table_id
      where order_lines.order_id = ${order.id} and not draft and not ended
    ), made as (
      select 0 as is_side, id, name, quantity, unit, by_weight, stall_id, remark, state, time from lines
      union all
      select 1, lines.id, value ->> 2, value ->> 1, side.unit, side.by_weight, side.stall_id, '配' || lines.name || ' ' || remark,
        state, time
      from lines join json_each(sides) join dishes as side on side.id = value ->> 0
    )
    select coalesce(stalls.name, '厨房') as stall, made.name, quantity, iif(by_weight, unit, '') as unit, remark, state, time
    from made left join stalls on stalls.id = stall_id
    order by is_side, iif(is_side, 0, stall_id), made.id`

function ticketRow({ name, quantity, unit, state, remark }: TicketLine) {
  const row = `${name}  x${quantity}${unit}${state && `  ${state}`}`
  return remark.trim() ? `${row}（${inOneLine(remark)}）` : row
}

/** One ticket for each station that has something to make, for guests who are here. */
export function printTickets(shop: StaffedShop, order: OrderRow) {
  ensureHere(order)
  const lines = ticketLines(shop, order)
  if (!lines.length) refuse(nothing)
  const note = order.desc.trim() ? [`备注：${inOneLine(order.desc)}`] : []
  const clock = ({ time }: TicketLine) => dayjs.unix(time).format('HH:mm')
  const isFirstOrder = new Set(lines.map(clock)).size === 1
  const stations = Object.entries(Object.groupBy(lines, ({ stall }) => stall))
  const printers = stations.map(([title, lines = []]) => {
    const rows = lines.map((line) => ({ large: (isFirstOrder ? '' : `${clock(line)}  `) + ticketRow(line) }))
    return print(shop, { order_id: order.id, title, rows: [...heading(shop, order), ...note, ...rows] })
  })
  const areOut = printers.every((printer) => printer && !printer.fault)
  return `${stations.length}张区域单${areOut ? sent : queued}`
}
