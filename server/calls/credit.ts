/*
 * Answers the requests about customers who buy on account. The two lists turn start and end into
 * one period and hand on the remaining fields as paging. The two changes need a stronger right
 * than reading does and answer with a text for the user.
 */
import type { credit } from '#contract/credit.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { customerForm, customersOf, ordersOnAccount, removeCustomer, saveCustomer } from '../shop/books/credit.ts'
import { between } from '../shop/days.ts'

export const creditCalls: Handlers<typeof credit> = {
  'manager/charge/index/': allow('credit customers', ({ start, end, ...paging }, shop) =>
    customersOf(shop, between(start, end), paging),
  ),
  'manager/charge/handle/': saves(
    customerForm,
    allow('edit credit customers', (customer, shop) => {
      // True for a customer just added, false for one changed; the reply depends on nothing else.
      const isNew = saveCustomer(shop, customer)
      // No page puts a meal on account yet.
      return isNew ? '添加成功，收银时暂不能挂账' : '修改成功'
    }),
  ),
  'manager/charge/del/': allow('edit credit customers', ({ id }, shop) => {
    removeCustomer(shop, id)
    return '删除成功'
  }),
  'manager/charge/orders/': allow('credit customers', ({ account_id, start, end, ...paging }, shop) =>
    ordersOnAccount(shop, account_id, between(start, end), paging),
  ),
}
