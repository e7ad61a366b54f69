import { creditStatus, type CreditStatus } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, clearable, codeOf, day, id, open, paging, quantity, record, text, yuan } from './schema.ts'

/** Somebody who may eat on account. */
export interface OnAccountCustomer {
  id: number
  name: string
  mobile: string
  /** The most they may owe: "5000.00" */
  limits: string
  /** What they pay of a bill, in percent */
  discount: string
  status: CreditStatus
  create_time: number
}

export interface OnAccountOrder {
  id: number
  order_sn: string
  /** Of the table, its name and its number */
  table: string
  room_id: number
  employee_name: string
  /** What is owed of it: "88.50" */
  sum: string
  create_time: number
}

/** Orders on account in these days, and what is owed of them in yuan */
interface Owed {
  count: number
  sum: number
}

const days = { start: day, end: day }

export const credit = {
  'manager/charge/index/': body({ ...paging, ...days }).gives<
    PagedList<OnAccountCustomer> & { num: Owed & { people: number } }
  >(),
  /** Adds one, or changes the one that `id` names. */
  'manager/charge/handle/': record({
    id: clearable(id),
    name: text.default('').describe('姓名'),
    mobile: text.default('').describe('手机号码'),
    limits: open(yuan).describe('额度'),
    discount: open(quantity).describe('折扣'),
    status: codeOf(creditStatus).describe('挂账权限'),
  }).gives<string>(),
  'manager/charge/del/': body({ id }).gives<string>(),
  'manager/charge/orders/': body({ ...paging, ...days, account_id: id }).gives<
    PagedList<OnAccountOrder> & { num: Owed }
  >(),
}
