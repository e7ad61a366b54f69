/*
 * Callers for the front desk's products; `handle/` and `update/` are separate calls, and so are
 * the two logs.
 */
import { request } from './post.ts'

export const reqProductList = request('front/product/index/')
export const reqProductDetail = request('front/product/view/')
export const reqAddProduct = request('front/product/handle/')
export const reqProductUpdate = request('front/product/update/')
export const reqProductLog = request('front/product/logs/')
export const reqProductStatusLog = request('front/product/statuslog/')
