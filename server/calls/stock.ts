import type { stock } from '../../contract/stock.ts'
import { allow, refuse, type Handlers } from '../call.ts'
import { categoryList, deleteCategory, saveCategory } from '../shop/categories.ts'
import { setStock, stockLog } from '../shop/stock.ts'

const done = ''

export const stockCalls: Handlers<typeof stock> = {
  'kitchen/category/index/': allow('staff', ({ type = null, ...paging }, shop) => categoryList(shop, type, paging)),
  'kitchen/category/handle/': allow('dish categories', (category, shop) => {
    saveCategory(shop, category)
    return done
  }),
  'kitchen/category/del/': allow('dish categories', ({ id }, shop) => {
    deleteCategory(shop, id)
    return done
  }),

  'dishes/out/': allow('dish stock', ({ id, stocks }, shop) => {
    if (!/^\d{1,6}(\.\d{1,2})?$/.test(stocks.trim())) refuse('请输入正确的余量')
    setStock(shop, id, Number(stocks))
    return done
  }),
  'dishes/log/': allow('dish stock', ({ start, end, employee_id, ...paging }, shop) =>
    stockLog(shop, { start, end, employee_id }, paging),
  ),
}
