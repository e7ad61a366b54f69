/*
 * Lets whoever holds 'dish stock' set what is left of a dish and read the log of such changes.
 */
import type { stock } from '#contract/stock.ts'
import { allow, type Handlers } from '../call.ts'
import { setStock, stockFrom, stockLog } from '../shop/menu/stock.ts'

export const stockCalls: Handlers<typeof stock> = {
  'dishes/out/': allow('dish stock', ({ id, stocks, stock_change }, shop) => {
    // stock_change is what the caller last read with the dish: after a colleague's change the
    // first attempt is refused, and the same one sent again goes through.
    setStock(shop, id, stockFrom(stocks), stock_change)
    return ''
  }),
  'dishes/log/': allow('dish stock', ({ start, end, employee_id, ...paging }, shop) =>
    stockLog(shop, { start, end, employee_id }, paging),
  ),
}
