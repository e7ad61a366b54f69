import type { DepartmentType } from '#contract/codes.ts'
import type { StoreChoice, UserInfo } from '#contract/session.ts'
import { plainPhone } from '#contract/rules/phone.ts'
import { settings } from '../../settings.ts'
import { refuseOnce } from '../overwriting.ts'
import { refuse } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { grantsOf } from './access.ts'

/** The account that a phone number, user name or staff number belongs to. */
export const findAccount = ({ sql }: Shop, name: string) =>
  sql.get<{ id: number }>`
    select id from accounts
    where locked = 0 and (phone = ${plainPhone(name)} or username = ${name.trim()} or number = ${name.trim()})`

export const passwordOf = ({ sql }: Shop, id: number) =>
  sql.get<{ password: string }>`select password from accounts where id = ${id}`!.password

export const phoneOf = ({ sql }: Shop, id: number) =>
  sql.get<{ phone: string }>`select phone from accounts where id = ${id}`!.phone

export const storesOf = ({ sql }: Shop, id: number) =>
  sql.all<StoreChoice>`
    select store_id, store_name, coalesce(group_name, '') as sub_name
    from staff join stores on stores.id = store_id left join store_groups on store_groups.id = group_id
    where account_id = ${id} order by store_id`

export function sessionRecord(shop: Shop, id: number, store_id: number): Omit<UserInfo, 'token' | 'secret'> {
  const { department_id, department_name, department_type, ...account } = shop.sql.get<{
    id: number
    name: string
    portrait: string
    store_name: string
    level: number
    department_id: number | null
    department_name: string
    department_type: DepartmentType | null
  }>`
    select accounts.id, accounts.name, portrait, store_name, coalesce(level, 0) as level, department_id,
      coalesce(departments.name, '') as department_name, type as department_type
    from staff
    join accounts on accounts.id = account_id
    join stores on stores.id = staff.store_id
    left join departments on departments.id = department_id
    where account_id = ${id} and staff.store_id = ${store_id}`!
  return {
    ...account,
    store_id,
    department: { name: department_name, type: department_type },
    access: Object.fromEntries(Array.from(grantsOf(shop, department_id), (router) => [router, 1])),
    time_zone: settings.timeZone,
  }
}

export const accountWith = ({ sql }: Shop, phone: string) =>
  sql.get<{ id: number; name: string }>`select id, name from accounts where phone = ${plainPhone(phone)}`

/**
 * Numbers are handed on: that of somebody who works nowhere any more is free for `name`, once whoever gives it to them
 * knows whose it was. The old account keeps a text that nobody can type as a number.
 */
export function freeNumber(shop: StaffedShop, phone: string, name: string) {
  const holder = accountWith(shop, phone)
  if (!holder) return
  if (storesOf(shop, holder.id).length) refuse(`该手机号已属于${holder.name}`)
  refuseOnce(shop, `该手机号原属离职员工${holder.name}，确定给${name}请再次保存`, ['number', holder.id, name])
  shop.sql.run`update accounts set phone = ${`-${holder.id}`} where id = ${holder.id}`
}

/** Everybody logs in with their phone. */
export function phoneFrom(typed: string) {
  const phone = plainPhone(typed)
  return /^1\d{10}$/.test(phone) ? phone : refuse('请输入11位手机号码')
}

/** Wherever this account is logged in, it has to log in again; except in the session in which it asked for that. */
export const endSessions = ({ sql }: Shop, id: number, except = '') => {
  sql.run`delete from sessions where account_id = ${id} and token <> ${except}`
  sql.run`delete from logins where account_id = ${id}`
}
