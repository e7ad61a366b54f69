import { body, day, id, oneOf } from './schema.ts'

/** New members of some days, and who brought them. A member counts once. */
export interface Referrals {
  num: { total: number; employee: number; holder: number }
  /** What those members paid in this store on these days, if they came by the kind of referrer that was asked for */
  flow: number
  /** What recharges of these days earned to shareholders */
  cost: number
  time: { start: string; end: string }
  data: Referrer[]
}

/** Who brought members in, with the latest of them. */
export interface Referrer {
  id: number
  employee_id: number
  employee_name: string
  department_name: string
  user_name: string
  order_time: number
}

export interface ReferrerDetail {
  user: { name: string; phone: string; department_name: string }
  /** Members brought in on these days, how many were hoped for, and all there ever were */
  num: number
  aim: number
  count: number
  sum: number
  data: { id: number; user_name: string; order_time: number; order_flow: number }[]
}

/** 0 colleagues, 1 members who hold a share */
const type = oneOf(0, 1).default(0)
const days = { start: day.default(''), end: day.default('') }

export const referrals = {
  /** `period` 0 today, 1 this month, 2 the last one; without it the days from `start` to `end`. */
  'manager/referrals/index/': body({ type, period: oneOf(0, 1, 2).optional(), ...days }).gives<Referrals>(),
  'manager/referrals/view/': body({ employee_id: id, type, ...days }).gives<ReferrerDetail>(),
}
