import { departmentType, type EarningKind } from './codes.ts'
import type { DividendRecord } from './dividends.ts'
import type { PagedList } from './reply.ts'
import { body, codeOf, count, day, id, month as anyMonth, oneOf, open } from './schema.ts'

/** Business that earns something, and what it earned, in yuan; for guests how many there were. */
interface Earned {
  income: number
  dividends: number
}

/** What the signed-in employee earns in a period, in yuan. */
export interface PaySummary {
  /** The day to ask on from */
  day: string
  stats: { /** Day by day, up to today */ base: number; /** Dividends and rewards */ bonus: number }
  bar: { bonus: number; award: number; base: number }
  /** Of the kitchen its dishes, of everybody else their orders */
  order: Earned
  recharge: Earned
  flow: Earned
  sales: Earned
}

interface PayItem {
  subject: string
  sum: number
}

export interface MonthlyPay {
  month: number
  /** This year's business behind the dividends */
  total: number
  list: PayItem[][]
}

export interface PayLine extends PayItem {
  create_time: number
}

export interface RewardLine {
  race_type: number | null
  ranking: number | null
  bonus: number
  order_sn: string | null
  dishes_name: string | null
  create_time: number
}

export interface RewardGroup {
  type: 'ranking' | 'pk' | 'recharge' | 'sales' | 'mentor'
  sum: number
  data: RewardLine[]
}

export type PayDetails =
  | { type: 0; data: PayLine[] }
  | { type: 1; data: Record<string, { sum: number; data: PayLine[] }> }
  | { type: 2; data: RewardGroup[] }
  | { type: 3; data: PayLine[] }

/** The whole store's wages, leavers included, and each person's of one department and kind. */
export interface StaffWages {
  month: number
  /** This year so far */
  total: number
  data: PagedList<{ id: number; employee_name: string; sum: number }>
}

export interface StaffDividends {
  month: number
  year: number
  list: { employee_id: number; employee_name: string; dividends: number }[] | StaffDividend[]
}

export interface StaffDividend extends Pick<
  DividendRecord,
  'id' | 'dishes_name' | 'table' | 'dividends' | 'order_time' | 'employee_name'
> {
  rule_type: EarningKind
}

/** "YYYYMM"; an empty text is this month */
const month = anyMonth.default('')

export const salary = {
  /** 0 today, 1 this week, 2 this month, 3 this year; `step` leads to the period before or after it */
  'my/salary/': body({
    type: oneOf(0, 1, 2, 3).default(2),
    day: day.default(''),
    step: oneOf(-1, 0, 1).default(0),
    bar: count.default(1),
    order: count.default(0),
    table: count.default(0),
  }).gives<PaySummary>(),
  'salary/': body({ month }).gives<MonthlyPay>(),
  /** The same for this month */
  'my/list/': body({}).gives<MonthlyPay>(),
  /** 0 base pay, 1 dividends, 2 rewards, 3 deductions */
  'salary/list/': body({ month, type: oneOf(0, 1, 2, 3) }).gives<PayDetails>(),

  /** The same kinds; an empty text are all together. */
  'admin/salary/index/': body({
    month,
    type: open(oneOf(0, 1, 2, 3)),
    department: codeOf(departmentType),
  }).gives<StaffWages>(),
  /** Everybody's dividends of some days, or one by one of a single person. */
  'finance/salary/performance/': body({ start: day, end: day, employee_id: id.optional() }).gives<StaffDividends>(),
}
