import dayjs from 'dayjs'
import { expenseStatus, level, type ExpenseStatus } from '#contract/codes.ts'
import type { ExpenseApplication, ExpenseDetail } from '#contract/expenses.ts'
import { digits } from '../money.ts'
import { nameFrom } from '../names.ts'
import { paged, type Paging } from '../paging.ts'
import { findStaff } from '../people/staff.ts'
import { refuse, refuseChoice, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'

interface Application {
  title: string
  /** YYYY-MM-DD */
  datetime: string
  /** fen */
  sum?: number
  content: string
  location: string
  pics: string[]
  approver_id?: number
  cc_id?: number
}

export function applyForExpense(shop: StaffedShop, { approver_id, cc_id, ...application }: Application) {
  const { sql, now, staff } = shop
  const { datetime, sum } = application
  const [content, location] = [application.content.trim(), application.location.trim()]
  const pics = JSON.stringify(application.pics)
  const title = nameFrom(application.title, '报销内容', 50)
  const day = dayjs(datetime || NaN).unix()
  if (!(day <= now())) refuse('请选择垫付时间')
  if (!sum) refuse('请输入垫付金额')
  if (application.pics.length > 10) refuse('凭证最多10张')
  if (!approver_id) refuse('请选择审批人')
  if (!mayApprove(shop, approver_id)) refuse('请选择本人以外的管理人员审批')
  if (cc_id && !findStaff(shop, cc_id, staff.store_id)) refuseChoice('抄送人', '已离职')
  const twin = sql.get<{ status: ExpenseStatus }>`
    select status from expense_applications
    where store_id = ${staff.store_id} and employee_id = ${staff.id} and status <> ${expenseStatus.rejected}
      and title = ${title} and datetime = ${day} and sum = ${sum} and location = ${location} and content = ${content}
      and pics = ${pics}`
  if (twin) refuse(`这笔报销${twin.status === expenseStatus.waiting ? '正在审批' : '已同意'}，另一笔请写明区别`)
  sql.run`
    insert into expense_applications
      (store_id, employee_id, approver_id, cc_id, title, datetime, sum, location, content, pics, create_time)
    values (${staff.store_id}, ${staff.id}, ${approver_id}, ${cc_id || null}, ${title}, ${day}, ${sum}, ${location},
      ${content}, ${pics}, ${now()})`
}

/** Whether a colleague may decide on what this person applies for. */
const mayApprove = (shop: StaffedShop, id: number) =>
  id !== shop.staff.id && (findStaff(shop, id, shop.staff.store_id)?.level ?? 0) >= level.manager

/** Whose view of the applications: who filed them, who decides, who was sent a copy. */
type ExpenseRole = 'employee' | 'approver' | 'cc'

interface Filter extends Paging {
  statuses: readonly ExpenseStatus[]
}

export function expensesOf({ sql, staff }: StaffedShop, role: ExpenseRole, { statuses, ...paging }: Filter) {
  const theirs = {
    employee: sql.part`employee_id = ${staff.id}`,
    approver: sql.part`approver_id = ${staff.id}`,
    cc: sql.part`cc_id = ${staff.id}`,
  }[role]
  const wanted = sql.part`
    ${theirs} and store_id = ${staff.store_id} and status in (select value from json_each(${JSON.stringify(statuses)}))`
  const { total } = sql.get<{ total: number }>`select count(*) as total from expenses where ${wanted}`!
  return paged(paging, total, (limit, offset) =>
    sql.all<Omit<ExpenseApplication, 'sum'> & { sum: number }>`
      select expenses.id, title, sum, content, status, cc_id, accounts.name as employee_name,
        expenses.create_time
      from expenses join accounts on accounts.id = employee_id where ${wanted}
      order by expenses.create_time desc, expenses.id desc
      limit ${limit} offset ${offset}`.map((row): ExpenseApplication => ({ ...row, sum: digits(row.sum) })),
  )
}

interface Row extends Omit<ExpenseDetail, 'sum' | 'pics' | 'employee' | 'approver' | 'cc'> {
  sum: number
  pics: string
  employee_id: number
  approver_id: number
  cc_id: number | null
}

/** For those who have to do with it, and nobody else. */
const findExpense = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<Row>`
    select id, title, datetime, sum, content, location, pics, status, employee_id, approver_id, cc_id
    from expenses
    where id = ${id} and store_id = ${staff.store_id} and ${staff.id} in (employee_id, approver_id, coalesce(cc_id, 0))` ??
  refuseGone('报销申请', '不归您查看')

export function expenseDetail(shop: StaffedShop, id: number): ExpenseDetail {
  const { employee_id, approver_id, cc_id, sum, pics, ...application } = findExpense(shop, id)
  const person = (id: number, isThere: boolean) => ({
    ...shop.sql.get<{ id: number; name: string }>`select id, name from accounts where id = ${id}`!,
    ...(!isThere && { gone: 1 as const }),
  })
  return {
    ...application,
    sum: digits(sum),
    pics: JSON.parse(pics) as string[],
    employee: person(employee_id, true),
    approver: person(approver_id, mayApprove(shop, approver_id)),
    cc: cc_id ? person(cc_id, Boolean(findStaff(shop, cc_id, shop.staff.store_id))) : null,
  }
}

export function decideExpense(shop: StaffedShop, id: number, decision: 2 | 3, remark: string) {
  const { sql, now, staff } = shop
  const { approver_id, status } = findExpense(shop, id)
  if (approver_id !== staff.id) refuse('只有审批人可以处理')
  if (status !== expenseStatus.waiting) refuse('该申请已处理')
  sql.run`
    update expense_applications
    set status = ${decision}, remark = ${remark.trim()}, approver_id = ${staff.id}, decided_time = ${now()}
    where id = ${id}`
}

export function takeBackExpense(shop: StaffedShop, id: number) {
  const { employee_id, status } = findExpense(shop, id)
  if (employee_id !== shop.staff.id) refuse('只有申请人可以撤回')
  if (status !== expenseStatus.waiting) refuse('该申请已处理')
  shop.sql.run`delete from expense_applications where id = ${id}`
}
