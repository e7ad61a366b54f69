import { kitchenCall, lineStatus } from '#contract/codes.ts'
import type { orders } from '#contract/orders.ts'
import { allow, type Handlers } from '../call.ts'
import { refuse } from '../shop/refusal.ts'
import { complain } from '../shop/dining/complaints.ts'
import { draftLines } from '../shop/orders/drafts.ts'
import { placeLines } from '../shop/orders/lines.ts'
import { orderList } from '../shop/figures/order-list.ts'
import { linesOf, orderElsewhere, orderView } from '../shop/dining/order-view.ts'
import { findOrder } from '../shop/orders/orders.ts'
import { printBill, printTickets } from '../shop/dining/printer.ts'
import { callUp, holdBack, setLineStatus, urge } from '../shop/dining/serving.ts'
import { tellFaults } from '../shop/printers/queue.ts'
import { billChanged, hasDrafts } from '../shop/payments/bill-changed.ts'
import { may } from '../shop/people/access.ts'
import { orderAt } from '../shop/dining/tables.ts'

const { returned, exchanged, gift } = lineStatus

export const orderCalls: Handlers<typeof orders> = {
  'order/': allow('order list', (asked, shop) => orderList(shop, asked)),
  'order/find/': allow('front hall', ({ room_id }, shop) => {
    const { id, order_sn } = orderAt(shop, room_id)
    return { order_sn, dishes: linesOf(shop, id).map(({ id, name }) => ({ id, dishes_name: name })) }
  }),
  'order/view/': allow('orders', ({ order_sn, ...looking }, shop) => {
    const elsewhere = orderElsewhere(shop, order_sn)
    if (elsewhere && may(shop, 'members')) return elsewhere
    const order = orderView(shop, findOrder(shop, order_sn), looking)
    // Only the checkout shows who the member is, and what they have.
    return !order.user || may(shop, 'front hall') ? order : { ...order, user: null }
  }),

  'order/order/': allow('front hall', ({ order_sn, dishes, cart }, shop) => {
    const order = findOrder(shop, order_sn)
    if (order.payment_scheme) refuse('本店先付款后下单，请先收款')
    placeLines(shop, order, dishes, { cart })
    billChanged(shop, order.id)
    return tellFaults(shop, order.id, '下单成功')
  }),
  'order/draft/': allow('front hall', ({ order_sn, dishes, cart }, shop) => {
    const order = findOrder(shop, order_sn)
    draftLines(shop, order, dishes, cart)
    billChanged(shop, order.id)
    return hasDrafts(shop, order.id) ? '' : tellFaults(shop, order.id, '下单成功')
  }),

  'order/status/': allow('dish states', ({ id, status }, shop) => setLineStatus(shop, id, status)),
  'orderdishes/handle/': allow('front hall', ({ order_sn, type, status }, shop) =>
    (status === kitchenCall.callUp ? callUp : urge)(shop, findOrder(shop, order_sn), type),
  ),
  'order/make/': allow('front hall', ({ order_sn }, shop) => callUp(shop, findOrder(shop, order_sn), 0)),
  'order/wait/': allow('front hall', ({ order_sn }, shop) => holdBack(shop, findOrder(shop, order_sn))),

  'order/back/': allow('front hall', ({ id, remark }, shop) => complain(shop, id, returned, remark)),
  'order/change/': allow('front hall', ({ id, remark }, shop) => complain(shop, id, exchanged, remark)),
  'order/gift/': allow('front hall', ({ id, remark }, shop) => complain(shop, id, gift, remark)),

  'printer/print/': allow('front hall', ({ order_sn }, shop) => printBill(shop, findOrder(shop, order_sn))),
  'printer/area/': allow('front hall', ({ order_sn }, shop) => printTickets(shop, findOrder(shop, order_sn))),
}
