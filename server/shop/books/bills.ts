import dayjs from 'dayjs'
import type { BillCategory, BillRecord, CashBook } from '#contract/books.ts'
import { billSide, type BillSide, type CostKind } from '#contract/codes.ts'
import type { Period } from '../figures/periods.ts'
import { digits, toYuan, yuanText } from '../money.ts'
import { refuseOnce } from '../overwriting.ts'
import { refuse } from '../refusal.ts'
import type { ActingShop, StaffedShop } from '../shop.ts'
import { findCategory } from './categories.ts'

interface NewBill {
  category_id?: number | null
  type: BillSide
  /** fen */
  sum: number
  /** YYYY-MM-DD */
  bill_date: string
  remark: string
}

export function book(shop: StaffedShop, { category_id, type, sum, bill_date, remark }: NewBill) {
  const { sql, now, staff } = shop
  const category = findCategory(shop, category_id)
  if (category?.bill_type !== type) refuse('请选择类型')
  if (!sum) refuse('请输入正确的金额')
  const day = dayjs(bill_date || NaN).unix()
  if (!(day <= now())) refuse('请选择今天或之前的日期')
  ensureMeant(shop, category, sum, day)
  sql.run`
    insert into bills (store_id, category_id, sum, bill_date, remark, employee_id, create_time)
    values (${staff.store_id}, ${category.id}, ${sum}, ${day}, ${remark.trim()}, ${staff.id}, ${now()})`
}

/** Fen: below this a slip is small, however rare such a sum is. */
const muchMoney = 10_000_00

/** No page corrects a bill: a sum without its point, and one that a colleague has booked already, is asked about. */
function ensureMeant(shop: StaffedShop, { id, name }: BillCategory, sum: number, day: number) {
  const { sql, staff } = shop
  const { largest, colleague } = sql.get<{ largest: number | null; colleague: string | null }>`
    select max(sum) as largest,
      max(accounts.name) filter (where sum = ${sum} and bill_date = ${day} and employee_id <> ${staff.id}) as colleague
    from bills join accounts on accounts.id = employee_id where category_id = ${id}`!
  const question =
    (colleague && `${colleague}已记过当天的“${name}”${yuanText(sum)}`) ||
    (largest &&
      sum >= muchMoney &&
      sum > largest * 10 &&
      `“${name}”最多记过${yuanText(largest)}，这笔是${yuanText(sum)}`)
  if (question) refuseOnce(shop, `${question}，确定请再次记账`, ['bill', id, sum, day])
}

/** Bills alone: what guests paid is not among them. */
export function cashBook(shop: ActingShop, period: Period): CashBook {
  const { sql, staff } = shop
  const { from, to } = period
  const data = sql.all<BillRecord>`
    select bills.id, bill_date, category_id, name as category_name, color, bill_type as type, sum, remark
    from bills join bill_categories on bill_categories.id = category_id
    where bills.store_id = ${staff.store_id} and bill_date >= ${from} and bill_date < ${to}
    order by bill_date desc, bills.id desc`
  const { income, expense } = sumUpBills(bookedIn(shop, period))
  return {
    sum: { 0: toYuan(income - expense), [billSide.income]: digits(income), [billSide.expense]: digits(expense) },
    data: data.map((bill) => ({ ...bill, sum: toYuan(bill.sum) })),
  }
}

/** What was booked in one category: `sum` in fen, and how many bills. */
export interface Booked {
  category_id: number
  name: string
  type: CostKind
  bill_type: BillSide
  sum: number
  count: number
}

export const bookedIn = ({ sql, staff }: ActingShop, { from, to }: Period) =>
  sql.all<Booked>`
    select category_id, name, type, bill_type, sum(sum) as sum, count(*) as count
    from bills join bill_categories on bill_categories.id = category_id
    where bills.store_id = ${staff.store_id} and bill_date >= ${from} and bill_date < ${to}
    group by category_id order by sum(sum) desc, category_id`

/** The same for periods that end within a day: its bills are spread evenly over it, as guests are. */
export function bookedUntil(shop: ActingShop, { from, to }: Period) {
  const day = dayjs.unix(to).startOf('day')
  const [start, end] = [day.unix(), day.add(1, 'day').startOf('day').unix()]
  const last = bookedIn(shop, { from: Math.max(from, start), to })
  const part = (to - start) / (end - start)
  return [
    ...bookedIn(shop, { from, to: Math.min(start, to) }),
    ...last.map((booked) => ({ ...booked, sum: Math.round(booked.sum * part) })),
  ]
}

export function sumUpBills(booked: Booked[]) {
  const sumOf = (side: BillSide) =>
    booked.reduce((total, { bill_type, sum }) => (bill_type === side ? total + sum : total), 0)
  return { income: sumOf(billSide.income), expense: sumOf(billSide.expense) }
}
