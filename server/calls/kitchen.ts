import type { Category, kitchen, Stall } from '../../contract/kitchen.ts'
import { allow, type Handlers } from '../call.ts'
import { menuOf } from '../shop/menu.ts'

export const kitchenCalls: Handlers<typeof kitchen> = {
  'stalls/index/': allow(
    'staff',
    (_body, { sql, staff }) =>
      sql.all<Stall>`select id, name, store_id, salary_model from stalls where store_id = ${staff.store_id} order by id`,
  ),

  'dishes/category/': allow(
    'staff',
    (_body, { sql, staff }) =>
      sql.all<Category>`
      select id, name, type, store_id, is_show, sort from categories where store_id = ${staff.store_id} order by sort, id`,
  ),

  'dishes/index/': allow('staff', ({ key }, shop) => menuOf(shop, key)),
}
