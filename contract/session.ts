import type { DepartmentType } from './codes.ts'
import { body, id, listBy, text } from './schema.ts'
import { z } from 'zod'

export interface LoginReply {
  /** Good for entering a store, for a short while. */
  token: string
  /** Who that is: a phone number may have been handed on since they last logged in. */
  id: number
  store: StoreChoice[]
}

export interface StoreChoice {
  store_id: number
  store_name: string
  sub_name: string
}

/** The session record: who works where, and with what rights. */
export interface UserInfo {
  token: string
  /** Signs every request of this session. */
  secret: string
  id: number
  name: string
  portrait: string
  store_id: number
  store_name: string
  /** 0 staff, 1 and above see manager views, 3 may add stores */
  level: number
  department: { name: string; /** None without a position */ type: DepartmentType | null }
  /** Permission key to number; granted above 0 */
  access: Record<string, number>
  /** Where the shop's days begin and end: "Asia/Shanghai" */
  time_zone: string
}

/** A newer version of the app. */
export interface UpdateInfo {
  update: boolean
  url: string
  /** The update cannot be put off. */
  force: boolean
  /** 0 installed in place, 1 opened as an address */
  full: 0 | 1
  description: string[]
}

/** What the phone says of itself; more than this is no description. */
const device = listBy(z.string().max(50), text)
  .refine((value) => JSON.stringify(value).length <= 4000)
  .catch({})

export const session = {
  'login/login/': body({ phone: text, password: text }).gives<LoginReply>(),
  'login/enter/': body({ token: text, store_id: id, device }).gives<UserInfo>(),
  'login/logout/': body({}).gives<string>(),
  'login/update/': body({
    version: text.default(''),
    name: text.default(''),
    device_id: text.default(''),
  }).gives<UpdateInfo>(),
  'user/getuser/': body({}).gives<Omit<UserInfo, 'token' | 'secret'> & { phone: string }>(),
  'user/password/': body({ password: text, npassword: text, cpassword: text }).gives<string>(),
}
