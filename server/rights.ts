import { grantsOf } from './shop/people/access.ts'
import type { StaffedShop } from './shop/shop.ts'

/**
 * Who may make a call. Most calls belong to a page or a button that the owner grants to positions,
 * so what is ticked in the app is what the server allows. Having one of the entries is enough.
 */
const granted = {
  // 营业
  'front hall': ['/pages/schedule/reservation/table'],
  'order list': ['/pages/bossIndex/order', 'pages:/pages/bossIndex/bossIndex', 'pages:/pages/index/bossIndex'],
  /** One order at a time: at the table, in the order list, among a member's or a colleague's records. */
  orders: [
    '/pages/schedule/reservation/table',
    '/pages/bossIndex/order',
    'pages:/pages/bossIndex/bossIndex',
    'pages:/pages/index/bossIndex',
    '/pages/indexTop/indexTop',
    '/pages/member/memberList/memberList',
    '/pages/employeeActivity/employeeActivity',
  ],
  'business figures': ['pages:/pages/bossIndex/bossIndex', 'pages:/pages/index/bossIndex', '/pages/turnover/turnover'],
  'edit stores': ['pages:/pages/shopManage/storeInfo'],

  // 人事
  permissions: ['/pages/permission/permission'],
  'staff files': ['/pages/warehouse/warehouseList/warehouseList'],
  'edit staff': ['buttons:/edituser'],
  'delete staff': ['buttons:/adduser'],
  'approve requests': ['/pages/index/notify'],
  'approve discounts': ['/pages/index/notify', '/pages/index/discount'],
  'performance rules': ['/pages/performance/indexView', 'buttons:/performance/edit'],
  'edit policies': ['buttons:/policy/edit'],
  'edit points': ['buttons:/pages/index/scoreList'],
  'edit apprenticeships': ['buttons:/teach/edit'],
  'end apprenticeships': ['/manager/mentor/terminate'],

  // 财务
  books: ['/pages/finance/finance'],
  'credit customers': ['/pages/guazhang/guazhang'],
  'edit credit customers': ['buttons:guazhangEdit'],
  wages: ['/pages/property/staffWage'],

  // 营销
  members: ['/pages/member/memberList/memberList'],
  'find members': ['/pages/member/memberList/memberList', '/pages/indexTop/indexTop'],
  'recharge members': ['/pages/indexTop/indexTop'],
  'grant coupons': ['buttons:/coupon/grant'],
  'edit activities': ['buttons:/activity/add'],
  'end sales boards': ['buttons:sales_off'],
  'all sales figures': ['buttons:sales_statistic_global'],

  // 菜品
  'edit dishes': ['buttons:/dishes/edit'],
  'dish categories': ['/pages/schedule/ordering/kitchenEdit'],
  'dish stock': ['/pages/schedule/sku/index'],
} satisfies Record<string, string[]>

export type Right = 'staff' | 'manager' | 'owner' | keyof typeof granted

export function may(shop: StaffedShop, right: Right) {
  const { level, department_id } = shop.staff
  if (right === 'staff') return true
  if (right === 'manager') return level >= 1
  if (right === 'owner') return level >= 3
  const grants = grantsOf(shop, department_id)
  return granted[right].some((router) => grants.has(router))
}
