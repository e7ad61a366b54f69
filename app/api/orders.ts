/*
 * Callers for orders, their dishes and printing, each resolving to the whole reply.
 */
import { request } from './post.ts'

export const reqOrderList = request('order/')
export const reqSearchOrder = request('order/find/')
export const reqOrderDetail = request('order/view/')
export const reqOrderView = reqOrderDetail
/**
 * Outside a form, the same body sent again within two minutes of a lost reply keeps its number,
 * unless another call has changed the shop; one dish more makes it a new order.
 */
export const reqOrder = request('order/order/')
export const reqOrderDraft = request('order/draft/')
export const reqOrderStatus = request('order/status/')
export const reqDishesHandle = request('orderdishes/handle/')
export const reqWakeAllDishes = request('order/make/')
export const reqOrderWait = request('order/wait/')
export const reqOrderBack = request('order/back/')
export const reqChangeOrder = request('order/change/')
export const reqOrderGift = request('order/gift/')
export const reqPrint = request('printer/print/')
export const reqPrintArea = request('printer/area/')
