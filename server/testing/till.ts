/*
 * Recharges a member's card with two requests: the first creates an order and answers with its
 * number, the second pays that order with a customer's code. The payment needs the number from the
 * creation, so pay chains them and throws on a refusal, while the single steps hand back the raw
 * reply.
 */
import { customer, type checkoutTable } from './checkout.ts'

export type Table = Awaited<ReturnType<typeof checkoutTable>>

/** Recharges of a member: `await till(table).pay(500, '充500送50')`, or step by step, with what is refused. */
export function till({ shop, cashier }: Pick<Table, 'shop' | 'cashier'>, user_id = 3) {
  const offer = (name: string) => shop.sql.get<{ id: number }>`select id from activities where name = ${name}`!.id
  // Without an activity the id sent is 0. Whatever is in more comes last and so overrides the
  // other fields.
  const create = (sum: number, activity = '', more = {}) =>
    cashier.ask('pay/newrecharge/', { user_id, sum, activity_id: activity ? offer(activity) : 0, ...more })
  const scan = (order_sn: string, sum: number, code = customer.pays) =>
    cashier.ask('/v2/pay/pay/', { order_sn, type: 2, code, sum })
  async function pay(sum: number, activity = '', more = {}, code = customer.pays) {
    const { code: refused, data: order_sn } = await create(sum, activity, more)
    if (refused) throw new Error(order_sn)
    const reply = await scan(order_sn, sum, code)
    if (reply.code) throw new Error(String(reply.data))
    return order_sn
  }
  return { offer, create, scan, pay, member: () => cashier.call('member/view/', { id: user_id }) }
}
