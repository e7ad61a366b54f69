import dayjs from 'dayjs'
import type { CheckedOf } from '#contract/index.ts'
import { plainPhone } from '#contract/rules/phone.ts'
import type { AccountDetail, PersonalFile, staff } from '#contract/staff.ts'
import { nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { inStore, may } from './access.ts'
import { accountWith, endSessions, phoneFrom, storesOf } from './accounts.ts'
import { basePayOf, moveFirstPay } from './salary.ts'
import { decidesOn, staffOf, type StaffFilter } from './staff.ts'

export interface Employee {
  account_id: number
  name: string
  phone: string
  portrait: string
  /** JSON of the personal file */
  file: string
  entry_time: number
  discount: number | null
  department_id: number | null
  department_name: string
  department_type: 0 | 1 | 2
  stall_id: number | null
  stall_name: string
  /** The chain that this store belongs to */
  group_id: number | null
  locked: 0 | 1
  /** The highest that they stand, in this store or another */
  level: number
}

/** Somebody who works in this store. */
export const findEmployee = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<Employee>`
    select account_id, accounts.name, phone, portrait, file, entry_time, discount,
      department_id, departments.name as department_name, departments.type as department_type,
      stall_id, stalls.name as stall_name, locked,
      (select group_id from stores where id = staff.store_id) as group_id,
      (select coalesce(max(level), 0) from staff as jobs join departments on departments.id = jobs.department_id
        where jobs.account_id = accounts.id) as level
    from staff
    join accounts on accounts.id = account_id
    left join departments on departments.id = department_id
    left join stalls on stalls.id = stall_id
    where account_id = ${id} and staff.store_id = ${staff.store_id}` ?? refuseGone('员工', '已离职')

/** The same to be changed: nobody changes what belongs to people who stand above them, here or in another store. */
export function findEmployeeToChange(shop: StaffedShop, id: number, refusal = '不能修改上级的资料') {
  const employee = findEmployee(shop, id)
  if (employee.level > shop.staff.level) refuse(refusal)
  return employee
}

const decidesOnJobOf = (shop: StaffedShop, employee: Employee) => may(shop, 'edit staff') && decidesOn(shop, employee)

export function findJob(shop: StaffedShop, id: number) {
  const employee = findEmployeeToChange(shop, id)
  return decidesOnJobOf(shop, employee)
    ? employee
    : refuse(`不能设置${id === shop.staff.id ? '自己' : '同级'}的岗位和底薪，请联系上级`)
}

/**
 * A file holds what somebody logs in with, and where their pay goes: it is kept by themselves, and by whoever decides about
 * their job. Who works in several stores has one file, for those who may keep it in all of them.
 */
const keepsFileOf = (shop: StaffedShop, employee: Employee) =>
  may(shop, 'edit staff') &&
  (employee.account_id === shop.staff.id ||
    (decidesOn(shop, employee) &&
      storesOf(shop, employee.account_id).every(({ store_id }) => inStore(shop, store_id, 'edit staff'))))

/** Who works here. Phone numbers are for those who may read the files: they find people by a part of one, too. */
export function colleagues(shop: StaffedShop, { name, ...filter }: StaffFilter) {
  if (!may(shop, 'staff files'))
    return staffOf(shop, { ...filter, name, phone: '' }).map((person) => ({ ...person, phone: '' }))
  return staffOf(shop, /^\d+$/.test(plainPhone(name)) ? { ...filter, name: '', phone: name } : { ...filter, name })
}

/** Identity and bank, which are for themselves and for who keeps the files, like their pay. */
const confidential = new Set(['id_card', 'card_front', 'card_back', 'bank_card', 'bank_name'])

/** Somebody's file, as far as it concerns who asks. */
export function fileOf(shop: StaffedShop, id: number): AccountDetail {
  const employee = findEmployee(shop, id)
  const { name, phone, portrait, discount, department_id, department_name, department_type } = employee
  const { stall_id, stall_name } = employee
  const personal: Partial<PersonalFile> = JSON.parse(employee.file)
  const common = Object.fromEntries(Object.entries(personal).filter(([field]) => !confidential.has(field)))
  const entry_time = dayjs.unix(employee.entry_time).format('YYYY-MM-DD')

  const isMe = id === shop.staff.id
  const editable = { file: keepsFileOf(shop, employee), job: decidesOnJobOf(shop, employee) }
  const file = {
    id,
    name,
    phone,
    store_id: shop.staff.store_id,
    editable,
    group_id: employee.group_id ?? 0,
    level: employee.level,
    locked: employee.locked,
    department: department_id ? { department_id, department_name, department_type } : null,
    stall: stall_id ? { id: stall_id, name: stall_name } : null,
  }
  if (!isMe && !may(shop, 'staff files') && !may(shop, 'edit staff'))
    return { ...file, phone: '', info: { portrait, gender: personal.gender } }
  const info = { ...(isMe || editable.file ? personal : common), portrait, entry_time, discount }
  if (!isMe && !editable.job) return { ...file, info }
  const salary_data = basePayOf(shop, employee)
  return { ...file, salary_data, info: { ...info, salary: salary_data.current } }
}

/** What the form of a file sends, but for whose it is and their password. */
export type FileForm = Omit<CheckedOf<(typeof staff)['manager/account/handle/']>, 'id' | 'pwd'>

/** These are kept as JSON texts within the file. */
const lists = new Set(['certs', 'education_record', 'work_record', 'family', 'emergency'])

/** A file as its form would send all of it. What was never filled in is missing. */
export function fileForm(shop: StaffedShop, id: number) {
  const { name, phone, portrait, entry_time, file } = findEmployee(shop, id)
  const personal = JSON.parse(file, (field, value) => (lists.has(field) ? JSON.parse(value || '[]') : value))
  const entry = dayjs.unix(entry_time).format('YYYY-MM-DD')
  return { ...(personal as Required<FileForm>), name, phone, portrait, entry_time: entry, pwd: '' }
}

/** Writes what was sent of a file; the rest stays. `password` is hashed, and empty if it stays too. */
export function saveFile(shop: StaffedShop, id: number, form: FileForm, password: string) {
  const { sql, session } = shop
  const employee = findEmployeeToChange(shop, id)
  if (!keepsFileOf(shop, employee))
    refuse(decidesOn(shop, employee) ? '该员工也在其他门店，请老板修改' : '不能修改同级员工的资料，请联系上级')
  const { name = employee.name, phone = employee.phone, portrait = employee.portrait, entry_time, ...personal } = form
  const other = accountWith(shop, phone)
  if (other && other.id !== id) refuse(`该手机号已属于${other.name}`)
  const file = JSON.stringify(personal, (_field, value) => (Array.isArray(value) ? JSON.stringify(value) : value))
  sql.run`
    update accounts
    set name = ${nameFrom(name, '姓名')}, phone = ${phoneFrom(phone)}, portrait = ${portrait},
      file = json_patch(file, ${file})
    where id = ${id}`
  if (entry_time) setEntry(shop, employee, entry_time)
  if (!password) return
  sql.run`update accounts set password = ${password} where id = ${id}`
  endSessions(shop, id, session)
}

function setEntry(shop: StaffedShop, employee: Employee, day: string) {
  const { sql, staff } = shop
  const { account_id, entry_time } = employee
  const entry = dayjs(day)
  if (entry.isSame(dayjs.unix(entry_time), 'day')) return
  findJob(shop, account_id)
  moveFirstPay(shop, employee, entry.unix())
  sql.run`
    update staff set entry_time = ${entry.unix()} where account_id = ${account_id} and store_id = ${staff.store_id}`
}
