import dayjs from 'dayjs'
import { testShop } from '../testing.ts'

/** Noon of a quiet day: what the demo shop expects tonight is over, and nothing crosses midnight. */
export function diningRoom() {
  const { shop, phone } = testShop()
  let now = dayjs().add(2, 'days').startOf('day').hour(12)
  shop.now = () => now.unix()
  const [one, two] = [phone('fuwuyuan'), phone('huangli')]
  const ids = new Map(
    shop.sql.all<{ id: number; name: string }>`select id, name from tables`.map(({ id, name }) => [name, id]),
  )
  const table = (name: string) => ids.get(name)!
  const at = async (name: string, body = {}) => (await one.call('table/', body)).find((row) => row.name === name)!
  const order = async (order_sn: string, name = '宫保鸡丁') => {
    const { id } = shop.sql.get<{ id: number }>`select id from dishes where name = ${name}`!
    return two.ask('order/order/', { order_sn, dishes: [{ id, num: 1 }] })
  }
  const idOf = (order_sn: string) =>
    shop.sql.get<{ id: number }>`select id from orders where order_sn = ${order_sn}`!.id
  const wait = (minutes: number) => (now = now.add(minutes, 'minutes'))
  const today = () => now.format('YYYY-MM-DD')
  return { shop, phone, one, two, table, at, order, idOf, wait, today }
}
