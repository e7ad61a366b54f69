import type { LineStatus, Order, OrderDish, OrderProduct } from '../../contract/orders.ts'
import { billOf } from './due.ts'
import { toYuan } from './money.ts'
import type { OrderRow } from './orders.ts'
import type { StaffedShop } from './shop.ts'
import { tableStatus } from './tables.ts'

interface LineRow {
  id: number
  name: string
  photo: string
  is_product: number
  quantity: number
  price: number
  vip_price: number
  status: LineStatus
  draft: number
  dish_id: number
  cart: string
  remark: string
  amount: number
  vip_amount: number
}

/** Lines in the order in which they were placed. A draft counts as reserved: nobody makes it yet. */
export const linesOf = ({ sql }: StaffedShop, order_id: number) =>
  sql.all<LineRow>`
    select order_lines.id, order_lines.name, photo, is_product, quantity, price, order_lines.vip_price,
      iif(order_lines.draft = 1, 1, status) as status, order_lines.draft, order_lines.dish_id, cart, remark,
      amount, vip_amount
    from order_lines
    join line_amounts on line_amounts.id = order_lines.id
    join dishes on dishes.id = order_lines.dish_id
    where order_lines.order_id = ${order_id} order by order_lines.id`

const common = ({ id, vip_price, amount, vip_amount, remark, draft, dish_id, cart }: LineRow) => ({
  id,
  vip_price: toYuan(vip_price),
  dishes_all_unit_price: toYuan(amount),
  all_vip_price: toYuan(vip_amount),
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
})

const product = (line: LineRow): OrderProduct => ({
  ...common(line),
  product_name: line.name,
  product_pic: line.photo,
  num: line.quantity,
  price: toYuan(line.price),
  status: line.status,
  type: 1,
})

interface Place {
  id: number
  name: string
  area_name: string
  locked: number
  order_id: number | null
  settle_time: number | null
}

/** The table as this order has it, whoever may sit there by now. */
function placeOf({ sql }: StaffedShop, order: OrderRow): Order['table'] {
  const table = sql.get<Place>`
    select tables.id, tables.name, areas.name as area_name, locked, order_id
    from tables join areas on areas.id = area_id where tables.id = ${order.table_id}`
  const { id = 0, name = '', area_name = '' } = table ?? {}
  const { settle_time } = order
  const here = table?.order_id === order.id
  const left = { locked: 0, order_id: settle_time && order.id, settle_time }
  return { id, name, area_name, status: tableStatus(here ? { ...table!, settle_time } : left) }
}

export function orderView(shop: StaffedShop, order: OrderRow): Order {
  const { sql } = shop
  const { employee_name, store_name } = sql.get<{ employee_name: string; store_name: string }>`
    select accounts.name as employee_name, store_name from accounts, stores
    where accounts.id = ${order.employee_id} and stores.id = ${order.store_id}`!
  const { order_sn, type, people, create_time, desc, remark, payment_scheme } = order
  const lines = linesOf(shop, order.id)
  return {
    order_sn,
    type,
    people,
    create_time,
    employee_name,
    store_name,
    desc,
    remark,
    payment_scheme,
    table: placeOf(shop, order),
    dishes: lines.filter((line) => !line.is_product).map(dish),
    product: lines.filter((line) => line.is_product).map(product),
    ...billOf(shop, order.id),
  }
}
