/*
 * Answers the calls about stations, dish categories and dishes. Any of them that reads asks for
 * 'staff', while changes to categories ask for 'dish categories'. The dish list has two shapes: a
 * bare array with nopage, otherwise a page, to which sales and bonus are added for those with the
 * right 'dish costs'.
 */
import type { kitchen } from '#contract/kitchen.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { soldPortions } from '../shop/figures/sales.ts'
import { categoriesOf, deleteCategory, findCategory, saveCategory } from '../shop/menu/categories.ts'
import { dishesOf, menuOf } from '../shop/menu/dishes.ts'
import { toYuan } from '../shop/money.ts'
import { pageOf } from '../shop/paging.ts'
import { dividendPerPortion } from '../shop/pay/dish-dividends.ts'
import { may } from '../shop/people/access.ts'
import { stationsOf } from '../shop/places/stations.ts'
import { saved } from '../shop/said.ts'

export const kitchenCalls: Handlers<typeof kitchen> = {
  'stalls/index/': allow('staff', (_body, shop) => stationsOf(shop)),

  'dishes/category/': allow('staff', (_body, shop) => categoriesOf(shop)),
  'kitchen/category/index/': allow('staff', ({ type, ...paging }, shop) => pageOf(categoriesOf(shop, type), paging)),
  'kitchen/category/handle/': saves(
    findCategory,
    allow('dish categories', (category, shop) => {
      saveCategory(shop, category)
      return saved(category)
    }),
  ),
  'kitchen/category/del/': allow('dish categories', ({ id }, shop) => {
    // A category that still holds dishes is refused in here, so the reply below is reached only
    // after a deletion.
    deleteCategory(shop, id)
    return ''
  }),

  'kitchen/dishes/index/': allow('staff', ({ key, class_id, is_product, is_show, ...paging }, shop) => {
    // Whoever pages through them keeps the menu, and looks for what is new.
    const dishes = dishesOf(shop, { key, class_id, is_product, is_show, newestFirst: !paging.nopage })
    if (paging.nopage) return dishes
    const page = pageOf(dishes, paging)
    // Times its price, what was sold of a dish is what the shop took.
    if (!may(shop, 'dish costs')) return page
    // Sales and dividends are looked up for the dishes of this page only, so paging has to come
    // first.
    const ids = page.data.map(({ id }) => id)
    // Both calls return a function that gives the figure for one dish id, so each is called once
    // per page and not once per dish.
    const [sold, bonus] = [soldPortions(shop, ids), dividendPerPortion(shop, ids)]
    return {
      ...page,
      data: page.data.map((dish) => ({ ...dish, volume: sold(dish.id), bonus: toYuan(bonus(dish.id)) })),
    }
  }),

  'dishes/index/': allow('staff', ({ key }, shop) => menuOf(shop, key)),
}
