import type { BillCategory } from '#contract/books.ts'
import type { SalesBoard } from '#contract/contests.ts'
import type { DividendRecord } from '#contract/dividends.ts'
import type { PolicyDocument } from '#contract/handbook.ts'
import type { Dish } from '#contract/kitchen.ts'
import type { Performance } from '#contract/performance.ts'
import type { PointsRecord, PointsRule } from '#contract/points.ts'
import type { UserInfo } from '#contract/session.ts'
import type { Table } from '#contract/tables.ts'
import type { SystemInfo } from './system.ts'

/** The cart of an open order: dish id to the dish with its chosen count `list_num`. */
export type OrderCart = Record<string, { list_num: number }>

/** What the phone keeps, and what pages leave for each other, by its key. */
export interface Stored {
  deviceId: string
  phoneInfo: SystemInfo

  // The session
  token: string
  /** Signs the calls */
  keys: string
  userInfo: UserInfo

  // The way back into it. The password is here only where it could be kept safely.
  quickEnter: { phone: string; password?: string }
  quickStore: number
  quickLogin: boolean

  // The table being served, and its order
  orderSn: string
  tableId: number
  tableInfo: Table
  currentOrder: { order_sn: string; dishesList: (Dish & { list_num: number })[] }
  pay_type: number

  /** The member being served, for two roads to a recharge */
  userinfo: number
  memberId: number | string

  /** The coupon last opened, for pages that are not told of one */
  couponId: number

  /** The finished good last looked at, for the pages that follow one */
  commodityId: number | string

  /** The line that was tapped in a list of orders, or of what changed a member's balance */
  item: { order_sn: string; amount?: number; coupons?: string }
  /** The dividend or reward to share with colleagues */
  allocateItem: DividendRecord
  /** The category of bills to change */
  financeCategoryItem: BillCategory

  /** Somebody's base pay and first day of work, on the way to the page that changes it */
  salary_data: { list: Record<string, number | string> }
  salary_info: { entry_time?: string }

  /** The document of the handbook that is being changed */
  currentRule: PolicyDocument

  /** The rule of points that is being changed, and the change of points that was tapped */
  editRules: PointsRule
  pointDetail: PointsRecord

  /** Rules on the way to the form that shows them to whoever earns by them */
  performanceSetting: Performance[]

  /** The sales board whose figures are looked at */
  employeeSalesDetail: SalesBoard

  /** The page that the workbench leads to */
  switchParams: string
  searchHistory: string[]

  [cart: `__order_cartmap_${string}`]: OrderCart
  /** The name under which a cart was sent */
  [sent: `__order_sent_${string}`]: string
  /** What the server holds of it until it is paid: dish id to quantity */
  [drafted: `__order_drafted_${string}`]: Record<string, number>
  /** What a waiter noted on dishes that are not ordered yet; `waits` is "等叫" */
  [notes: `old_unpay_list_${string}`]: { id: number; remark: string; waits?: boolean }[]
  [cache: `__cache_${string}`]: unknown
}
