/*
 * Callers for stalls, dish categories and dish lists. `request` types a reply by its path alone,
 * while the full dish list gives an array or a page depending on the filter, hence its cast to two
 * overloads.
 */
import type { BodyOf, Calls } from '#contract/index.ts'
import type { Dish } from '#contract/kitchen.ts'
import type { ApiReply, PagedList } from '#contract/reply.ts'
import { request } from './post.ts'

type DishFilter = BodyOf<Calls['kitchen/dishes/index/']>

export const reqStallsListEmployee = request('stalls/index/')
export const reqCategoryList = request('dishes/category/')
export const reqKitchenList = request('kitchen/category/index/')
export const reqAddKitchen = request('kitchen/category/handle/')
export const reqEditKitchen = request('kitchen/category/handle/')
export const reqDelKitchen = request('kitchen/category/del/')
export const reqDishesListAll = request('dishes/index/')

/** A page of dishes; with `nopage` all of them at once. */
export const reqDishesList = request('kitchen/dishes/index/') as {
  /**
   * Has to stand first: TypeScript takes the first overload that fits, and a filter with `nopage:
   * 1` fits both.
   */
  (filter: DishFilter & { nopage: 1 }): Promise<ApiReply<Dish[]>>
  (filter: DishFilter): Promise<ApiReply<PagedList<Dish>>>
}
