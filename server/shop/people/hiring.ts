import dayjs from 'dayjs'
import { nameFrom } from '../names.ts'
import { tell } from '../listener.ts'
import { refuse } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { accountWith, freeNumber, phoneFrom, storesOf } from './accounts.ts'
import { findEmployeeToChange, saveFile, type FileForm } from './files.ts'
import { hasWorkedHere, keepJobs } from './jobs.ts'
import { ensureOwner } from './positions.ts'
import { endRules } from './ending-rules.ts'
import { endPay, resumePay } from './salary.ts'
import { leaveTables } from './served-tables.ts'
import { decidesOn, findStaff } from './staff.ts'

/**
 * Somebody begins to work in this store. Who works in another one keeps their account, file and password, and who has
 * left all of them comes back to theirs: number and name say who they are. With another name they are somebody new.
 */
export function hire(shop: StaffedShop, form: FileForm, password: string) {
  const { sql, now } = shop
  const name = nameFrom(form.name ?? '', '姓名')
  const phone = phoneFrom(form.phone ?? '')
  const holder = accountWith(shop, phone)
  const known = holder?.name === name ? holder : undefined
  if (!known) freeNumber(shop, phone, name)
  const lost = known && hasWorkedHere(shop, known.id) ? '，请重新设置岗位、桌台、个人绩效和师徒' : ''
  if (known && storesOf(shop, known.id).length) {
    join(shop, known.id, form.entry_time)
    findEmployeeToChange(shop, known.id)
    return `${known.name}已加入本店，档案和密码不变${lost}`
  }
  if (!known && !password) refuse('请输入登录密码')
  const id =
    known?.id ??
    sql.run`
      insert into accounts (name, phone, password, create_time) values (${name}, ${phone}, ${password}, ${now()})`
      .lastInsertRowid
  join(shop, id, form.entry_time)
  // Of who comes back, what was left empty stays as it was.
  const filledIn = Object.entries(form).filter(([, value]) => (Array.isArray(value) ? value.length : value))
  saveFile(shop, id, Object.fromEntries(filledIn), known ? password : '')
  return (known && !password ? `${name}已加入本店，登录用原密码` : '添加成功') + lost
}

function join(shop: StaffedShop, account_id: number, day = '') {
  const { sql, staff, now } = shop
  if (findStaff(shop, account_id, staff.store_id)) refuse('该手机号的员工已在本店')
  const entry_time = (day ? dayjs(day) : dayjs.unix(now()).startOf('day')).unix()
  sql.run`
    insert into staff (account_id, store_id, entry_time) values (${account_id}, ${staff.store_id}, ${entry_time})`
  keepJobs(shop)
  resumePay(shop, { account_id, entry_time })
}

/**
 * Ends somebody's work in this store, with all that follows: here what people have by their job, and by `left` what the
 * areas above have given them. Their account stays, for other stores and for all that they did here.
 */
export function dismiss(shop: StaffedShop, id: number) {
  const { sql, staff } = shop
  if (id === staff.id) refuse('不能删除自己')
  if (!decidesOn(shop, findEmployeeToChange(shop, id))) refuse('不能删除同级的员工，请联系上级')
  endPay(shop, id)
  leaveTables(shop, id)
  endRules(shop, { employee_id: id })
  sql.run`delete from sessions where account_id = ${id} and store_id = ${staff.store_id}`
  sql.run`delete from staff where account_id = ${id} and store_id = ${staff.store_id}`
  keepJobs(shop)
  tell(shop, 'left', id)
  ensureOwner(shop)
}
