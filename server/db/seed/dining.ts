import dayjs from 'dayjs'
import { lineStatus } from '#contract/codes.ts'
import { complain } from '../../shop/dining/complaints.ts'
import { placeLines } from '../../shop/orders/lines.ts'
import { findOrder } from '../../shop/orders/orders.ts'
import { reserve } from '../../shop/dining/reservations.ts'
import { setLineStatus } from '../../shop/dining/serving.ts'
import { openTable } from '../../shop/dining/seating.ts'
import { searchKeys } from '../../shop/menu/pinyin.ts'
import type { Shop, StaffedShop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

/** Set meals for a table of ten, in yuan, with a dish whose picture stands for them, and their courses. */
const standards = [
  [
    '团圆宴',
    1288,
    '松鼠桂鱼',
    '口水鸡 酱牛肉 桂花糯米藕 蒜泥白肉 松鼠桂鱼 果木烤鸭 香辣蟹x4 油焖大虾 蒜蓉粉丝蒸扇贝x10 砂锅红烧肉 蒜蓉西兰花 玉米排骨汤 三鲜水饺x3',
  ],
  [
    '寿宴',
    1688,
    '砂锅红烧肉',
    '夫妻肺片 蒜泥白肉 凉拌木耳 桂花糯米藕 砂锅红烧肉 松鼠桂鱼 果木烤鸭 香辣蟹x5 白灼基围虾x4 烤羊排 香菇油菜 西湖牛肉羹 葱油拌面x10',
  ],
  [
    '喜宴',
    2288,
    '果木烤鸭',
    '酱牛肉 夫妻肺片 口水鸡 桂花糯米藕 果木烤鸭 松鼠桂鱼 香辣蟹x6 白灼基围虾x4 炭烤生蚝x30 烤羊排x2 手撕包菜 玉米排骨汤 水晶虾饺x6',
  ],
] as const

/** The dining room as the doors open: a table in every state. */
export function seedDining(shop: Shop, { password, restaurant }: Demo) {
  const { sql } = shop
  addStandards(shop, restaurant)

  const served = serve(shop, restaurant, 'A01', 50, { 宫保鸡丁: 1, 蒜香拍黄瓜: 1, 清蒸鲈鱼: 1, 五常米饭: 3, 可乐: 2 })
  setLineStatus(served.waiter, served.lines[0]!, lineStatus.served)
  setLineStatus(served.waiter, served.lines[2]!, lineStatus.making)
  complain(served.waiter, served.lines[1]!, lineStatus.gift, '延时')
  serve(shop, restaurant, 'A02', 5)
  serve(shop, restaurant, 'A03', 95, { 麻婆豆腐: 1, 回锅肉: 1, 五常米饭: 2 })
  const locked = serve(shop, restaurant, 'B07', 30, { 水煮鱼: 1, 鲜啤酒: 6 })
  sql.run`update tables set locked = 1 where order_id = ${locked.order.id}`
  sql.run`update tables set lock_password = ${password} where locked = 1`
}

/** Guests who are expected later today. Nobody sat down at their tables since they reserved. */
export function seedReservations(shop: Shop, { restaurant }: Demo) {
  const waiter = personOf(shop, 'fuwuyuan', restaurant)
  const expect = (table: string, hours: number, name: string, people: number, standard_id?: number) => {
    const appointed = dayjs.unix(shop.now()).add(hours, 'hours').startOf('hour')
    const room_id = tableNamed(waiter, table)
    const date = appointed.format('YYYY-MM-DD')
    const request = { room_id, name, phone: '10000000101', date, time: appointed.format('HH:mm'), people }
    const rest = { book_type: 0, guarantee_deposit: 0, desc: '', standard_id } as const
    reserve(waiter, { ...request, ...rest }, standard_id !== undefined)
  }
  expect('B01', 3, '钱女士', 6)
  expect('V01', 4, '孙先生', 8)
  const { id } = shop.sql.get<{ id: number }>`select id from dishes where unit = '桌' order by id limit 1`!
  expect('Y01', 5, '李先生', 4, id)
}

const tableNamed = ({ sql, staff }: StaffedShop, name: string) =>
  sql.get<{ id: number }>`select id from tables where store_id = ${staff.store_id} and name = ${name}`!.id

const dishNamed = ({ sql }: Shop, store: number, name: string) =>
  sql.get<{ id: number }>`select id from dishes where store_id = ${store} and name = ${name}`!.id

function serve(shop: Shop, store: number, table: string, minutesAgo: number, dishes: Record<string, number> = {}) {
  const waiter = personOf(shop, 'fuwuyuan', store, () => shop.now() - minutesAgo * 60)
  const { order_sn } = openTable(waiter, { id: tableNamed(waiter, table), number: 3 })
  const order = findOrder(waiter, order_sn)
  const wanted = Object.entries(dishes).map(([name, num]) => ({ id: dishNamed(shop, store, name), num }))
  return { waiter, order, lines: wanted.length ? placeLines(waiter, order, wanted) : [] }
}

function addStandards(shop: Shop, store: number) {
  const { sql, now } = shop
  const { lastInsertRowid: category } = sql.run`
    insert into categories (store_id, name, sort)
    select ${store}, '宴席', max(sort) + 1 from categories where store_id = ${store}`
  for (const [name, price, pictured, courses] of standards) {
    const { pinyin, abbr } = searchKeys(name)
    const extras = courses.split(' ').map((course) => {
      const [side, num = 1] = course.split('x')
      return { id: dishNamed(shop, store, side!), num: Number(num) }
    })
    sql.run`
      insert into dishes (store_id, classification_id, stall_id, name, pinyin, abbr, selling_price, vip_price, unit,
        photo, content, card, create_time)
      select ${store}, ${category}, stall_id, ${name}, ${pinyin}, ${abbr}, ${price * 100}, ${price * 100}, '桌',
        photo, '十人一桌，冷热共十二道，另配主食。', ${JSON.stringify({ is_bundle: 1, extras })}, ${now()}
      from dishes where store_id = ${store} and name = ${pictured}`
  }
}
