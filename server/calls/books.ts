/*
 * Connects the bookkeeping calls to the functions that do the work, each behind the permission
 * named in allow. Handlers that change something reply with a fixed sentence, reached only if the
 * function before it has not thrown. Those that read turn the dates asked for into a period first,
 * or pass the question on whole.
 */
import type { books } from '#contract/books.ts'
import { periodKind } from '#contract/codes.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { book, cashBook } from '../shop/books/bills.ts'
import { categoriesOf, categoryForm, removeCategory, saveCategory } from '../shop/books/categories.ts'
import { prizeSpending } from '../shop/books/prizes.ts'
import { billStatistics } from '../shop/books/statistics.ts'
import { periodOf } from '../shop/figures/periods.ts'

export const bookCalls: Handlers<typeof books> = {
  'finance/billscategory/index/': allow('books', ({ type, pagesize }, shop) => ({
    [type]: categoriesOf(shop, type, pagesize),
  })),
  'finance/billscategory/handle/': saves(
    categoryForm,
    allow('books', (category, shop) => {
      saveCategory(shop, category)
      return '保存成功'
    }),
  ),
  'finance/billscategory/del/': allow('books', ({ id }, shop) => {
    removeCategory(shop, id)
    return '删除成功'
  }),

  'finance/bills/index/': allow('books', ({ start, end }, shop) =>
    cashBook(shop, periodOf(shop, start ? { type: periodKind.range, day: start, end } : { type: periodKind.month })),
  ),
  'finance/bills/handle/': allow('books', (bill, shop) => {
    // A doubtful bill must leave book by throwing, or the reply would report it as booked.
    book(shop, bill)
    return '记账成功'
  }),

  'finance/bills/list/': allow('bill statistics', (asked, shop) => billStatistics(shop, asked)),
  'finance/bills/incentive/': allow('prize spending', ({ start, end }, shop) =>
    prizeSpending(shop, periodOf(shop, { type: periodKind.range, day: start, end })),
  ),
}
