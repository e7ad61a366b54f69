import { expenseStatus, type ExpenseStatus } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, codeOf, day, id, list, oneOf, open, paging, text, textUpTo, yuan } from './schema.ts'

/** Money that somebody advanced for the shop, and wants back. */
export interface ExpenseApplication {
  id: number
  title: string
  /** "88.50" */
  sum: string
  content: string
  status: ExpenseStatus
  cc_id: number | null
  /** Who applied */
  employee_name: string
  create_time: number
}

interface Person {
  id: number
  name: string
  /** 1 nobody can choose them for an application any more */
  gone?: 1
}

export interface ExpenseDetail extends Omit<ExpenseApplication, 'cc_id' | 'employee_name' | 'create_time'> {
  /** The day the money was advanced, in Unix seconds */
  datetime: number
  location: string
  pics: string[]
  employee: Person
  approver: Person
  cc: Person | null
}

const status = open(codeOf(expenseStatus))

export const expenses = {
  'expense/apply/': body({
    title: text,
    datetime: day,
    sum: open(yuan),
    content: textUpTo(8000).default(''),
    location: text.default(''),
    pics: list(text).default([]),
    approver_id: open(id),
    cc_id: open(id),
    status: oneOf(1).default(1),
  }).gives<string>(),
  'expense/view/': body({ id }).gives<ExpenseDetail>(),
  /** 2 approves, 3 rejects */
  'expense/handle/': body({ id, status: oneOf(2, 3), remark: text.default('') }).gives<string>(),

  /** Takes back what nobody has decided on yet */
  'expense/rollback/': body({ id }).gives<string>(),

  /** What I applied for */
  'expense/': body({ ...paging, status }).gives<PagedList<ExpenseApplication>>(),
  /** What I am to decide on; without a status what I decided */
  'expense/manage/': body({ ...paging, status }).gives<PagedList<ExpenseApplication>>(),
  /** What I was sent a copy of */
  'expense/cc/': body({ ...paging, status }).gives<PagedList<ExpenseApplication>>(),
}
