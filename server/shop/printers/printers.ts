import type { Shop } from '../shop.ts'
import type { Address } from './addresses.ts'
import type { Fault } from './connection.ts'

/** One printer has one connection, and so one queue, whatever it prints. */
export interface Printer extends Address {
  /** What is wrong with it, as far as is known */
  fault?: Fault
  /** Whether it answers questions: some never do */
  answers?: boolean
  /** Its connection, as long as it is in use */
  busy?: Promise<void>
}

/** The house's own printers. */
export interface Printers {
  /** By what they print, as in the settings */
  byName: Map<string, Printer>
  all: Printer[]
  /** The server stops: nothing new is begun. */
  stopped?: boolean
}

export function openPrinters(addresses: Map<string, Address>): Printers {
  const printers = new Map<string, Printer>()
  const byName = new Map<string, Printer>()
  for (const [name, address] of addresses) {
    const at = `${address.host} ${address.port}`
    if (!printers.has(at)) printers.set(at, { ...address })
    byName.set(name, printers.get(at)!)
  }
  return { byName, all: [...printers.values()] }
}

/** The title of a job that guests read. All others are a station's. */
export const guestsBill = '消费单'

/** The most exact name counts, and that of a store before that of a station. */
export function printerFor({ sql, printers: { byName, all } }: Shop, store_id: number, title: string) {
  if (!all.length) return
  const { name } = sql.get<{ name: string }>`select store_name as name from stores where id = ${store_id}`!
  return byName.get(`${name}/${title}`) ?? byName.get(name) ?? byName.get(title) ?? byName.get('')
}

/**
 * Why this doesn't come out on paper, as it is told behind its name: "凉菜的打印机缺纸". In a house without printers that is
 * no fault: a printing service has the list of what there is to print.
 */
export function faultOf(shop: Shop, store_id: number, title: string) {
  const printer = printerFor(shop, store_id, title)
  if (!printer) return shop.printers.all.length ? '没有打印机' : ''
  return printer.fault ? `的打印机${printer.fault}` : ''
}

/** Where a dish without a station is made. */
export const kitchen = '厨房'

/** All that each store prints: what its stations make, then the rest */
const titles = ({ sql }: Shop) =>
  sql.all<{ store_id: number; store: string; title: string; isUsed: number }>`
    with titles as (
      select store_id, id as station, name as title, 1 as isUsed from stalls where not removed
      union all select id, null, ${guestsBill}, 1 from stores
      union all select id, null, ${kitchen}, exists (
        select 1 from dishes where store_id = stores.id and stall_id is null and not is_product and not removed) from stores
    )
    select store_id, store_name as store, title, isUsed from titles join stores on stores.id = store_id
    order by store_id, station nulls last`

/** Names in the settings that nothing has. Stations are renamed on phones, and a restaurant has to open all the same. */
export function unknownNames(shop: Shop) {
  const known = new Set(titles(shop).flatMap(({ store, title }) => [store, title, `${store}/${title}`]))
  return [...shop.printers.byName.keys()].filter((name) => name && !known.has(name))
}

/** What no printer of the settings takes, by store: "江南春的烧烤、酒水". */
export function withoutPrinter(shop: Shop) {
  const lacking = titles(shop).filter(({ store_id, title, isUsed }) => isUsed && faultOf(shop, store_id, title))
  return [...Map.groupBy(lacking, ({ store }) => store)].map(
    ([store, titles]) => `${store}的${titles.map(({ title }) => title).join('、')}`,
  )
}
