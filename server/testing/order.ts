import { testShop } from '../testing.ts'

export type Wanted = Record<string, number | { num: number; is_wait?: 1; price?: number; remark?: string[] }>

/** An order at a free table, and two waiters who serve it. */
export async function newOrder(store = 1, table = 'A05', waiters = ['fuwuyuan', 'huangli']) {
  const { shop, phone } = testShop()
  shop.sql.run`update dishes set limited = 1`
  const [one, two] = waiters.map((name) => phone(name, store))
  const dishes = new Map(
    shop.sql.all<{ id: number; name: string }>`select id, name from dishes where store_id = ${store}`.map(
      ({ id, name }) => [name, id],
    ),
  )
  const left = (name: string) =>
    shop.sql.get<{ stocks: number }>`select stocks from dishes where id = ${dishes.get(name)!}`!.stocks
  const cart = (wanted: Wanted) =>
    Object.entries(wanted).map(([name, line]) => ({
      id: dishes.get(name)!,
      ...(typeof line === 'number' ? { num: line } : line),
    }))
  const { id } = shop.sql.get<{ id: number }>`select id from tables where name = ${table}`!
  const { order_sn } = await one!.call('table/open/', { id, number: 2 })
  const order_id = shop.sql.get<{ id: number }>`select id from orders where order_sn = ${order_sn}`!.id
  const place = (wanted: Wanted, phone = one!) => phone.ask('order/order/', { order_sn, dishes: cart(wanted) })
  const view = () => one!.call('order/view/', { order_sn })
  /** Names with their status and what they cost. */
  const lines = async () =>
    Object.fromEntries(
      (await view()).dishes.map((line) => [line.dishes_name, [line.dishes_status, line.dishes_all_unit_price]]),
    )
  const line = async (name: string) => (await view()).dishes.find(({ dishes_name }) => dishes_name === name)!.id
  return { shop, phone, one: one!, two: two!, order_sn, order_id, id, left, cart, place, view, lines, line }
}
