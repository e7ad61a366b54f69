import { settings } from '../../settings.ts'
import { sentence } from '../said.ts'
import type { ActingShop, Shop } from '../shop.ts'
import { talk } from './connection.ts'
import { lineOf, onPaper, type Row } from './paper.ts'
import { guestsBill, printerFor, type Printer } from './printers.ts'

interface Paper {
  order_id: number
  /** The station that it goes to, or 消费单 */
  title: string
  rows: Row[]
}

/**
 * Has something printed, once what it belongs to is kept. Without a printer it joins a list that a printing service can
 * work off, and nobody is told that paper comes out.
 */
export function print(shop: ActingShop, { order_id, title, rows }: Paper) {
  const { sql, staff, now } = shop
  const printer = printerFor(shop, staff.store_id, title)
  sql.run`
    insert into print_jobs (store_id, order_id, title, content, rows, state, employee_id, create_time)
    values (${staff.store_id}, ${order_id}, ${title}, ${rows.map(lineOf).join('\n')}, ${JSON.stringify(rows)},
      ${printer ? 'waits' : null}, ${staff.id}, ${now()})`
  if (printer) printSoon(shop)
  return printer
}

/** For a printing service, or for a printer that is away, it only waits. */
export const sent = (what: string, printers: (Printer | undefined)[]) =>
  what + (printers.every((printer) => printer && !printer.fault) ? '已送打印' : '已加入打印队列')

interface Job {
  id: number
  order_id: number
  store_id: number
  title: string
  /** As JSON */
  rows: string
  state: 'waits' | 'begun'
}

/** In their order. Nobody cooks for guests who have left, or last night's orders in the morning; a bill is for now. */
const waitingJobs = ({ sql, now }: Shop) =>
  sql.all<Job>`
    select print_jobs.id, order_id, print_jobs.store_id, title, rows, state
    from print_jobs join orders on orders.id = order_id
    where state in ('waits', 'begun')
      and iif(title = ${guestsBill}, print_jobs.create_time > ${now() - 120},
        close_time is null and print_jobs.create_time > ${now() - 60 * settings.mealMinutes})
    order by print_jobs.id`

const nextJob = (shop: Shop, printer: Printer) =>
  waitingJobs(shop).find(({ store_id, title }) => printerFor(shop, store_id, title) === printer)

/** What broke off may lie there already, and nobody shall cook it twice. */
const toPaper = ({ title, rows, state }: Job) =>
  onPaper([
    ...(state === 'begun' ? [{ text: '重打', large: true }] : []),
    { text: title, large: true },
    ...(JSON.parse(rows) as Row[]),
  ])

/** Has a printer print what waits, one job after the other, as long as it is well. */
async function work(shop: Shop, printer: Printer) {
  for (let job = nextJob(shop, printer); job && !shop.printers.stopped; job = nextJob(shop, printer)) {
    const { id } = job
    const keep = (state: string) => shop.sql.run`update print_jobs set state = ${state} where id = ${id}`
    const paper = toPaper(job)
    const fault = await talk(printer, () => {
      keep('begun')
      return paper
    })
    note(printer, fault)
    if (fault) return
    keep('done')
  }
}

/** Asks a printer how it is, if there is nothing to print that would tell. */
async function lookAfter(shop: Shop, printer: Printer) {
  if (!nextJob(shop, printer)) note(printer, await talk(printer))
  await work(shop, printer)
}

/** Whoever runs the server reads when a printer goes, and when it is back. */
function note(printer: Printer, fault: Printer['fault']) {
  if (fault !== printer.fault) console.log(`打印机 ${printer.host}:${printer.port} ${fault ?? '已恢复'}`)
  printer.fault = fault
}

/** One thing at a time: whatever comes meanwhile is printed along. */
const start = (shop: Shop, printer: Printer, does: typeof work) =>
  (printer.busy ??= does(shop, printer)
    .catch(console.error)
    .finally(() => (printer.busy = undefined)))

/** Once the order is kept: none waits for a printer. One that is away is tried again when somebody looks after it. */
export const printSoon = (shop: Shop) =>
  setImmediate(() => {
    for (const printer of shop.printers.all) if (!printer.fault) void start(shop, printer, work)
  })

/** Gets those going again that were away. */
export async function lookAfterPrinters(shop: Shop) {
  shop.sql.run`delete from print_jobs where create_time < ${shop.now() - 24 * 3600}`
  if (!shop.printers.stopped) await Promise.all(shop.printers.all.map((printer) => start(shop, printer, lookAfter)))
}

/** What is being printed is finished first. */
export async function stopPrinters({ printers }: Shop) {
  printers.stopped = true
  await Promise.all(printers.all.map(({ busy }) => busy))
}

/** Which stations have no paper of this order, for whoever can tell them: "热菜、凉菜的打印机没有响应，请告诉厨房". */
export function unheard(shop: Shop, order_id: number) {
  const waiting = waitingJobs(shop).filter((job) => job.order_id === order_id && job.title !== guestsBill)
  const faults = Map.groupBy(waiting, ({ store_id, title }) => printerFor(shop, store_id, title)?.fault)
  const parts = [...faults].flatMap(([fault, jobs]) =>
    fault ? `${[...new Set(jobs.map(({ title }) => title))].join('、')}的打印机${fault}` : [],
  )
  return parts.length ? sentence(...parts, '请告诉厨房') : ''
}

/** Whoever changes an order hears at once what the kitchen doesn't. */
export const withUnheard = (shop: Shop, order_id: number, told: string) => sentence(told, unheard(shop, order_id))
