/*
 * Answers the kitchen's requests about dishes: each handler names the right it needs, passes the
 * fields on to the shop's menu functions and shapes what comes back. Reading a dish is open to
 * staff, while sales and shelf records have a right of their own. Shelf changes take one id or a
 * list, flattened to a list either way.
 */
import type { dishes } from '#contract/dishes.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { between } from '../shop/days.ts'
import { salesOf } from '../shop/figures/sales.ts'
import { attributes } from '../shop/menu/attributes.ts'
import { baseItem, dishDetail, dishForm, removeDish, saveDish } from '../shop/menu/catalogue.ts'
import { setShelf, shelfLog } from '../shop/menu/shelf.ts'
import { toYuan } from '../shop/money.ts'
import { ensureMay } from '../shop/people/access.ts'

export const dishCalls: Handlers<typeof dishes> = {
  'kitchen/dishes/view/': allow('staff', ({ id }, shop) => dishDetail(shop, id)),
  'kitchen/dishes/handle/': saves(
    dishForm,
    allow('offer dishes', ({ id, desc, ...changes }, shop) => {
      // An id means an existing dish is edited, which takes a second right; adding one needs only
      // the right above. The check must come before the save, or a refused edit would already be
      // stored.
      if (id) ensureMay(shop, 'edit dishes')
      // The fields of desc are laid flat beside the others and win where a name occurs in both.
      saveDish(shop, id, { ...changes, ...desc })
      return ''
    }),
  ),
  'kitchen/dishes/del/': allow('edit dishes', ({ id }, shop) => {
    removeDish(shop, id)
    return ''
  }),
  'kitchen/dishes/update/': allow('offer dishes', ({ id, type, remark }, shop) =>
    setShelf(shop, [id].flat(), type, remark),
  ),
  'kitchen/dishes/attr/': allow('staff', () => attributes),
  'kitchen/dishes/getbase/': allow('staff', (_body, shop) => ({ name: baseItem(shop)?.name ?? '' })),

  'kitchen/dishes/logs/': allow('dish records', ({ id, start, end, ...paging }, shop) => {
    const sales = salesOf(shop, id, between(start, end), paging)
    return {
      ...sales,
      data: sales.data.map((line) => ({
        id: line.id,
        order_sn: line.order_sn,
        table_name: line.table_name ?? '',
        create_time: line.create_time,
        is_vip: line.vip ?? 0,
        all_vip_price: toYuan(line.vip_amount),
        dishes_all_unit_price: toYuan(line.amount),
        dishes_number: line.quantity,
        dishes_unit: line.unit,
        stall_name: line.stall_name ?? '',
      })),
    }
  }),
  'kitchen/dishes/statuslog/': allow('dish records', ({ id, start, end, status, ...paging }, shop) =>
    shelfLog(shop, { id, start, end, status }, paging),
  ),
}
