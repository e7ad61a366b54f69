import type { CodeOf, Labels } from './types.ts'

/** A period of the figures: around a day, or between two. */
export const periodKind = { day: 0, week: 1, month: 2, year: 3, range: 4 } as const
export type PeriodKind = CodeOf<typeof periodKind>

/** The side of the books that a bill or its category stands on. */
export const billSide = { income: 1, expense: -1 } as const
export type BillSide = CodeOf<typeof billSide>
export const billSideLabels: Labels<BillSide> = { '-1': '支出', 1: '收入' }

/** Whether a category comes to the same every month. */
export const costKind = { fixed: 0, variable: 1 } as const
export type CostKind = CodeOf<typeof costKind>
export const costKindLabels: Labels<CostKind> = { 0: '固定', 1: '非固定' }

/** What tells the categories apart. */
export const billColors = [
  ...['FFC617', 'FFA66A', 'FEA219', 'FE7040', 'FF9EB2', 'FF73AF', '5DCDD9'],
  ...['00E39E', '00AFAC', '8BBE33', '6ABE83', 'FF6F6E', 'FB5680', 'c707fb'],
]

/** What a page of the books is about; a span has its first and last day. */
export const bookPeriod = { month: 0, year: 1, span: 2 } as const
export type BookPeriod = CodeOf<typeof bookPeriod>

/** How an expense application stands. */
export const expenseStatus = { waiting: 1, approved: 2, rejected: 3 } as const
export type ExpenseStatus = CodeOf<typeof expenseStatus>
export const expenseStatusLabels: Labels<ExpenseStatus> = { 1: '待审批', 2: '已通过', 3: '已拒绝' }
/** Whether a customer may put orders on account. */
export const creditStatus = { enabled: 0, disabled: 1 } as const
export type CreditStatus = CodeOf<typeof creditStatus>
