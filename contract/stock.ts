import type { Category } from './kitchen.ts'
import type { PagedList } from './reply.ts'
import { body, day, id, oneOf, paging, text } from './schema.ts'

/** A change of what is left of a dish. */
export interface StockChange {
  id: number
  dishes_name: string
  /** Unix seconds */
  create_time: number
  stock_diff: number
  /** Who made it */
  name: string
}

export const stock = {
  'kitchen/category/index/': body({ ...paging, type: oneOf(0, 1).optional() }).gives<PagedList<Category>>(),
  /** Adds a category, or changes the one that `id` names. It belongs to the store of the session. */
  'kitchen/category/handle/': body({
    id: id.default(0),
    name: text.default(''),
    store_id: id.default(0),
    type: oneOf(0, 1).default(0),
  }).gives<''>(),
  'kitchen/category/del/': body({ id }).gives<''>(),

  /** Sets what is left; 0 marks the dish sold out. */
  'dishes/out/': body({ id, stocks: text }).gives<''>(),
  /** Of all days and people, or only from `start` to `end`, or of one of the staff. */
  'dishes/log/': body({
    ...paging,
    start: day.default(''),
    end: day.default(''),
    employee_id: id.default(0),
  }).gives<PagedList<StockChange>>(),
}
