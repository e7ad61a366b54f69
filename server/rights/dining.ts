import { hall, type Area } from './area.ts'

/** Both tiles and the bottom tab open the same page. */
const tables = [
  '/pages/schedule/reservation/table',
  '/pages/schedule/reservation/table?activeIndex=4',
  'pages:/pages/schedule/reservation/table',
]
const recharges = ['/pages/indexTop/indexTop', '/pages/member/memberRecharge/index']
const served = '/pages/bossIndex/order_detail'

/** Tables, reservations, orders and complaints. */
export const dining = {
  tiles: {
    营业: [
      ['桌台', 'schedule/reservation/table', 'table', hall, { dashboard: 1, is_direct: 2 }],
      ['预约', 'schedule/reservation/table?activeIndex=4', 'booking', hall, { dashboard: 1, is_direct: 2 }],
    ],
  },
  samples: {
    营业: [
      ['客诉类别', 'complaints/complaints', 'complaint'],
      ['客人投诉', 'schedule/customerComplaints/index', 'complaint'],
      ['预约看板', 'schedule/reservation/index', 'booking'],
      ['预约月统计', 'schedule/reservation/month', 'booking'],
      ['预约成功', 'schedule/reservation/success', 'booking'],
    ],
  },
  calls: {
    'front hall': tables,
    /** With the guests who are expected; a recharge asks which meal it pays for. */
    'table map': [...tables, ...recharges],
    /** What an order still costs */
    bills: [...tables, ...recharges, served],
    'dish states': [...tables, served],
    /** One order at a time: at the table, in the order list, among a member's or a colleague's records. */
    orders: [
      ...tables,
      ...recharges,
      served,
      '/pages/bossIndex/order',
      'pages:/pages/bossIndex/bossIndex',
      'pages:/pages/index/bossIndex',
      '/pages/member/memberList/memberList',
      '/pages/employeeActivity/employeeActivity',
      '/pages/Kitchen/transaction/commodity',
    ],
  },
} satisfies Area
