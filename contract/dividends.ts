import { z } from 'zod'
import type { EarningKind } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, count, day, flag, id, list, oneOf, open, paging, text, yuan } from './schema.ts'

/** A dividend or a reward that somebody holds, or has handed on. */
export interface DividendRecord {
  id: number
  rule_type: EarningKind
  /** What it was earned on, in a word */
  kind_name: string
  /** In yuan; less than nothing takes back what no longer counts */
  dividends: number
  /** Whether it can be handed on: what was taken back can't, nor what is older than last month */
  movable: boolean
  /** What the business came to before discounts, in yuan; for guests how many there were */
  sum_order: number
  /** Of a recharge: what was paid in */
  order_sum: number
  order_time: number
  order_sn: string | null
  /** Name of the table */
  table: string
  dishes_name: string | null
  dishes_pic: string | null
  /** The member who recharged or ate */
  nickname: string | null
  phone: string | null
  /** Who holds it now */
  employee_name: string
  portrait: string
}

export interface DividendList extends PagedList<DividendRecord> {
  sum: {
    /** What was achieved in the period: in yuan before discounts, for guests how many */
    sum_order: number
    dividends_order: number
    dividends_recharge: number
  }
  /** The first threshold of the rule that counts now, in the same measure */
  aim: number
  /** Whether both count dishes instead of money */
  by_number: boolean
  /** On how many orders that was achieved, whatever they earned */
  order_num: number
}

/** A dish that was returned, exchanged or given away, and who answers for it. */
export interface AbnormalDishLog {
  id: number
  dishes_name: string
  dishes_pic: string
  price: number
  remark: string
  /** 5 returned, 8 exchanged, 9 given away */
  log_type: 5 | 8 | 9
  /** Who was charged with it; before that, nobody: 0 */
  employee_id: number
  employee_name: string
  portrait: string
  order_time: number
}

export interface AbnormalDishList extends PagedList<AbnormalDishLog> {
  total_price: number
  /** The asking person charges only people of this station. Whoever looks after all such dishes has none. */
  only_stall?: number
}

interface SalesRewardList extends PagedList<DividendRecord> {
  /** Portions sold, and what they brought */
  totalnum: { num: number; sum: number }
}

const days = { start: day.default(''), end: day.default('') }

export const dividends = {
  /** Without `rule_type`, but with `allocated`, the dishes alone. */
  'my/dividends/': body({
    ...paging,
    ...days,
    /** 0 today, 1 this month, 2 last month, in place of two dates */
    period: open(oneOf(0, 1, 2)),
    type: text.default(''),
    is_global: text.default(''),
    rule_type: open(oneOf(0, 2, 3)),
    /** 0 what I hold, 1 what I handed on */
    allocated: open(oneOf(0, 1)),
  }).gives<DividendList>(),
  'my/reallocate/': body({ id: list(id), to: id.describe('接收人') }).gives<string>(),
  'my/dividends/allocate/': body({
    id,
    to: list(z.object({ employee_id: id, sum: yuan.describe('调拨金额') })),
  }).gives<string>(),

  /**
   * Without `employee_id` the whole store's for whoever looks after them, else my own station's.
   * Without `page` all of them.
   */
  'my/abnormal/': body({
    ...days,
    allocated: flag.default(false),
    type: oneOf(0, 5, 8, 9).default(0),
    employee_id: id.optional(),
    page: count.default(0),
    pagesize: count.default(10),
  }).gives<AbnormalDishList>(),
  /** `from`: who was charged with them so far, where that is to be put right */
  'my/divide/': body({ id: list(id), to: id.describe('负责人'), from: id.default(0) }).gives<string>(),

  'my/sales/': body({ ...paging, activity_id: open(id) }).gives<SalesRewardList>(),
}
