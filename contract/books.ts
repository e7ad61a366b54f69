import type { BillSide, CostKind } from './codes.ts'
import { body, clearable, count, day, id, oneOf, text, yuan } from './schema.ts'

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

const side = oneOf(1, -1)

export const books = {
  'finance/billscategory/index/': body({
    type: side,
    pagesize: count.default(80),
  }).gives<Partial<Record<BillSide, BillCategory[]>>>(),
  /** Without `id` a new one. A colour that is left out stays as it was. */
  'finance/billscategory/handle/': body({
    id: clearable(id),
    name: text,
    color: text.optional(),
    type: oneOf(0, 1),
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
}
