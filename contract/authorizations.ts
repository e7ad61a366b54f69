import type { AuthorizationStatus, AuthorizationType } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, id, paging, text, yuan } from './schema.ts'

/** What a colleague may do only with a manager's authorization. */
export interface Authorization {
  id: number
  type: AuthorizationType
  status: AuthorizationStatus
  employee_name: string
  avatar: string
  /** Unix seconds */
  create_time: number
  room_name: string
  /** What it is about, in yuan */
  sum: number
  remark: string
  /** What is to happen to a dish that was paid: "退菜", "换菜" or "赠菜"; empty where no dish is meant */
  complaint: string
}

export interface AuthorizationDetail extends Authorization {
  /** Position and department of whoever asked */
  position: string
  /** Whether the asking person may decide: not on what they asked for themselves */
  decides: boolean
  /** How the order was paid */
  pay_type_name: string
  dishes: { dishes_name: string; dishes_unit_price: number; num: number }[]
  pay_list: { pay_title: string; pay_amount: number; /** 0 not refunded, 1 refunded */ pay_status: number }[]
}

export const authorizations = {
  /** `type` is empty for all kinds. */
  'manager/authorization/index/': body({ ...paging, type: text.default('') }).gives<PagedList<Authorization>>(),
  /** Requests for discounts alone */
  'manager/authorization/discount/': body(paging).gives<PagedList<Authorization>>(),
  'manager/authorization/view/': body({ id }).gives<AuthorizationDetail>(),
  /** `sum` is what the page shows: another one isn't agreed to. */
  'manager/authorization/approve/': body({ id, remark: text.default(''), sum: yuan.optional() }).gives<string>(),
  'manager/authorization/reject/': body({ id, remark: text }).gives<string>(),
}
