import dayjs from 'dayjs'
import type { CheckedOf } from '#contract/index.ts'
import { plainPhone } from '#contract/rules/phone.ts'
import type { AccountDetail, PersonalFile, staff } from '#contract/staff.ts'
import { nameFrom } from '../names.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { inStore, may, noRight } from './access.ts'
import { endSessions, freeNumber, phoneFrom, storesOf } from './accounts.ts'
import { basePayOf, moveFirstPay } from './salary.ts'
import { decidesOn, findStaff, staffOf, type StaffFilter } from './staff.ts'

export interface Employee {
  account_id: number
  name: string
  phone: string
  portrait: string
  /** JSON of the personal file */
  file: string
  /** The store that wrote their identity and bank cards, if any did */
  cards_store_id: number | null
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
  /** … and in this one */
  level_here: number
}

/** Somebody who works in this store. */
const findEmployee = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<Employee>`
    select account_id, accounts.name, phone, portrait, file, cards_store_id, entry_time, discount,
      department_id, departments.name as department_name, departments.type as department_type,
      stall_id, stalls.name as stall_name, locked, coalesce(departments.level, 0) as level_here,
      (select group_id from stores where id = staff.store_id) as group_id,
      (select coalesce(max(level), 0) from staff as jobs join departments on departments.id = jobs.department_id
        where jobs.account_id = accounts.id) as level
    from staff
    join accounts on accounts.id = account_id
    left join departments on departments.id = department_id
    left join stalls on stalls.id = stall_id
    where account_id = ${id} and staff.store_id = ${staff.store_id}` ?? refuseGone('员工', '已离职')

/** The same, as if they worked nowhere else: for what concerns this store alone. */
function findEmployeeHere(shop: StaffedShop, id: number): Employee {
  const employee = findEmployee(shop, id)
  return { ...employee, level: employee.level_here }
}

/** The same to be changed: nobody changes what belongs to people who stand above them, here or in another store. */
export const findEmployeeToChange = (shop: StaffedShop, id: number, refusal?: string) =>
  ensureNotAbove(shop, findEmployee(shop, id), refusal)

const notAbove = '不能修改上级的资料'
function ensureNotAbove(shop: StaffedShop, employee: Employee, refusal = notAbove) {
  if (employee.level > shop.staff.level) refuse(refusal)
  return employee
}

const decidesOnJobOf = (shop: StaffedShop, employee: Employee) => may(shop, 'edit staff') && decidesOn(shop, employee)

export const findJob = (shop: StaffedShop, id: number) => ensureDecides(shop, findEmployee(shop, id))

/** For the tables that somebody serves: whatever they are elsewhere, their position here says who allots them. */
export const findJobHere = (shop: StaffedShop, id: number) => ensureDecides(shop, findEmployeeHere(shop, id))

function ensureDecides(shop: StaffedShop, employee: Employee) {
  if (decidesOnJobOf(shop, ensureNotAbove(shop, employee))) return employee
  return refuse(`不能设置${employee.account_id === shop.staff.id ? '自己' : '同级'}的岗位和底薪，请联系上级`)
}

/**
 * What keeps whoever asks from changing somebody's file. It holds what they log in with, and where their pay goes: it
 * is kept by themselves, and by whoever decides about their job. Who works in several stores has one file and one
 * password, for those who decide about their job in each of them.
 */
function refusalOfFile(shop: StaffedShop, employee: Employee) {
  const { account_id } = employee
  if (!may(shop, 'edit staff')) return noRight
  if (account_id === shop.staff.id) return ''
  if (employee.level > shop.staff.level) return notAbove
  if (!decidesOn(shop, employee)) return '不能修改同级员工的资料，请联系上级'
  const other = storesOf(shop, account_id).find(({ store_id }) => {
    const there = inStore(shop, store_id, 'edit staff')
    return !there || !decidesOn(there, findEmployeeHere(there, account_id))
  })
  return other ? `该员工也在${other.store_name}，您还不是那里的老板` : ''
}

function findFile(shop: StaffedShop, id: number) {
  const employee = findEmployee(shop, id)
  const refusal = refusalOfFile(shop, employee)
  return refusal ? refuse(refusal) : employee
}

/** Who works here. Phone numbers are for those who may read the files: they find people by a part of one, too. */
export function colleagues(shop: StaffedShop, { name, ...filter }: StaffFilter) {
  if (!may(shop, 'staff files'))
    return staffOf(shop, { ...filter, name, phone: '' }).map((person) => ({ ...person, phone: '' }))
  return staffOf(shop, /^\d+$/.test(plainPhone(name)) ? { ...filter, name: '', phone: name } : { ...filter, name })
}

/** Identity and bank, which are for themselves and for who keeps the files, like their pay. */
const noCards = { id_card: null, card_front: null, card_back: null, bank_card: null, bank_name: null }
const withoutCards = (file: object) => Object.fromEntries(Object.entries(file).filter(([field]) => !(field in noCards)))

/**
 * They stay in the store that wrote them, whoever hires somebody next: those who edit staff there read them, and
 * themselves as long as they work there. All others find them empty, and begin them anew.
 */
function readsCardsOf(shop: StaffedShop, employee: Employee) {
  const { account_id, cards_store_id: store } = employee
  if (!store) return false
  if (account_id === shop.staff.id) return findStaff(shop, account_id, store) !== undefined
  return !refusalOfFile(shop, employee) && inStore(shop, store, 'edit staff') !== undefined
}

/** Somebody's file, as far as it concerns who asks. */
export function fileOf(shop: StaffedShop, id: number): AccountDetail {
  const employee = findEmployee(shop, id)
  const { name, phone, portrait, discount, department_id, department_name, department_type } = employee
  const { stall_id, stall_name } = employee
  const file: Partial<PersonalFile> = JSON.parse(employee.file)
  const personal = readsCardsOf(shop, employee) ? file : withoutCards(file)
  const entry_time = dayjs.unix(employee.entry_time).format('YYYY-MM-DD')

  const isMe = id === shop.staff.id
  const refusal = refusalOfFile(shop, employee)
  const job = decidesOnJobOf(shop, employee)
  const editable = { file: !refusal, job, refusal: job ? refusal : '' }
  const account = {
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
    return { ...account, phone: '', info: { portrait, gender: file.gender } }
  const info = { ...personal, portrait, entry_time, discount }
  if (!isMe && !job) return { ...account, info }
  const salary_data = basePayOf(shop, employee)
  return { ...account, salary_data, info: { ...info, salary: salary_data.current } }
}

/** What the form of a file sends, but for whose it is and their password. */
export type FileForm = Omit<CheckedOf<(typeof staff)['manager/account/handle/']>, 'id' | 'pwd'>

/** These are kept as JSON texts within the file. */
const lists = new Set(['certs', 'education_record', 'work_record', 'family', 'emergency'])

/** A file as the form of whoever asks would send all of it. What was never filled in is missing. */
export function fileForm(shop: StaffedShop, id: number) {
  const employee = findFile(shop, id)
  const { name, phone, portrait, entry_time } = employee
  const file = JSON.parse(employee.file, (field, value) => (lists.has(field) ? JSON.parse(value || '[]') : value))
  const personal = readsCardsOf(shop, employee) ? file : withoutCards(file)
  const entry = dayjs.unix(entry_time).format('YYYY-MM-DD')
  return { ...(personal as Required<FileForm>), name, phone, portrait, entry_time: entry, pwd: '' }
}

/** Writes what was sent of a file; the rest stays. `password` is hashed, and empty if it stays too. */
export function saveFile(shop: StaffedShop, id: number, form: FileForm, password: string) {
  const { sql, session } = shop
  const employee = findFile(shop, id)
  const { portrait = employee.portrait, entry_time, name: typedName, phone: typedPhone, ...personal } = form
  const name = nameFrom(typedName ?? employee.name, '姓名')
  const phone = phoneFrom(typedPhone ?? employee.phone)
  if (phone !== employee.phone) freeNumber(shop, phone, name)
  sql.run`update accounts set name = ${name}, phone = ${phone}, portrait = ${portrait} where id = ${id}`
  savePersonal(shop, employee, personal)
  if (entry_time) setEntry(shop, employee, entry_time)
  if (!password) return
  sql.run`update accounts set password = ${password} where id = ${id}`
  endSessions(shop, id, session)
}

/** Cards that somebody can't read are empty in their form: they stay, until one is filled in and all begin anew. */
function savePersonal(shop: StaffedShop, employee: Employee, personal: Omit<FileForm, 'name' | 'phone'>) {
  const { sql, staff } = shop
  const toText = (file: object) =>
    JSON.stringify(file, (_field, value) => (Array.isArray(value) ? JSON.stringify(value) : value))
  const write = (file: object) =>
    sql.run`update accounts set file = json_patch(file, ${toText(file)}) where id = ${employee.account_id}`
  if (readsCardsOf(shop, employee)) return write(personal)
  if (!Object.keys(noCards).some((field) => personal[field as keyof typeof noCards]))
    return write(withoutCards(personal))
  write(noCards)
  sql.run`update accounts set cards_store_id = ${staff.store_id} where id = ${employee.account_id}`
  return write(personal)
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
