import { setTimeout as sleep } from 'node:timers/promises'
import { settings } from '../../settings.ts'
import { sentence } from '../said.ts'
import type { ActingShop, Shop } from '../shop.ts'
import { talk } from './connection.ts'
import { lineOf, onPaper, type Row } from './paper.ts'
import { faultOf, guestsBill, printerFor, type Printer } from './printers.ts'

interface Paper {
  order_id: number
  /** The station that it goes to, or 消费单 */
  title: string
  rows: Row[]
}

/** Has something printed, once what it belongs to is kept. Tells whether paper comes out now; if not, it only waits. */
export function print(shop: ActingShop, { order_id, title, rows }: Paper) {
  const { sql, staff, now } = shop
  const printer = printerFor(shop, staff.store_id, title)
  const isWell = printer !== undefined && !printer.fault
  sql.run`
    insert into print_jobs (store_id, order_id, title, content, rows, state, employee_id, create_time)
    values (${staff.store_id}, ${order_id}, ${title}, ${rows.map(lineOf).join('\n')}, ${JSON.stringify(rows)},
      ${isWell ? 'waits' : null}, ${staff.id}, ${now()})`
  if (isWell) printSoon(shop)
  return isWell
}

/** What `print` has told of each, in the words of whoever asked for it */
export const sent = (what: string, ...areOut: boolean[]) =>
  what + (areOut.every(Boolean) ? '已送打印' : '已加入打印队列')

interface Job {
  id: number
  store_id: number
  title: string
  /** As JSON */
  rows: string
  /** Nothing where no printer took it: whoever ordered was asked to tell the kitchen. */
  state: 'waits' | 'begun' | null
  create_time: number
}

/**
 * In their order. Nobody cooks last night's orders in the morning, or for guests who have left, unless their ticket only
 * waits for its turn: they may have taken it along. A bill is for now.
 */
const waitingJobs = ({ sql, now, printers }: Shop, wanted = sql.part`true`) =>
  printers.all.length
    ? sql.all<Job>`
        select print_jobs.id, print_jobs.store_id, title, rows, state, print_jobs.create_time
        from print_jobs join orders on orders.id = order_id
        where state is not 'done' and ${wanted}
          and print_jobs.create_time > ${now()} - iif(title = ${guestsBill}, 120, ${60 * settings.mealMinutes})
          and (close_time is null or state = 'waits' or title = ${guestsBill})
        order by print_jobs.id`
    : []

const jobsFor = (shop: Shop, printer: Printer) =>
  waitingJobs(shop).filter(({ store_id, title }) => printerFor(shop, store_id, title) === printer)

const keep = ({ sql }: Shop, { id }: Job, state: string | null) =>
  sql.run`update print_jobs set state = ${state} where id = ${id}`

/**
 * What broke off may lie there already, or somebody has told the kitchen: nobody shall cook it twice. What a waiter had
 * printed once more says so by itself.
 */
function toPaper({ title, rows, state }: Job) {
  const ticket = [{ text: title, large: true }, ...(JSON.parse(rows) as Row[])]
  const isClear = state === 'waits' || ticket[1]?.text === '重打'
  return onPaper(isClear ? ticket : [{ text: '重打', large: true }, ...ticket])
}

/** Has a printer print what waits, one job after the other, as long as it is well. */
async function work(shop: Shop, printer: Printer) {
  while (!shop.printers.stopped) {
    const [job] = jobsFor(shop, printer)
    if (!job) return
    const fault = await talk(printer, () => {
      // Whoever orders while it prints has nobody to tell.
      note(shop, printer)
      keep(shop, job, 'begun')
      return toPaper(job)
    })
    note(shop, printer, fault)
    if (fault) return
    keep(shop, job, 'done')
  }
}

/** Asks a printer how it is, if there is nothing to print that would tell. */
async function lookAfter(shop: Shop, printer: Printer) {
  if (!jobsFor(shop, printer).length) note(shop, printer, await talk(printer))
  await work(shop, printer)
}

/**
 * Whoever runs the server reads when a printer goes, and when it is back. What waits for one that is away is told in the
 * kitchen.
 */
function note(shop: Shop, printer: Printer, fault?: Printer['fault']) {
  if (fault !== printer.fault) console.log(`打印机 ${printer.host}:${printer.port} ${fault ?? '已恢复'}`)
  printer.fault = fault
  if (fault) for (const job of jobsFor(shop, printer)) if (job.state === 'waits') keep(shop, job, null)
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

/** What is being printed is finished first. What takes too long comes once more after the next start, and says so. */
export async function stopPrinters({ printers }: Shop) {
  printers.stopped = true
  await Promise.race([Promise.all(printers.all.map(({ busy }) => busy)), sleep(15_000, undefined, { ref: false })])
}

/**
 * Which stations have no paper of this order, for whoever can tell them: "热菜、凉菜的打印机没有响应，请告诉厨房". Where there is
 * no printer at all, that was said with the order, and isn't repeated for the whole evening: it counts for so many seconds.
 */
export function unheard(shop: Shop, order_id: number, seconds = 300) {
  const waiting = waitingJobs(shop, shop.sql.part`order_id = ${order_id} and title <> ${guestsBill}`).filter(
    ({ store_id, title, create_time }) => printerFor(shop, store_id, title) || create_time >= shop.now() - seconds,
  )
  const faults = Map.groupBy(waiting, ({ store_id, title }) => faultOf(shop, store_id, title))
  faults.delete('')
  const parts = [...faults].map(([fault, jobs]) => [...new Set(jobs.map(({ title }) => title))].join('、') + fault)
  return parts.length ? sentence(...parts, '请告诉厨房') : ''
}

/** Whoever changes an order hears at once what the kitchen doesn't; of what has no printer, only what they did now. */
export const withUnheard = (shop: Shop, order_id: number, told: string) => sentence(told, unheard(shop, order_id, 1))
