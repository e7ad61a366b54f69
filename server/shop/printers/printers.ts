import type { Shop } from '../shop.ts'
import type { Address } from './addresses.ts'
import type { Fault } from './connection.ts'

/** One printer has one connection, and so one queue, whatever it prints. */
export interface Printer extends Address {
  /** What is wrong with it, as far as is known */
  fault?: Fault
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

/** Names in the settings that nothing has. Stations are renamed on phones, and a restaurant has to open all the same. */
export function unknownNames({ sql, printers }: Shop) {
  const stores = sql.all<{ id: number; name: string }>`select id, store_name as name from stores`
  const stations = sql.all<{ store_id: number; name: string }>`select store_id, name from stalls where not removed`
  const titles = (store_id?: number) => [
    guestsBill,
    kitchen,
    ...stations.filter((station) => !store_id || station.store_id === store_id).map(({ name }) => name),
  ]
  const known = [
    '',
    ...titles(),
    ...stores.flatMap(({ id, name }) => [name, ...titles(id).map((title) => `${name}/${title}`)]),
  ]
  return [...printers.byName.keys()].filter((name) => !known.includes(name))
}

/** Where a dish without a station is made. */
export const kitchen = '厨房'
