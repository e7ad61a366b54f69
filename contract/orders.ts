import type { DishKind, LineStatus, PaymentScheme, TableStatus } from './codes.ts'
import { z } from 'zod'
import type { Bill } from './payments.ts'
import type { PagedList } from './reply.ts'
import { body, count, day, flag, id, list, oneOf, paging, quantity, text } from './schema.ts'
import type { OrderNumber } from './tables.ts'

interface OrderLine {
  id: number
  /** One portion, and one for members */
  vip_price: number
  /** The whole line: 0 once it was returned, exchanged or given away */
  dishes_all_unit_price: number
  all_vip_price: number
  remark: string
  /** 1 placed as soon as it is paid */
  draft: number
  dish_id: number
  /** The phone's cart that it came from */
  cart: string
}

export interface OrderDish extends OrderLine {
  dishes_name: string
  dishes_food: string
  dishes_number: number
  dishes_status: LineStatus
  dishes_unit_price: number
  /** 0 a dish */
  dishes_type: 0
  /** What kind of dish: see `dishKindLabels` */
  kind: DishKind
}

/** A finished good of an order. */
export interface OrderProduct extends OrderLine {
  product_name: string
  product_pic: string
  num: number
  price: number
  status: LineStatus
  /** 1 a finished good */
  type: 1
}

/** An order with its lines; what was paid stands in its `Bill`. */
export interface Order extends Bill {
  order_sn: string
  /** 1 recharge, 2 table, 4 reservation, 5 several tables */
  type: number
  people: number
  /** Unix seconds */
  create_time: number
  employee_name: string
  store_name: string
  /** Note made when the table was opened */
  desc: string
  remark: string
  /** 0 pay after eating, 1 pay first */
  payment_scheme: PaymentScheme
  /** `status` as on the table map */
  table: { id: number; name: string; area_name: string; status: TableStatus }
  dishes: OrderDish[]
  product: OrderProduct[]
}

/** An order among those of some days. */
export interface OrderListRow {
  id: number
  /** 1 recharge, 2 table, 4 reservation, 5 several tables */
  type: number
  order_sn: string
  /** The order, when several tables share it */
  merge_sn: string
  area_name: string
  table_name: string
  room_id: number
  /** At ordinary prices, and at those for members */
  amount: number
  vip_amount: number
  /** 1 member prices apply */
  is_vip: 0 | 1
  /** Who opened the table */
  user_name: string
  create_time: number
}

export interface OrderList extends PagedList<OrderListRow> {
  /** Of all the orders, on whatever page: received, gross, granted by coupons, and let go at the checkout */
  statistics: { paid: number; sum: number; coupons: number; rounding: number }
}

const cart = {
  order_sn: text,
  /** Names the cart of one phone: sent again, what came of it the first time isn't ordered twice. */
  cart: text.default(''),
  room_id: id.default(0),
  dishes: list(
    z.object({
      id,
      num: quantity,
      /** 1 a finished good */
      type: oneOf(0, 1).default(0),
      is_wait: flag.default(false),
      remark: list(text).default([]),
    }),
  ),
}

const complaint = { id, remark: text.default(''), approver_id: text.default(''), cc_id: text.default('') }

export const orders = {
  /** `time`: 0 today, 1 this month, 2 last month, 3 from `start` to `end`. Without a `search_key` any of them may match. */
  'order/': body({
    ...paging,
    type: count.default(0),
    time: oneOf(0, 1, 2, 3).default(0),
    start: day.default(''),
    end: day.default(''),
    search_key: z.enum(['', 'area_id', 'room_id', 'phone']).default(''),
    search_val: text.default(''),
  }).gives<OrderList>(),
  /** The order at a table, refused where there is none. */
  'order/find/': body({ room_id: id }).gives<OrderNumber & { dishes: { id: number; dishes_name: string }[] }>(),
  /** `room_id`: the table being served, where the order has several */
  'order/view/': body({ order_sn: text, room_id: id.optional() }).gives<Order>(),
  'order/order/': body(cart).gives<string>(),
  /** In a store that is paid first, the lines go up before the payment and are placed once that is made. */
  'order/draft/': body(cart).gives<''>(),

  /** 2 making, 3 served, 7 urged */
  'order/status/': body({ id, status: oneOf(2, 3, 7) }).gives<string>(),
  /** Calls up (1) or urges (2) all dishes of a kind: 0 all, 1 hot, 2 cold, 3 staple. */
  'orderdishes/handle/': body({ order_sn: text, type: oneOf(0, 1, 2, 3), status: oneOf(1, 2) }).gives<string>(),
  /** Has the kitchen make all that waits, or wait with all that it has not begun. */
  'order/make/': body({ order_sn: text }).gives<string>(),
  'order/wait/': body({ order_sn: text }).gives<string>(),

  /** The reply tells whether the dish is off the bill, or was paid and waits for a manager's consent. */
  'order/back/': body({ id, remark: text.default(''), type: text.default('') }).gives<string>(),
  'order/change/': body(complaint).gives<string>(),
  'order/gift/': body({ ...complaint, type: text.default('') }).gives<string>(),

  'printer/print/': body({ order_sn: text, task: count.default(11) }).gives<string>(),
  'printer/area/': body({ order_sn: text, task: count.default(11) }).gives<string>(),
}
