import { departmentType, level as levels } from '#contract/codes.ts'
import { plainPhone } from '#contract/rules/phone.ts'
import type { Account } from '#contract/staff.ts'
import type { Shop, Staff, StaffedShop } from '../shop.ts'

export interface StaffFilter {
  department_type: string
  locked?: boolean
  stall_id: number
  approvers?: boolean
  hosts?: boolean
  name: string
  phone: string
}

/** Somebody at work in a store; nobody once they have left it. */
export const findStaff = ({ sql }: Shop, account_id: number, store_id: number) =>
  sql.get<Staff>`
    select accounts.id, accounts.name, staff.store_id, department_id, coalesce(level, 0) as level
    from staff
    join accounts on accounts.id = account_id and locked = 0
    left join departments on departments.id = department_id
    where account_id = ${account_id} and staff.store_id = ${store_id}`

export const isInKitchen = ({ sql }: Shop, { department_id }: Pick<Staff, 'department_id'>) =>
  sql.get`select 1 from departments where id = ${department_id} and type = ${departmentType.kitchen}` !== undefined

/** Nobody decides about their own pay, rights or requests, unless nobody stands above them in the store. */
export const hasSuperior = ({ sql, staff }: StaffedShop) =>
  sql.get`
    select 1 from staff
    join accounts on accounts.id = account_id and locked = 0
    join departments on departments.id = department_id
    where staff.store_id = ${staff.store_id} and level > ${staff.level}` !== undefined

/**
 * Whether somebody decides about a job's pay. Not about their own, nor that of their equals: one could be their second
 * phone. Plain staff are equals within their position; those above whom nobody stands decide about each other.
 */
export function decidesOn(shop: StaffedShop, job: Pick<Staff, 'department_id' | 'level'>) {
  const { department_id, level } = shop.staff
  if (job.level !== level) return job.level < level
  return (level === levels.staff && job.department_id !== department_id) || !hasSuperior(shop)
}

/** Who works in this store, by department. An empty field of the filter lets everybody through. */
export const staffOf = (
  { sql, staff }: StaffedShop,
  { department_type, locked, stall_id, approvers = false, hosts = false, name, phone }: StaffFilter,
) =>
  sql.all<Account>`
    select accounts.id, accounts.name, accounts.phone, accounts.portrait, staff.department_id, staff.stall_id,
      coalesce(departments.name, '') as department_name, coalesce(cast(departments.type as text), '') as department_type
    from staff
    join accounts on accounts.id = account_id
    left join departments on departments.id = staff.department_id
    where staff.store_id = ${staff.store_id}
      and (${department_type} = '' or cast(departments.type as text) = ${department_type})
      and coalesce(${locked === undefined ? null : Number(locked)}, locked) = locked
      and (${stall_id} = 0 or staff.stall_id = ${stall_id})
      and (${Number(approvers)} = 0 or (departments.level >= ${levels.manager} and accounts.id <> ${staff.id}))
      and (${Number(hosts)} = 0 or departments.type is not ${departmentType.kitchen})
      and instr(accounts.name, ${name.trim()}) and instr(accounts.phone, ${plainPhone(phone)})
    order by departments.type is null, departments.type, departments.id, accounts.id`
