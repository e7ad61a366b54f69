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

/**
 * What the phone keeps, and what pages leave for each other, by its key. Above each stands who writes it → who reads it;
 * pages go without `pages/`.
 */
export interface Stored {
  /** bridge/system → bridge/system */
  deviceId: string
  /** launch → login/auto */
  phoneInfo: SystemInfo

  // The session: session.ts → api/, session.ts
  token: string
  /** Signs the calls */
  keys: string
  /** Whose session it is, for the browser's other tabs: they follow whoever logs in or out here. Pages ask the store. */
  userInfo: UserInfo

  // The way back into it: session.ts, login/login → login/auto. The password is here only where it could be kept safely.
  quickEnter: { phone: string; password?: string; /** Whose they are */ id?: number }
  quickStore: number
  quickLogin: boolean

  // The table last opened, and its order: schedule/reservation/table → composables/served, for a page that came without
  // one: nobody leads to bossIndex/order_detail, and an address may be typed.
  orderSn: string
  tableId: number
  /** Nobody reads it so far. */
  tableInfo: Table
  /** What was chosen from the menu: schedule/ordering/index → schedule/createOrder/index */
  currentOrder: { order_sn: string; dishesList: (Dish & { list_num: number })[] }
  /** schedule/createOrder/member_payment → the same, schedule/createOrder/changeView */
  pay_type: number

  // The member who recharges, for a page that came without one
  /** indexTop/indexTop, schedule/createOrder/member_payment → indexTop/member_detail */
  userinfo: number
  /** member/balance, member/recharge, schedule/createOrder/member_payment → member/memberRecharge */
  memberId: number | string

  /** The coupon last opened: schedule/coupon/index → schedule/coupon/createDetail, createAllocate */
  couponId: number

  /** The finished good last looked at: Kitchen/detailInfo/commodityView → the pages that follow it, by last-product */
  commodityId: number | string

  /** The line that was tapped: bossIndex/order, member/balance, revenue/orderBonus → member/orderRecharge */
  item: { order_sn: string; amount?: number; coupons?: string }
  /** The dividend or reward to share: property/sales_details, revenue/orderBonus → revenue/reallocate */
  allocateItem: DividendRecord
  /** The category of bills to change: finance/financeHandbook → finance/financeCategories */
  financeCategoryItem: BillCategory

  // Somebody's base pay and first day of work: their file → warehouse/warehouseList/allocateSalary
  salary_data: { list: Record<string, number | string> }
  salary_info: { entry_time?: string }

  /** The document of the handbook to change: policy/policy → policy/policyEdit */
  currentRule: PolicyDocument

  /** The rule of points to change: policy/policyRules → policy/policyAdd */
  editRules: PointsRule
  /** The change of points that was tapped: score/scoreDetail → score/scoreDeduct */
  pointDetail: PointsRecord

  /** Rules to show to whoever earns by them: performance/personPerformance → the forms of rules, by stored-rules */
  performanceSetting: Performance[]

  /** The sales board to look into: employeeActivity/employeeActivity → employeeActivity/employeeSalesDetail */
  employeeSalesDetail: SalesBoard

  /** The address that was tapped: index/index, the bottom tabs → schedule/reservation/table */
  switchParams: string
  /** schedule/ordering, its search → the same */
  searchHistory: string[]

  // An order's cart on this phone: store/carts → store/carts
  [cart: `__order_cartmap_${string}`]: OrderCart
  /** The name under which a cart was sent */
  [sent: `__order_sent_${string}`]: string
  /** What the server holds of it until it is paid: dish id to quantity */
  [drafted: `__order_drafted_${string}`]: Record<string, number>
  /** What a waiter noted on dishes that are not ordered yet; `waits` is "等叫" */
  [notes: `old_unpay_list_${string}`]: { id: number; remark: string; waits?: boolean }[]
  [cache: `__cache_${string}`]: unknown
}
