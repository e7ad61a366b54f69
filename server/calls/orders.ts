/*
 * Answers the calls about an order: finding and viewing it, adding dishes to it, moving its lines
 * through the kitchen, complaints and printing. Calls that concern the kitchen go through heard,
 * which looks up the order, lets the answer do its work and then adds what withUnheard has to say.
 * New lines and drafts are stored first, and billChanged follows with the order's id.
 */
import { kitchenCall, lineStatus } from '#contract/codes.ts'
import type { orders } from '#contract/orders.ts'
import { allow, type Handlers } from '../call.ts'
import type { Right } from '../rights/index.ts'
import { refuse } from '../shop/refusal.ts'
import { complain } from '../shop/dining/complaints.ts'
import { draftLines } from '../shop/orders/drafts.ts'
import { findLine, placeLines } from '../shop/orders/lines.ts'
import { orderList } from '../shop/figures/order-list.ts'
import { linesOf, orderElsewhere, orderView } from '../shop/dining/order-view.ts'
import { findOrder, orderById, type OrderRow } from '../shop/orders/orders.ts'
import { printBill } from '../shop/dining/guests-bill.ts'
import { callUp, holdBack, printTickets, setLineStatus, urge } from '../shop/dining/serving.ts'
import { withUnheard } from '../shop/printers/queue.ts'
import { billChanged, hasDrafts } from '../shop/payments/bill-changed.ts'
import { may } from '../shop/people/access.ts'
import type { StaffedShop } from '../shop/shop.ts'
import { orderAt } from '../shop/dining/tables.ts'

/**
 * order/back/, order/change/ and order/gift/ differ only in which of these states they hand to
 * complain.
 */
const { returned, exchanged, gift } = lineStatus

/** What the kitchen has to hear of, with an order or one of its lines. The answer also says which stations don't. */
const heard = <Asked extends { order_sn: string } | { id: number }>(
  right: Right,
  answer: (asked: Asked, shop: StaffedShop, order: OrderRow) => string,
) =>
  allow(right, (asked: Asked, shop) => {
    // An id in the body is taken for that of a line, and the order is the one the line belongs to.
    // A call whose id means something else can't use heard.
    const order = 'id' in asked ? orderById(shop, findLine(shop, asked.id).order_id) : findOrder(shop, asked.order_sn)
    const told = answer(asked, shop, order)
    // An empty sentence goes back as it is, without a look at the stations.
    return told && withUnheard(shop, order.id, told)
  })

export const orderCalls: Handlers<typeof orders> = {
  'order/': allow('order list', (asked, shop) => orderList(shop, asked)),
  'order/find/': allow('front hall', ({ room_id }, shop) => {
    const { id, order_sn } = orderAt(shop, room_id)
    return { order_sn, dishes: linesOf(shop, id).map(({ id, name }) => ({ id, dishes_name: name })) }
  }),
  'order/view/': allow('orders', ({ order_sn, ...looking }, shop) => {
    // Comes before findOrder, which refuses an order_sn it doesn't find in this shop. Staff
    // without the right 'members' go on to findOrder.
    const elsewhere = orderElsewhere(shop, order_sn)
    if (elsewhere && may(shop, 'members')) return elsewhere
    const order = orderView(shop, findOrder(shop, order_sn), looking)
    // Only the checkout shows who the member is, and what they have.
    return !order.user || may(shop, 'front hall') ? order : { ...order, user: null }
  }),

  'order/order/': heard('front hall', ({ dishes, cart, room_id }, shop, order) => {
    // An order with a payment_scheme takes its dishes through order/draft/. The refusal comes
    // before placeLines, so no stock is taken.
    if (order.payment_scheme) refuse('本店先付款后下单，请先收款')
    placeLines(shop, order, dishes, { cart, room_id })
    billChanged(shop, order.id)
    return '下单成功'
  }),
  'order/draft/': heard('front hall', ({ dishes, cart, room_id }, shop, order) => {
    draftLines(shop, order, dishes, { cart, room_id })
    billChanged(shop, order.id)
    // Asked after billChanged: drafts that are left still wait for payment, so the reply doesn't
    // say that they were placed.
    return hasDrafts(shop, order.id) ? '' : '下单成功'
  }),

  'order/status/': heard('dish states', ({ id, status }, shop) => setLineStatus(shop, id, status)),
  'orderdishes/handle/': heard('front hall', ({ type, status }, shop, order) =>
    (status === kitchenCall.callUp ? callUp : urge)(shop, order, type),
  ),
  'order/make/': heard('front hall', (_, shop, order) => callUp(shop, order, 0)),
  'order/wait/': heard('front hall', (_, shop, order) => holdBack(shop, order)),

  'order/back/': heard('front hall', ({ id, remark }, shop) => complain(shop, id, returned, remark)),
  'order/change/': heard('front hall', ({ id, remark }, shop) => complain(shop, id, exchanged, remark)),
  'order/gift/': heard('front hall', ({ id, remark }, shop) => complain(shop, id, gift, remark)),

  'printer/print/': allow('front hall', ({ order_sn }, shop) => printBill(shop, findOrder(shop, order_sn))),
  'printer/area/': heard('front hall', (_, shop, order) => printTickets(shop, order)),
}
