import { body, countUpTo, day, oneOf } from './schema.ts'

/** Income of a period by how it was paid, in yuan. No page takes cash, so that is 0, and so are `other` and `free`. */
export interface Takings {
  wechat: number
  alipay: number
  saobei: number
  cash: number
  balance: number
  /** What customers have on account: business, but no income yet */
  account: number
  other: number
  free: number
  /** "营业额": all of them together */
  total: number
}

export interface RangeFigures extends Takings {
  /** All income less what was booked as expense */
  profit: number
  cost: number
  order_num: number
  /** On sale now */
  dishes: number
}

export interface PeriodFigures extends RangeFigures {
  /** Against the period before, in per cent */
  profit_grown: number
  cost_grown: number
  order_num_grown: number
  /** New this month */
  dishes_num: number
  /** The day to ask on from */
  date: string
}

/** A figure of each hour, day or month; the keys are numbers that grow with time: 18, 20260314, 202603. */
export type Bars = Record<string, number>

/** A dish that was returned, exchanged or given away. */
export interface AbnormalRow {
  dishes_name: string
  num: number
  price: number
  remark: string
  table_name: string
  order_time: number
  create_time: number
}

export interface IncomeFigures {
  bar: Bars
  date: string
  flow: number
  receipts: number
  order_num: number
  customers: number
  per_capita: number
  per_order: number
  discounts: number
  /** By what happened to the dish */
  abnormal: Record<string, AbnormalRow[]>
}

export interface MemberFigures {
  bar: Bars
  date: string
  new_member: number
  all_member: number
  recharge: number
  flow: number
  user_paid: number
  num: number
  balance_paid: number
}

/** The report of one period, to be set beside another. */
export interface PeriodReport {
  date: string
  flow: number
  /** The part of the flow that nobody has paid yet */
  wait: number
  receipt: number
  /** The receipts by how they were paid */
  pay_type: { type: string; sum: number }[]
  /** Paid ahead in this period */
  deposit: number
  depositToRecharge: number
  /** The part of the receipts that had been paid ahead */
  allowance: number
  order_num: number
  customers: number
  per_capita_flow: number
  per_capita_receipt: number
  per_order_flow: number
  per_order_receipt: number
  discounts: number
  discounts_ratio: string
  new_member: number
  all_member: number
  recharge: number
  user_flow: number
  user_paid: number
  user_order: number
  balance_paid: number
}

export interface DishSales {
  dishes_name: string
  num: number
  sum: number
}

export interface StallSales {
  stall_name: string
  num: number
  sum: number
}

export interface ReturnedDishes {
  order_sn: string
  /** Who asked for the return, and who agreed */
  employee_name: string
  manager_name: string
  remark: string
  dishes: { name: string; num: number }[]
  sum: number
  /** Of the order, and of the request to take it back */
  create_time: number
  update_time: number
}

/** Who the members are. */
export interface MemberStructure {
  total: number
  /** This month */
  new: number
  /** Ordinary ones, and those who have recharged */
  type: [number, number]
  type_ratio: [string, string]
  /** Came by themselves, by a colleague, a member, a shareholder */
  reg: [number, number, number, number]
  /** How many were last here so many days ago */
  last: { title: string; start: number; end: number; num: number }[]
}

/** Income and profit in yuan, with each month by its key "YYYYMM". */
export interface ProfitFigures {
  bar: Record<string, { total: number; profit: number }>
  data: { total: number; profit: number }
}

/** `type` 0 day, 1 week, 2 month, 3 year, around `day`; `step` -1 the one before it, 1 the one after. */
const period = {
  type: oneOf(0, 1, 2, 3),
  day: day.default(''),
  step: oneOf(-1, 0, 1).default(0),
}

/** The figure that `bar` shows, by its place among the cards. */
const get = countUpTo(6).default(0)

export const figures = {
  'finance/statistics/index/': body(period).gives<PeriodFigures>(),
  'manager/statistics/filters/': body({ start: day, end: day }).gives<{ data: RangeFigures }>(),
  'manager/statistics/income/': body(period).gives<{ data: RangeFigures }>(),
  'manager/statistics/users/': body({}).gives<MemberStructure>(),
  'manager/statistics/profit/': body({ start: day, end: day }).gives<ProfitFigures>(),

  /** With `end` a range of days that begins with `day`. */
  'finance/statistics/income/': body({ ...period, end: day.default(''), get }).gives<IncomeFigures>(),
  'finance/statistics/member/': body({ ...period, get }).gives<MemberFigures>(),
  'finance/statistics/table/': body(period).gives<PeriodReport>(),
  'finance/statistics/sales/': body(period).gives<DishSales[]>(),
  'finance/statistics/stalls/': body(period).gives<StallSales[]>(),
  'finance/statistics/refund/': body(period).gives<ReturnedDishes[]>(),
}
