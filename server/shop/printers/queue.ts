import { sentence } from '../said.ts'
import type { Shop } from '../shop.ts'
import { talk } from './connection.ts'
import { onPaper } from './paper.ts'
import { guestsBill, printerFor, waitingJobs, type Job, type Printer } from './printers.ts'

const nextJob = (shop: Shop, printer: Printer) =>
  waitingJobs(shop).find(({ store_id, title }) => printerFor(shop, store_id, title) === printer)

/** What broke off may lie there already, and nobody shall cook it twice. */
function toPaper({ title, content, large, state }: Job) {
  const places = JSON.parse(large) as number[]
  const rows = content.split('\n').map((text, place) => (places.includes(place) ? { large: text } : text))
  return onPaper([...(state === 'begun' ? [{ large: '重打' }] : []), { large: title }, ...rows])
}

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
