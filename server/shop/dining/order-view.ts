import {
  itemType,
  lineStatus,
  orderType,
  paymentType,
  tableStatus,
  type DishKind,
  type LineStatus,
} from '#contract/codes.ts'
import type { Order, OrderDish, OrderProduct } from '#contract/orders.ts'
import { toYuan } from '../money.ts'
import { billOf, pricesNamed } from '../payments/due.ts'
import { whyUnpaid } from '../payments/outcome.ts'
import { unheard } from '../printers/queue.ts'
import type { StaffedShop } from '../shop.ts'
import { whyClosed } from '../orders/lines.ts'
import { type OrderRow } from '../orders/orders.ts'
import { answersOf } from './complaints.ts'
import { statusOf } from './tables.ts'

interface LineRow {
  id: number
  name: string
  photo: string
  is_product: number
  kind: DishKind
  quantity: number
  unit: string
  price: number
  vip_price: number
  status: LineStatus
  draft: number
  dish_id: number
  cart: string
  remark: string
  amount: number
  /** What it costs a member: as much as everybody, where it was paid that way or has to be */
  vip_amount: number
}

/**
 * Lines in the order in which they were placed. A draft counts as reserved: nobody makes it yet. `unpaid`: what members
 * are asked for those that are still to be paid, where that isn't the menu's price for them.
 */
export function linesOf({ sql }: StaffedShop, order_id: number, unpaid: { id: number; cost: number }[] = []) {
  const costs = new Map(unpaid.map(({ id, cost }) => [id, cost]))
  const lines = sql.all<LineRow>`
    select order_lines.id, order_lines.name, photo, is_product, dishes.type as kind, quantity, order_lines.unit, price,
      order_lines.vip_price,
      iif(draft, ${lineStatus.reserved}, status) as status, draft, dish_id, cart, amount,
      trim(coalesce(tables.name, '') || ' ' || remark) as remark,
      iif(vip = 0, amount, vip_amount) as vip_amount
    from order_lines join dishes on dishes.id = dish_id left join tables on tables.id = order_lines.for_table_id
    where order_lines.order_id = ${order_id} order by order_lines.id`
  return lines.map((line) => ({ ...line, vip_amount: costs.get(line.id) ?? line.vip_amount }))
}

const common = ({ id, vip_price, amount, vip_amount, unit, remark, draft, dish_id, cart }: LineRow) => ({
  id,
  vip_price: toYuan(vip_price),
  dishes_all_unit_price: toYuan(amount),
  all_vip_price: toYuan(vip_amount),
  unit,
  remark,
  draft,
  dish_id,
  cart,
})

const dish = (line: LineRow): OrderDish => ({
  ...common(line),
  dishes_name: line.name,
  dishes_food: line.photo,
  dishes_number: line.quantity,
  dishes_status: line.status,
  dishes_unit_price: toYuan(line.price),
  dishes_type: 0,
  kind: line.kind,
})

const product = (line: LineRow): OrderProduct => ({
  ...common(line),
  product_name: line.name,
  product_pic: line.photo,
  num: line.quantity,
  price: toYuan(line.price),
  status: line.status,
  type: itemType.product,
})

/** The table as this order has it, whoever may sit there by now. Of several tables, the one that is being served. */
function placeOf(shop: StaffedShop, order: OrderRow, served: number): Order['table'] {
  const table = shop.sql.get<{ id: number; name: string; area_name: string; locked: number; order_id: number | null }>`
    select tables.id, tables.name, areas.name as area_name, locked, order_id
    from tables join areas on areas.id = area_id where tables.id in (${served}, ${order.table_id})
    order by (tables.id = ${served} and order_id = ${order.id}) desc, tables.id = ${order.table_id} desc`
  const { settle_time, stage } = order
  const left = settle_time ? tableStatus.toClear : tableStatus.empty
  if (!table) return { id: 0, name: '', area_name: '', status: left }
  const { id, name, area_name, locked, order_id } = table
  const status = order_id === order.id ? statusOf({ locked, order_id, stage }) : left
  return { id, name, area_name, status }
}

/**
 * The chain's members have one balance, so what moved it is looked up in each store. Of an order in another one that tells
 * where, when and by whom; the rest is that store's own business.
 */
export function orderElsewhere(shop: StaffedShop, order_sn: string): Order | undefined {
  const order = shop.sql.get<OrderRow>`
    select orders.*, stage from orders join order_stages on order_stages.order_id = id
    where order_sn = ${order_sn} and store_id <> ${shop.staff.store_id}
      and exists (select 1 from balance_entries where order_id = orders.id)`
  if (!order) return
  const { type, create_time, employee_name, store_name, payment_scheme, coupons } = orderView(shop, order)
  return {
    order_sn,
    type,
    create_time,
    employee_name,
    store_name,
    payment_scheme,
    coupons,
    people: 0,
    desc: '',
    remark: '',
    closed: '',
    code: '',
    unheard: '',
    asked: '',
    cleared: true,
    dishes: [],
    product: [],
    table: { id: 0, name: '', area_name: '', status: tableStatus.empty },
    amount: 0,
    pay_amount: 0,
    amount_paid: 0,
    pay_status: 1,
    is_vip: 0,
    rest_type: paymentType.scan,
    user: null,
    paylist: [],
    discounted: [],
  }
}

/** What a recharge gave on top. */
const couponsWith = ({ sql }: StaffedShop, recharge_id: number) =>
  sql.all<Order['coupons'][number]>`
    select coupon_type, coupon_name from held_coupons join coupons on coupons.id = coupon_id
    where recharge_id = ${recharge_id} order by held_coupons.id`

interface Looking {
  /** The table that is being served, where the order has several */
  room_id?: number
  /** The code that the phone shows the guests */
  code?: number
}

export function orderView(shop: StaffedShop, order: OrderRow, { room_id = 0, code = 0 }: Looking = {}): Order {
  const { sql } = shop
  const { employee_name, store_name } = sql.get<{ employee_name: string; store_name: string }>`
    select accounts.name as employee_name, store_name from accounts, stores
    where accounts.id = ${order.employee_id} and stores.id = ${order.store_id}`!
  const { order_sn, type, people, start_time, create_time, desc, remark, payment_scheme } = order
  const answers = answersOf(shop, order.id)
  const named = pricesNamed(shop, order)
  const lines = linesOf(shop, order.id, named.unpaid).map((line) => ({
    ...line,
    remark: [line.remark, answers.get(line.id)?.said].filter(Boolean).join('\n'),
  }))
  const asked = lines.flatMap(({ id, name }) => {
    const complaint = answers.get(id)?.waits
    return complaint ? `${name}${complaint}` : []
  })
  return {
    order_sn,
    type,
    people,
    create_time: start_time ?? create_time,
    employee_name,
    store_name,
    desc,
    remark,
    payment_scheme,
    closed: whyClosed(shop, order) ?? '',
    cleared: order.stage === 'cleared',
    unheard: unheard(shop, order.id),
    asked: asked.join('、'),
    code: code ? whyUnpaid(shop, order.id, code, '客人已取消或超时未付款') : '',
    table: placeOf(shop, order, room_id),
    dishes: lines.filter((line) => !line.is_product).map(dish),
    product: lines.filter((line) => line.is_product).map(product),
    coupons: type === orderType.recharge ? couponsWith(shop, order.id) : [],
    ...billOf(shop, order, named),
  }
}
