/*
 * Callers for expense applications, with lists at `expense/`, `expense/manage/` and `expense/cc/`,
 * each typed by its own contract entry.
 */
import { request } from './post.ts'

export const reqExpenseApply = request('expense/apply/')
export const reqRollbackApply = request('expense/rollback/')
export const reqApplyDetail = request('expense/view/')
export const reqApplyHandle = request('expense/handle/')
export const reqApplyList = request('expense/')
export const reqApplyHandleList = request('expense/manage/')
export const reqApplyCCList = request('expense/cc/')
