/*
 * Callers for single dishes and their records; the dish lists are in `api/kitchen.ts`.
 */
import { request } from './post.ts'

export const reqDishesDetails = request('kitchen/dishes/view/')
export const reqAddDishes = request('kitchen/dishes/handle/')
/**
 * Same path and types as `reqAddDishes`, so it is the body that has to say which of the two is
 * meant.
 */
export const reqEditDishes = request('kitchen/dishes/handle/')
export const reqDishesDel = request('kitchen/dishes/del/')
export const reqKitchenUpdate = request('kitchen/dishes/update/')
export const reqGetDishesAttr = request('kitchen/dishes/attr/')
export const reqGetdishesBase = request('kitchen/dishes/getbase/')
export const reqDishesOrderRecord = request('kitchen/dishes/logs/')
export const reqDishesOperateRecord = request('kitchen/dishes/statuslog/')
