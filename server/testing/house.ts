import dayjs from 'dayjs'
import { paymentType } from '#contract/codes.ts'
import { giveCoupon } from '../shop/members/held-coupons.ts'
import { limit, type House } from './guest.ts'
import type { Dish, Offer } from './offers.ts'
import { testShop } from '../testing.ts'

const menu: Omit<Dish, 'id'>[] = [
  { name: '宫保鸡丁', price: 42_00, member: 37_80 },
  { name: '麻婆豆腐', price: 26_00, member: 26_00 },
  { name: '可乐', price: 6_00, member: 5_50 },
  { name: '蒜香拍黄瓜', price: 18_00, member: 16_00, cold: true },
  { name: '清蒸鲈鱼', price: 68_50, member: 60_00, firm: true, weighed: true },
  { name: '五常米饭', price: 80, member: 80 },
]

const reaches = ({ firm }: Dish) => !firm
export const coupons: Offer[] = [
  { name: '生日减50', kind: 'amount', sum: 50_00, reaches },
  { name: '新客满100减10', kind: 'amount', sum: 10_00, from: 100_00, reaches },
  { name: '拍黄瓜一份', kind: 'dish', choosy: true, reaches: ({ name }) => name === '蒜香拍黄瓜' },
  { name: '凉菜任选一份', kind: 'dish', reaches: ({ cold, firm }) => cold === true && !firm },
]

export interface Activity {
  id: number
  name: string
  /** Yuan, or how many times the bill */
  pay: number
  bills?: boolean
  /** Yuan off the meal, or percent of it */
  off?: number
  /** Percent that is left of later meals */
  discount?: number
  without?: string
}
const activities: Omit<Activity, 'id'>[] = [
  { name: '充100享88折', pay: 100, discount: 88 },
  { name: '充100享95折', pay: 100, discount: 95 },
  { name: '充100立减20', pay: 100, off: 20 },
  { name: '充100立减60，豆腐除外', pay: 100, off: 60, without: '麻婆豆腐' },
  { name: '充1倍减50%，可乐除外', pay: 1, bills: true, off: 50, without: '可乐' },
]

/** A shop with a short menu and offers of every kind, and the same on paper. */
export function offeringShop() {
  const base = testShop()
  const { shop, phone } = base
  const { sql } = shop
  const cashier = phone('shouyin')
  const dishes = menu.map((dish): Dish => {
    const { id } = sql.get<{ id: number }>`select id from dishes where store_id = 1 and name = ${dish.name}`!
    return { id, ...dish }
  })
  const [cold, other] = ['蒜香拍黄瓜', '五常米饭'].map(
    (name) =>
      sql.get<{ id: number }>`select classification_id as id from dishes where store_id = 1 and name = ${name}`!.id,
  )
  /** The chef changes a dish; who has ordered it before has it as it was. */
  function changeDish(dish: Dish) {
    dishes[dishes.findIndex(({ id }) => id === dish.id)] = dish
    const { id, price, member, firm = false, weighed = false } = dish
    sql.run`
      update dishes set selling_price = ${price}, vip_price = ${member}, discountable = ${Number(!firm)},
        by_weight = ${Number(weighed)}, classification_id = ${dish.cold ? cold : other}
      where id = ${id}`
  }
  for (const dish of dishes) changeDish(dish)
  sql.run`update dishes set stocks = 1e9`
  sql.run`update coupons set superposition = 2, validity_type = 0, validity = 30`
  sql.run`update stores set consent_sum = ${limit}`
  const offered = activities.map((activity): Activity => {
    const { name, pay, bills = false, off = 0, discount = 0, without } = activity
    const excluded = dishes.filter((dish) => dish.name === without).map(({ id }) => id)
    const { lastInsertRowid: id } = sql.run`
      insert into activities
        (store_id, name, type, pay_sum, offset_sum, double_recharge, discount, exclude_dishes, create_time)
      values (1, ${name}, ${Number(off > 0)}, ${pay * 100}, ${off * 100}, ${Number(bills)}, ${discount * 100},
        ${JSON.stringify(excluded)}, 0)`
    return { ...activity, id }
  })
  const { id: table } = sql.get<{ id: number }>`select id from tables where store_id = 1 and name = 'A05'`!
  const { id: standard_id } = sql.get<{ id: number }>`select id from dishes where store_id = 1 and unit = '桌'`!

  // What the demo expects tonight is over by then.
  let now = dayjs().add(2, 'days').startOf('day').hour(12)
  shop.now = () => now.unix()
  const wait = (seconds: number) => void (now = now.add(seconds, 'seconds'))
  let scanned = 0
  const scan = (order_sn: string, fen: number) => {
    const code = `13${String(++scanned).padStart(15, '0')}0`
    return cashier.call('/v2/pay/pay/', { order_sn, type: paymentType.scan, code, sum: fen / 100 })
  }

  /** The house is empty, and keeps to these rules from now on. */
  function openHouse({ paysFirst, pricesForAll, combines }: House) {
    wait(150)
    for (const dish of menu) changeDish({ id: dishes.find(({ name }) => name === dish.name)!.id, ...dish })
    sql.run`update orders set close_time = ${shop.now()} where id in (select order_id from tables where store_id = 1)`
    sql.run`update tables set order_id = null, locked = 0 where store_id = 1`
    sql.run`
      update stores set payment_scheme = ${Number(paysFirst)}, vip_mode = ${Number(pricesForAll)},
        discount_mode = ${Number(combines)} where id = 1`
  }

  /** Somebody without a balance, and with one coupon of each. */
  function newMember() {
    wait(1)
    const { lastInsertRowid: member_id } = sql.run`
      insert into members (nickname, phone, store_id, create_time) values ('林女士', ${`2${shop.now()}`}, 1, ${shop.now()})`
    for (const { name } of coupons) {
      const { id: coupon_id } = sql.get<{ id: number }>`select id from coupons where coupon_name = ${name}`!
      giveCoupon(shop, { coupon_id, member_id })
    }
    return member_id
  }

  /** Some guests walk in, others have reserved and paid a deposit, and some of those come for a banquet. */
  async function seat(arrival: Arrival) {
    if (arrival === 'walks in') return (await cashier.call('table/open/', { id: table, number: 2 })).order_sn
    const [date, time] = now.add(2, 'minutes').format('YYYY-MM-DD HH:mm').split(' ') as [string, string]
    const party = { name: '钱女士', phone: '10000000102', room_id: table, people: 2, date, time }
    const booking = { ...party, guarantee_deposit: deposit / 100 }
    const { order_sn } =
      arrival === 'has reserved'
        ? await cashier.call('appointment/scattered/', booking)
        : await cashier.call('appointment/epulary/', { ...booking, standard_id, standard: banquet.price / 100 })
    await scan(order_sn, deposit)
    await cashier.call('table/start/', { order_sn, num: 2, agreed: true })
    return order_sn
  }

  /** Whoever clears their tables agrees to what has not come yet. Tells why one can't be cleared. */
  async function clear(order_sn: string) {
    const next = async () => (await cashier.call('table/', {})).find((table) => table.order_sn === order_sn)
    for (let table = await next(); table; table = await next()) {
      const { id, unserved, closable } = table
      const { code, data } = await cashier.ask(closable ? 'table/close' : 'table/clear/', { id, order_sn, unserved })
      if (code) return data
    }
  }

  return { ...base, cashier, dishes, changeDish, activities: offered, scan, wait, openHouse, newMember, seat, clear }
}

export const arrivals = ['walks in', 'has reserved', 'has a banquet'] as const
export type Arrival = (typeof arrivals)[number]
export const deposit = 50_00
/** At each of its tables */
export const banquet: Dish = { id: 0, name: '餐标', price: 88_00, member: 88_00 }

export type Offering = ReturnType<typeof offeringShop>
