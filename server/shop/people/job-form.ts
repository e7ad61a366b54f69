import dayjs from 'dayjs'
import { departmentType } from '#contract/codes.ts'
import { checkDiscount } from '../discount.ts'
import { refuse, refuseChoice } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { keepJobs } from './jobs.ts'
import { findJob, type Employee } from './files.ts'
import { ensureOwner, findPosition } from './positions.ts'
import { agreeOnPay, basePayOf } from './salary.ts'
import { allotTables, leaveTables, tablesForm } from './served-tables.ts'
import { decidesOn } from './staff.ts'

interface JobForm {
  id: number
  department_id?: number
  discount?: number
  /** Fen, by "0" or the day from which it counts; an empty list changes nothing */
  salary: Record<string, number | undefined>
  table?: number[]
  stall_id?: number
}

/** A job as its form would send all of it. */
export function jobForm(shop: StaffedShop, id: number) {
  const employee = findJob(shop, id)
  return {
    department_id: employee.department_id ?? '',
    discount: employee.discount ?? '',
    stall_id: employee.stall_id ?? '',
    ...tablesForm(shop, id),
    salary: Object.fromEntries(
      Object.entries(basePayOf(shop, employee).list).map(([since, pay]) => [
        since === '0' ? since : dayjs.unix(Number(since)).format('YYYY-MM-DD'),
        pay,
      ]),
    ),
    insurance: '',
    fund: '',
  }
}

/** What somebody does here and earns. Tells what they should know who saved it. */
export function saveJob(shop: StaffedShop, { id, discount, salary, ...work }: JobForm) {
  const { sql, staff } = shop
  const employee = findJob(shop, id)
  checkDiscount((discount ?? 0) * 100)
  if (work.department_id) assign(shop, employee, work.department_id, work)
  sql.run`
    update staff set discount = ${discount ?? null} where account_id = ${id} and store_id = ${staff.store_id}`
  const isPaid = Object.keys(salary).length > 0 && agreeOnPay(shop, employee, salary)
  return isPaid ? '以前月份的底薪不变' : ''
}

/** The front hall serves tables, the kitchen works at stations: in another department, what no longer fits is gone. */
function assign(shop: StaffedShop, employee: Employee, position: number, { table, stall_id }: Partial<JobForm>) {
  const { sql, staff } = shop
  const { account_id, department_type } = employee
  const { type, level } = findPosition(shop, position)
  if (level > staff.level) refuse('不能安排比自己更高的职位')
  if (position !== employee.department_id && !decidesOn(shop, { department_id: position, level }))
    refuse('不能安排与自己同级的职位，请联系上级')
  const station = type === departmentType.kitchen ? (stall_id ?? employee.stall_id) : null
  if (station && !sql.get`select 1 from stalls where id = ${station} and store_id = ${staff.store_id} and removed = 0`)
    refuseChoice('档口')
  sql.run`
    update staff set department_id = ${position}, stall_id = ${station}
    where account_id = ${account_id} and store_id = ${staff.store_id}`
  keepJobs(shop)
  if (type === departmentType.hall && table) allotTables(shop, account_id, table)
  else if (type !== department_type) leaveTables(shop, account_id)
  ensureOwner(shop)
}
