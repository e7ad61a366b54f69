/*
 * Ties `dishes/out/` and `dishes/log/` to functions giving whole replies.
 */
import { request } from './post.ts'

export const reqDishesOut = request('dishes/out/')
export const reqBalanceRecord = request('dishes/log/')
