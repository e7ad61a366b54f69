import { readTicket } from './cook.ts'
import type { PrintedRow } from './printer.ts'

/** The last ticket on a piece of paper; what stands above it broke off. 重打 says that the same may hang there already. */
function readSheet(sheet: PrintedRow[]) {
  const rows: string[] = []
  // What stands further in goes on with the row above.
  for (const { text } of sheet) rows.push((/^[ （…]/.test(text) ? rows.pop() : '') + text.replace(/^…|…$/g, ''))
  const number = rows.findLastIndex((row) => row.startsWith('单号 '))
  const hasNews = /^(加菜|叫起|等叫|催菜|退菜|重做|换桌 .+)$/.test(rows[number - 2]!)
  const top = number - (hasNews ? 3 : 2)
  const [station, ...others] = rows.slice(top).map((row) => row.replace(/ {2,}/g, '  '))
  return { again: rows[top - 1] === '重打', text: others.join('\n'), ...readTicket(station!, others) }
}

/** A dish as people speak of it: "口水鸡 不要辣，等叫" */
export const spoken = (name: string, words: string, waits: boolean) =>
  `${name} ${words}`.trim() + (waits ? '，等叫' : '')

/** What tickets do to the number of dishes that are to be made now, and of those that wait for their call */
const changes: Record<string, (num: number, waits: boolean) => [now: number, later: number]> = {
  叫起: (num) => [num, -num],
  等叫: (num) => [-num, num],
  催菜: () => [0, 0],
  退菜: (num, waits) => (waits ? [0, -num] : [-num, 0]),
}
const more = (num: number, waits: boolean) => (waits ? [0, num] : [num, 0])

/** The kitchen's pass. Whoever works there sees no phone, and knows of each order what its tickets say. */
export function pass() {
  const orders: { order_sn: string; station: string; table: string; dishes: Map<string, number> }[] = []
  const read = new Set<string>()

  function at(order_sn: string, station: string) {
    const order = orders.find((order) => order.order_sn === order_sn && order.station === station)
    if (!order) orders.push({ order_sn, station, table: '', dishes: new Map() })
    return order ?? orders.at(-1)!
  }
  const add = (dishes: Map<string, number>, dish: string, num: number) =>
    dishes.set(dish, (dishes.get(dish) ?? 0) + num)

  return {
    hear(sheet: PrintedRow[]) {
      const { again, text, station, order_sn, news, tables, rows } = readSheet(sheet)
      if (again && read.has(station + text)) return
      read.add(station + text)
      const order = at(order_sn, station)
      order.table = tables.join('、')
      for (const { name, num, times, words, waits } of rows) {
        const [now, later] = (changes[news] ?? more)(num * times, waits)
        add(order.dishes, spoken(name, words, false), now!)
        add(order.dishes, spoken(name, words, true), later!)
      }
    },
    /** It is made, and goes out. */
    hand: (order_sn: string, station: string, dish: string, num: number) =>
      add(at(order_sn, station).dishes, dish, -num),
    /** What is still to be made for these guests, and where: "凉菜 A05 口水鸡 不要辣" */
    toMake: (order_sn: string) =>
      Object.fromEntries(
        orders
          .filter((order) => order.order_sn === order_sn)
          .flatMap(({ station, table, dishes }) =>
            [...dishes].flatMap(([dish, num]) => (num ? [[`${station} ${table} ${dish}`, num]] : [])),
          ),
      ),
  }
}
