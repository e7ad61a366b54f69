import { checkoutTable } from './checkout.ts'
import { testShop } from '../testing.ts'
import { catchUp } from '../shop/payments/collecting.ts'
import { decide } from '../shop/payments/provider.ts'

export interface Rules {
  paysFirst?: boolean
  /** Member prices and coupons don't go together */
  eitherOr?: boolean
}

/** A table, a manager, and a shop that keeps to these rules. */
export async function billTable({ paysFirst = false, eitherOr = false }: Rules = {}) {
  const base = testShop()
  const { sql } = base.shop
  sql.run`update stores set payment_scheme = ${Number(paysFirst)}, discount_mode = ${Number(!eitherOr)}`
  const table = await checkoutTable({ base })
  const { cashier, order_sn, cart, view } = table
  const manager = base.phone('jingli')
  const order = (wanted: Record<string, number>) =>
    cashier.call(paysFirst ? 'order/draft/' : 'order/order/', { order_sn, dishes: cart(wanted) })
  const lineOf = async (name: string) => (await view()).dishes.find(({ dishes_name }) => dishes_name === name)!
  const complain = async (name: string, way: 'back' | 'gift' | 'change' = 'back') =>
    cashier.call(`order/${way}/`, { id: (await lineOf(name)).id })
  /** The manager reads the latest request, and agrees to it. Tells the sum. */
  async function agree() {
    const { id } = (await manager.call('manager/authorization/index/', {})).data[0]!
    const { sum } = await manager.call('manager/authorization/view/', { id })
    await manager.call('manager/authorization/approve/', { id, sum })
    return sum
  }
  const showCode = async () => cashier.call('order/qrpay/', { order_sn, sum: await table.payable() })
  async function payCode() {
    decide(base.shop, sql.get<{ pay_no: string }>`select pay_no from payments where status = 0`!.pay_no, true)
    await catchUp(base.shop)
  }
  const held = async () => {
    const { coupon_list } = await cashier.call('member/view/', { id: 1 })
    return coupon_list.map(({ coupon_name }) => coupon_name)
  }
  return { ...table, manager, order, lineOf, complain, agree, showCode, payCode, held }
}
