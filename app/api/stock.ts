import { request } from './post.ts'

export const reqKitchenList = request('kitchen/category/index/')
export const reqAddKitchen = request('kitchen/category/handle/')
export const reqEditKitchen = request('kitchen/category/handle/')
export const reqDelKitchen = request('kitchen/category/del/')
export const reqDishesOut = request('dishes/out/')
export const reqBalanceRecord = request('dishes/log/')
