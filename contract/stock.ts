import type { PagedList } from './reply.ts'
import { body, day, id, paging, text } from './schema.ts'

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
  /** Sets what is left; 0 marks the dish sold out. `stock_change` is the dish's as it was read. */
  'dishes/out/': body({ id, stocks: text, stock_change: id.optional() }).gives<''>(),
  /** Of all days and people, or only from `start` to `end`, or of one of the staff. */
  'dishes/log/': body({
    ...paging,
    start: day.default(''),
    end: day.default(''),
    employee_id: id.default(0),
  }).gives<PagedList<StockChange>>(),
}
