import { request } from './post.ts'

export const reqSearchOrder = request('order/find/')
export const reqOrderDetail = request('order/view/')
/** A cart is placed once, also when it was changed after the reply to the first try was lost. */
export const reqOrder = request('order/order/', ({ order_sn }) => String(order_sn))
export const reqOrderDraft = request('order/draft/')
export const reqOrderStatus = request('order/status/')
export const reqDishesHandle = request('orderdishes/handle/')
export const reqOrderBack = request('order/back/')
export const reqChangeOrder = request('order/change/')
export const reqOrderGift = request('order/gift/')
export const reqPrint = request('printer/print/')
export const reqPrintArea = request('printer/area/')
