import type { stock } from '#contract/stock.ts'
import { allow, type Handlers } from '../call.ts'
import { refuse } from '../shop/refusal.ts'
import { setStock, stockLog } from '../shop/menu/stock.ts'

export const stockCalls: Handlers<typeof stock> = {
  'dishes/out/': allow('dish stock', ({ id, stocks }, shop) => {
    if (!/^\d{1,6}(\.\d{1,2})?$/.test(stocks.trim())) refuse('请输入正确的余量')
    setStock(shop, id, Number(stocks))
    return ''
  }),
  'dishes/log/': allow('dish stock', ({ start, end, employee_id, ...paging }, shop) =>
    stockLog(shop, { start, end, employee_id }, paging),
  ),
}
