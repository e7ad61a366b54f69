/*
 * Answers the requests about expenses, from filing to decision. Every handler asks for the same
 * right, so who may read or decide a particular expense is settled in the functions called here.
 * The three lists differ in the role the asker has in an expense and in the statuses shown by
 * default.
 */
import { expenseStatus, type ExpenseStatus } from '#contract/codes.ts'
import type { expenses } from '#contract/expenses.ts'
import { allow, type Handlers } from '../call.ts'
import { applyForExpense, decideExpense, expenseDetail, expensesOf, takeBackExpense } from '../shop/books/expenses.ts'

const { waiting, approved, rejected } = expenseStatus
/**
 * The approver's list falls back to these, so waiting expenses appear there only when their status
 * is asked for.
 */
const decided = [approved, rejected]
const all = [waiting, ...decided]
/**
 * A given status replaces the default even when it isn't part of it: waiting with decided as the
 * default gives waiting alone.
 */
const only = (status: ExpenseStatus | undefined, others: ExpenseStatus[]) => (status ? [status] : others)

export const expenseCalls: Handlers<typeof expenses> = {
  'expense/apply/': allow('position', (application, shop) => {
    applyForExpense(shop, application)
    return '提交成功'
  }),
  'expense/view/': allow('position', ({ id }, shop) => expenseDetail(shop, id)),
  'expense/handle/': allow('position', ({ id, status, remark }, shop) => {
    decideExpense(shop, id, status, remark)
    // Any status but approved is answered as a refusal.
    return status === approved ? '已同意，付款后请记账' : '已拒绝'
  }),
  'expense/rollback/': allow('position', ({ id }, shop) => {
    takeBackExpense(shop, id)
    return '已撤回'
  }),

  'expense/': allow('position', ({ status, ...paging }, shop) =>
    expensesOf(shop, 'employee', { ...paging, statuses: only(status, all) }),
  ),
  'expense/manage/': allow('position', ({ status, ...paging }, shop) =>
    expensesOf(shop, 'approver', { ...paging, statuses: only(status, decided) }),
  ),
  'expense/cc/': allow('position', ({ status, ...paging }, shop) =>
    expensesOf(shop, 'cc', { ...paging, statuses: only(status, all) }),
  ),
}
