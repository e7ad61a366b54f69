/*
 * Creates a group, a store, the owner's account and finally the staff row that joins them, in this
 * order because each insert needs ids from those before.
 */
import dayjs from 'dayjs'
import { keepJobs } from '../../shop/people/jobs.ts'
import type { Shop } from '../../shop/shop.ts'
import { addPositions } from './people.ts'

/** A restaurant of one's own: one store with its positions, and the owner, who enters all else on the pages. */
export function seedOwn(shop: Shop, phone: string, password: string) {
  const { sql, now } = shop
  shop.transaction(() => {
    sql.run`update beginning set demo = 0`
    const { lastInsertRowid: group } = sql.run`insert into store_groups (group_name) values ('我的餐饮')`
    const { lastInsertRowid: store } = sql.run`
      insert into stores (group_id, store_name, store_person, store_phone)
      values (${group}, '我的餐厅', '老板', ${phone})`
    const { lastInsertRowid: owner } = sql.run`
      insert into accounts (name, phone, password, create_time) values ('老板', ${phone}, ${password}, ${now()})`
    // Midnight, so the owner's entry counts from the start of the day and not from the moment of
    // setup.
    const today = dayjs.unix(now()).startOf('day').unix()
    sql.run`
      insert into staff (account_id, store_id, department_id, entry_time)
      values (${owner}, ${store}, ${addPositions(shop, store).老板}, ${today})`
    keepJobs(shop)
  })
}
