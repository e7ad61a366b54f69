import {
  dishKind,
  itemType,
  kitchenCall,
  lineStatus,
  type CouponType,
  type DishKind,
  type LineStatus,
  type OrderType,
  type PaymentScheme,
  type TableStatus,
} from './codes.ts'
import { z } from 'zod'
import type { Bill } from './payments.ts'
import type { PagedList } from './reply.ts'
import { body, codeOf, count, day, flag, id, list, oneOf, paging, quantity, text, yuan } from './schema.ts'
import type { OrderNumber } from './tables.ts'

interface OrderLine {
  id: number
  /** One portion, and one for members */
  vip_price: number
  /** The whole line: 0 once it was returned, exchanged or given away */
  dishes_all_unit_price: number
  all_vip_price: number
  /** What one portion is: 份, or 斤 of what is weighed */
  unit: string
  /** With the table that it is for, and what a manager has said who was asked to take it off the bill */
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
  dishes_type: typeof itemType.dish
  kind: DishKind
}

/** A finished good of an order. */
export interface OrderProduct extends OrderLine {
  product_name: string
  product_pic: string
  num: number
  price: number
  status: LineStatus
  type: typeof itemType.product
}

/** An order with its lines; what was paid stands in its `Bill`. */
export interface Order extends Bill {
  order_sn: string
  type: OrderType
  people: number
  /** Unix seconds: when the guests sat down, and until then when it was made */
  create_time: number
  employee_name: string
  store_name: string
  /** Note made when the table was opened */
  desc: string
  remark: string
  payment_scheme: PaymentScheme
  /** Why it takes no more dishes and its guests don't move, in words for the waiter; empty as long as they can */
  closed: string
  /** Which stations have no paper of it, for whoever can tell them; empty where nobody has to */
  unheard: string
  /** Dishes that a manager was asked to take off the bill, and hasn't answered yet */
  asked: string
  /** Its guests have gone: the kitchen has nothing left to do for them */
  cleared: boolean
  /** `status` as on the table map */
  table: { id: number; name: string; area_name: string; status: TableStatus }
  dishes: OrderDish[]
  product: OrderProduct[]
  /** Why its guests can't pay the code any more that the phone shows them; empty as long as they can, or have */
  code: string
  /** What a recharge gave */
  coupons: { coupon_type: CouponType; coupon_name: string }[]
}

/** An order among those of some days. */
export interface OrderListRow {
  id: number
  type: OrderType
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
      type: codeOf(itemType).default(itemType.dish),
      is_wait: flag.default(false),
      remark: list(text).default([]),
      /** As the phone's menu had it: refused if that has changed since */
      seen: z
        .object({ name: text, price: yuan, vip_price: yuan, unit: text.optional(), by_weight: oneOf(0, 1).optional() })
        .optional(),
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
  /** `room_id`: the table being served, where the order has several; `code`: the one that the phone shows its guests */
  'order/view/': body({ order_sn: text, room_id: id.optional(), code: id.optional() }).gives<Order>(),
  'order/order/': body(cart).gives<string>(),
  /**
   * In a store that is paid first, the lines go up before the payment and are placed once that is made. Where nothing is to
   * be paid, they are placed at once, and the reply says so.
   */
  'order/draft/': body(cart).gives<string>(),

  'order/status/': body({ id, status: oneOf(lineStatus.making, lineStatus.served, lineStatus.urged) }).gives<string>(),
  /** Calls up or urges all dishes of a kind, or with `type` 0 all that there are. */
  'orderdishes/handle/': body({
    order_sn: text,
    type: oneOf(0, dishKind.hot, dishKind.cold, dishKind.staple),
    status: codeOf(kitchenCall),
  }).gives<string>(),
  /** Has the kitchen make all that waits, or wait with all that it has not begun. */
  'order/make/': body({ order_sn: text }).gives<string>(),
  'order/wait/': body({ order_sn: text }).gives<string>(),

  /** The reply tells whether the dish is off the bill, or was paid and waits for a manager's authorization. */
  'order/back/': body({ id, remark: text.default(''), type: text.default('') }).gives<string>(),
  'order/change/': body(complaint).gives<string>(),
  'order/gift/': body({ ...complaint, type: text.default('') }).gives<string>(),

  'printer/print/': body({ order_sn: text, task: count.default(11) }).gives<string>(),
  'printer/area/': body({ order_sn: text, task: count.default(11) }).gives<string>(),
}
