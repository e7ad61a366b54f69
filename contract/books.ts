import { billSide, bookPeriod, costKind, type BillSide, type CostKind } from './codes.ts'
import { body, clearable, codeOf, count, day, flag, id, oneOf, open, record, text, yuan } from './schema.ts'

export interface BillCategory {
  id: number
  name: string
  /** Six hexadecimal digits */
  color: string
  type: CostKind
  bill_type: BillSide
}

/** What was booked by hand. Its category tells which side it stands on. */
export interface BillRecord {
  id: number
  /** The first second of its day */
  bill_date: number
  category_id: number
  category_name: string
  color: string
  type: BillSide
  sum: number
  remark: string
}

export interface CashBook {
  /** What is left, and by side what came in and went out, "88.50" */
  sum: { 0: number } & Record<BillSide, string>
  data: BillRecord[]
}

/** What was booked in a category. */
export interface CategorySum {
  category_id: number
  category_name: string
  /** Against the earlier period, in percent */
  ratio: number
  /** "88.50" */
  sum: string
}

/** "88.50", and how that compares, in percent */
interface Compared {
  total: string
  ratio: number
}

/** Income by where it came from, in yuan: from guests by how they paid, and what was booked by hand. */
interface IncomeChannels {
  balance: number
  cash: number
  wechat: number
  alipay: number
  saobei: number
  other: number
  bill: number
  /** All seven */
  sum: number
}

export interface BillStatistics {
  /** Of each side the fixed categories, and the others */
  list: Record<BillSide, [CategorySum[], CategorySum[]]>
  /** Of each day that has begun */
  average_in: string
  average_out: string
  /** Bills */
  count_in: number
  count_out: number
  /** What was spent on fixed categories, and on the others */
  out: [number, number]
  diff: { in: Compared; out: Compared; profit: Compared }
  income: IncomeChannels
}

interface PrizeRow {
  title: string
  count: number
  sum: number
}

/** What contests gave away. */
export interface PrizeSpending {
  /** By rank boards, and by duels */
  result: [PrizeRow[], PrizeRow[]]
  total: { ranking: number; pk: number }
}

const side = codeOf(billSide)

export const books = {
  'finance/billscategory/index/': body({
    type: side,
    pagesize: count.default(80),
  }).gives<Partial<Record<BillSide, BillCategory[]>>>(),
  /** Without `id` a new one. A colour that is left out stays as it was. */
  'finance/billscategory/handle/': record({
    id: clearable(id),
    name: text.describe('分类名称'),
    color: text.optional().describe('颜色'),
    type: codeOf(costKind).describe('类型'),
    bill_type: side,
  }).gives<string>(),
  'finance/billscategory/del/': body({ id }).gives<string>(),

  /** Without days, this month. */
  'finance/bills/index/': body({ start: day.default(''), end: day.default('') }).gives<CashBook>(),
  'finance/bills/handle/': body({
    category_id: clearable(id),
    type: side,
    sum: yuan,
    bill_date: day,
    remark: text.default(''),
  }).gives<string>(),
  'finance/bills/list/': body({
    date: codeOf(bookPeriod),
    /** Any day of the month or year; the first one of a span */
    start: day,
    end: day.default(''),
    /** A month is compared with 0 the one before it, 1 the same one of the year before. */
    aim: open(oneOf(0, 1)),
    /** Always 1: with what guests paid */
    income: flag.default(true),
  }).gives<BillStatistics>(),
  'finance/bills/incentive/': body({ start: day, end: day }).gives<PrizeSpending>(),
}
