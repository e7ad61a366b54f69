/*
 * Fills in the two demo stores with their departments and staff, and offers the same set of
 * departments to a store set up on its own. Group and stores come first, then the departments,
 * whose new ids the staff rows need. The other seeds find people by the usernames listed here and
 * by store, so a person must have a staff row in each store they are looked up in.
 */
import { positionLevels, type Position } from '../../rights/area.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'

/**
 * These three numbers are stored as the type of a department.
 */
const frontHall = 0
const kitchen = 1
const backOffice = 2

/** The department of each position, in their order. */
const positions = [
  ['服务员', frontHall],
  ['收银员', frontHall],
  ['前厅经理', frontHall],
  ['厨师', kitchen],
  ['厨师长', kitchen],
  ['财务', backOffice],
  ['店长', backOffice],
  ['老板', backOffice],
] satisfies [Position, number][]

/**
 * Without a position the person still gets an account and a staff row, but the row's department is
 * null, as with 郑新.
 */
interface Person {
  name: string
  username: string
  phone: string
  position?: Position
  /** Works in the noodle bar too. */
  both?: boolean
}

/** Phones of a range that is never given out. The README names the first of each level and department. */
export const people: Person[] = [
  { name: '周建国', username: 'laoban', phone: '10000000001', position: '老板', both: true },
  { name: '林秀英', username: 'dianzhang', phone: '10000000002', position: '店长' },
  { name: '陈志强', username: 'jingli', phone: '10000000003', position: '前厅经理' },
  { name: '王小芳', username: 'fuwuyuan', phone: '10000000004', position: '服务员' },
  { name: '赵敏', username: 'shouyin', phone: '10000000005', position: '收银员' },
  { name: '刘大勇', username: 'chushizhang', phone: '10000000006', position: '厨师长' },
  { name: '孙磊', username: 'chushi', phone: '10000000007', position: '厨师' },
  { name: '吴静', username: 'caiwu', phone: '10000000008', position: '财务' },
  { name: '郑新', username: 'xinren', phone: '10000000009' },
  { name: '黄丽', username: 'huangli', phone: '10000000010', position: '服务员' },
  { name: '何婷', username: 'heting', phone: '10000000011', position: '服务员' },
  { name: '罗佳', username: 'luojia', phone: '10000000012', position: '服务员' },
  { name: '马军', username: 'majun', phone: '10000000013', position: '厨师' },
  { name: '高峰', username: 'gaofeng', phone: '10000000014', position: '厨师' },
  { name: '宋云', username: 'songyun', phone: '10000000015', position: '厨师' },
  { name: '梁红', username: 'lianghong', phone: '10000000016', position: '服务员', both: true },
]

/** The positions of a new store, each with its number by its name. */
export function addPositions({ sql }: Shop, store: number) {
  // The name is written twice, as name and as began_as, so the first one can still be told if name
  // is changed later.
  const numbers = positions.map(([name, type]) => {
    const { lastInsertRowid } = sql.run`
      insert into departments (store_id, name, type, level, began_as)
      values (${store}, ${name}, ${type}, ${positionLevels[name]}, ${name})`
    return [name, lastInsertRowid] as const
  })
  // The cast is not checked: a Position left out of the list above would still be typed as a
  // number but be undefined at run time.
  return Object.fromEntries(numbers) as Record<Position, number>
}

export function seedPeople(shop: Shop, { password, restaurant, noodleBar }: Demo) {
  const { sql, now } = shop
  sql.run`insert into store_groups (id, group_name) values (1, '江南春餐饮')`
  sql.run`
    insert into stores (id, group_id, store_name, store_person, store_phone, store_addre, payment_scheme, discount_mode, vip_mode) values
      (${restaurant}, 1, '江南春·湖滨店', '林秀英', '10000000002', '湖滨路18号', 0, 1, 0),
      (${noodleBar}, 1, '江南春·面馆', '周建国', '10000000001', '学院街6号', 1, 1, 1)`

  // Each store gets departments of its own, so the same position has a different id in each.
  const ids = { [restaurant]: addPositions(shop, restaurant), [noodleBar]: addPositions(shop, noodleBar) }

  people.forEach(({ name, username, phone, position, both }, index) => {
    // The first person was hired 700 days ago and each next one 40 days later, so the sixteenth
    // came 100 days ago. A nineteenth entry would be hired in the future.
    const hired = now() - (700 - index * 40) * 24 * 3600
    const { lastInsertRowid: account } = sql.run`
      insert into accounts (name, phone, username, number, password, create_time)
      values (${name}, ${phone}, ${username}, ${String(1001 + index)}, ${password}, ${hired})`
    // One account may have two staff rows, each pointing to the department of its own store.
    for (const store of both ? [restaurant, noodleBar] : [restaurant])
      sql.run`
        insert into staff (account_id, store_id, department_id, entry_time)
        values (${account}, ${store}, ${position ? ids[store]![position] : null}, ${hired})`
  })
}
