import dayjs from 'dayjs'
import { refuse } from '../refusal.ts'
import { toYuan } from '../money.ts'
import { due, type Due } from '../payments/due.ts'
import type { StaffedShop } from '../shop.ts'
import type { OrderRow } from '../orders/orders.ts'
import { ensureHere } from './serving.ts'

interface Job {
  order_id: number
  title: string
  content: string
}

/**
 * Hands a job to the shop's printers. They are not there yet: the job joins a list that a printing service
 * can work off, and nobody is told that paper came out.
 */
const print = ({ sql, staff, now }: StaffedShop, { order_id, title, content }: Job) =>
  sql.run`
    insert into print_jobs (store_id, order_id, title, content, employee_id, create_time)
    values (${staff.store_id}, ${order_id}, ${title}, ${content}, ${staff.id}, ${now()})`

interface PrintedLine {
  name: string
  quantity: number
  amount: number
  remark: string
  stall: string
}

/** What was ordered, by the kitchen's stations; of dishes that wait for their payment only the bill tells. */
const printedLines = ({ sql }: StaffedShop, order: OrderRow, { drafts = false } = {}) => {
  const lines = sql.all<PrintedLine>`
    select order_lines.name, quantity, amount, trim(coalesce(tables.name, '') || ' ' || remark) as remark,
      coalesce(stalls.name, '厨房') as stall
    from order_lines
    left join stalls on stalls.id = stall_id
    left join tables on tables.id = order_lines.for_table_id
    where order_lines.order_id = ${order.id} and draft <= ${Number(drafts)} and not ended
    order by stall_id, order_lines.id`
  return lines.length ? lines : refuse('没有可打印的菜品')
}

const heading = ({ sql, now }: StaffedShop, { table_id, people, order_sn }: OrderRow) => {
  const table = sql.get<{ name: string }>`
    select areas.name || ' ' || tables.name as name from tables join areas on areas.id = area_id
    where tables.id = ${table_id}`
  return `${table?.name ?? ''}  ${people}人\n单号 ${order_sn}\n${dayjs.unix(now()).format('YYYY-MM-DD HH:mm')}\n`
}

const yuan = (fen: number) => toYuan(fen).toFixed(2)

/** What comes off the total, and what is left of it. Before the guests sit down only their deposit is due. */
function toPay({ discounts, received, due, isMeal }: Due) {
  const off = discounts.filter(({ inForce, sum }) => inForce && sum)
  if (!isMeal || (!off.length && !received)) return []
  return [
    ...off.map(({ title, sum }) => `${title} -${yuan(sum)}`),
    ...(received ? [`已收 ${yuan(received)}`] : []),
    `应收 ${yuan(due)}`,
  ]
}

export function printBill(shop: StaffedShop, order: OrderRow) {
  const lines = printedLines(shop, order, { drafts: true })
  const rows = lines.map(({ name, quantity, amount }) => `${name}  x${quantity}  ${yuan(amount)}`)
  const total = lines.reduce((sum, { amount }) => sum + amount, 0)
  const sums = [`合计 ${yuan(total)}`, ...toPay(due(shop, order.id))]
  const content = `${heading(shop, order)}${rows.join('\n')}\n${sums.join('\n')}`
  print(shop, { order_id: order.id, title: '消费单', content })
  return '消费单已加入打印队列'
}

/** What other stations make to go with the dishes of an order: enough for all portions. */
const sideDishes = ({ sql }: StaffedShop, order: OrderRow) =>
  sql.all<Omit<PrintedLine, 'amount'>>`
    select side.name, round(quantity * (value ->> 'num'), 2) as quantity, '配' || order_lines.name as remark,
      coalesce(stalls.name, '厨房') as stall
    from order_lines
    join dishes on dishes.id = dish_id and dishes.card ->> 'is_bundle' = 1
    join json_each(dishes.card, '$.extras')
    join dishes as side on side.id = value ->> 'id'
    left join stalls on stalls.id = side.stall_id
    where order_id = ${order.id} and not draft and not ended and side.stall_id is not order_lines.stall_id
    order by order_lines.id`

/** A remark with a line of its own would read like another dish. */
const noted = (remark: string) => remark && `（${remark.replace(/\s+/g, ' ')}）`

/** One ticket for each station that has something to make, for guests who are here. */
export function printTickets(shop: StaffedShop, order: OrderRow) {
  ensureHere(order)
  const lines = [...printedLines(shop, order), ...sideDishes(shop, order)]
  const stations = Object.entries(Object.groupBy(lines, ({ stall }) => stall))
  for (const [title, lines = []] of stations) {
    const rows = lines.map(({ name, quantity, remark }) => `${name}  x${quantity}${noted(remark)}`)
    print(shop, { order_id: order.id, title, content: heading(shop, order) + rows.join('\n') })
  }
  return `${stations.length}张区域单已加入打印队列`
}
