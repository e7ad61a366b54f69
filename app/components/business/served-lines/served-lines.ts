import { lineStatus, lineStatusLabels, type DishKind, type ItemType, type LineStatus } from '#contract/codes.ts'
import type { Order, OrderDish } from '#contract/orders.ts'
import { sumOf } from '#app/utils/money.ts'

/** A line of an order as the table sees it: a bottle of beer stands among the dishes. */
export interface ServedLine extends Pick<
  OrderDish,
  'id' | 'vip_price' | 'all_vip_price' | 'unit' | 'remark' | 'draft'
> {
  name: string
  picture: string
  quantity: number
  /** Of one portion */
  price: number
  dishes_all_unit_price: number
  status: LineStatus
  type: ItemType
  /** Of a dish */
  kind?: DishKind
}

export const servedLines = ({ dishes, product }: Order): ServedLine[] => [
  ...dishes.map((dish) => ({
    ...dish,
    name: dish.dishes_name,
    picture: dish.dishes_food,
    quantity: dish.dishes_number,
    price: dish.dishes_unit_price,
    status: dish.dishes_status,
    type: dish.dishes_type,
  })),
  ...product.map((good) => ({ ...good, name: good.product_name, picture: good.product_pic, quantity: good.num })),
]

export const stateOf = ({ draft, status }: ServedLine) => (draft ? '待付款' : lineStatusLabels[status])

const { refunded, returned, exchanged } = lineStatus
const over: LineStatus[] = [refunded, returned, exchanged]
/** Such a line never changes again. */
export const isOver = ({ status }: ServedLine) => over.includes(status)

/** Whether the kitchen has it, so that a waiter can tell how far it is. */
export const isServed = (line: ServedLine) => !line.draft && !isOver(line)

export const totalsOf = (lines: ServedLine[]) => ({
  quantity: sumOf(lines.map(({ quantity }) => quantity)),
  total: sumOf(lines.map((line) => line.dishes_all_unit_price)),
  memberTotal: sumOf(lines.map((line) => line.all_vip_price)),
})
