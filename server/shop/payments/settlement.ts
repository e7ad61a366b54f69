import { orderType, paymentType, type PayType } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import { tell } from '../listener.ts'
import { yuanText } from '../money.ts'
import { orderById, type OrderRow } from '../orders/orders.ts'
import type { ActingShop, Shop } from '../shop.ts'
import { billChanged, hasDishes } from './bill-changed.ts'
import { due } from './due.ts'
import { addPayment, letGo } from './ledger.ts'
import { updatePrices } from './prices-left.ts'

/** Somebody checks the guests out. Less than one yuan may be let go, for each order once. */
export function settle(shop: ActingShop, order: OrderRow, payType: PayType = paymentType.scan) {
  if (order.settle_time) return
  if (order.close_time) refuse('该桌已清台')
  // What money has paid already isn't closed at the prices of the balance.
  const ordinary = due(shop, order.id)
  const by = ordinary.due < 100 ? paymentType.scan : payType
  const bill = by === paymentType.scan ? ordinary : due(shop, order.id, by)
  if (bill.due && bill.due + letGo(shop, order.id) >= 100) refuse(`还有${yuanText(bill.due)}未收，请收款后再结账`)
  if (!bill.isMeal) refuse('客人还未到店，不能结账')
  if (!bill.received && !hasDishes(shop, order.id)) refuse('没有要结账的菜，请在桌台页关闭桌台')
  if (bill.due > 0) addPayment(shop, order, { type: paymentType.rounding, amount: bill.due })
  billChanged(shop, order.id, { closes: true, payType: by })
}

/**
 * Opens a settled order again, as long as its guests' table was not cleared. No page asks for it, but the demo's people do.
 */
export function reverseCheckout(shop: ActingShop, order_id: number) {
  const { sql } = shop
  const order = orderById(shop, order_id)
  if (!order.settle_time || order.type === orderType.recharge) refuse('该订单还未结账')
  if (order.close_time) refuse('该订单的桌台已清台，不能反结账')
  sql.run`update orders set settle_time = null where id = ${order_id}`
  if (order.member_id) updatePrices(shop, order.member_id)
  // What a customer on account is spared was agreed with them, and stays so.
  const sum = isOnAccount(shop, order_id) ? 0 : letGo(shop, order_id)
  if (sum) addPayment(shop, order, { type: paymentType.rounding, amount: -sum })
  tell(shop, 'reversed', order_id)
}

const isOnAccount = ({ sql }: Shop, order_id: number) =>
  sql.get`select 1 from payments where order_id = ${order_id} and type = ${paymentType.account}` !== undefined
