import type { Category, kitchen, Stall } from '../../contract/kitchen.ts'
import { allow, type Handlers } from '../call.ts'
import { dishesOf, menuOf } from '../shop/menu.ts'
import { paged } from '../shop/paging.ts'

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

  'kitchen/dishes/index/': allow('staff', ({ key, class_id, is_product, ...paging }, shop) => {
    const dishes = dishesOf(shop, { key, class_id, is_product })
    return paging.nopage ? dishes : paged(paging, dishes.length, (size, from) => dishes.slice(from, from + size))
  }),

  'dishes/index/': allow('staff', ({ key }, shop) => menuOf(shop, key)),
}
