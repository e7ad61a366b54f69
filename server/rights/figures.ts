import { books, desk, till, type Area } from './area.ts'

/** What the shop earns: dashboards, turnover, orders of a period. */
export const figures = {
  tiles: {
    营业: [
      ['订单汇总', 'bossIndex/order', 'order', till, desk],
      ['营业额', 'turnover/turnover', 'turnover', books, desk],
      ['利润', 'revenue/profit/indexDetail', 'business', books],
      ['订单详情', 'bossIndex/order_detail', 'order'],
    ],
  },
  samples: {
    营业: [['订单汇总（按支付）', 'member/orderCollect/orderCollect', 'order']],
    财务: [
      ['优惠汇总', 'revenue/discountSummary/index', 'discount'],
      ['目标进程', 'revenue/target/index', 'business'],
      ['利润报表', 'revenue/profit/index', 'business'],
      ['优惠汇总（员工）', 'revenue/discountSummary/employee', 'discount'],
      ['制定目标', 'revenue/target/setTarget', 'business'],
      ['充值明细', 'revenue/rechargeDetails/index', 'recharge'],
    ],
  },
  calls: {
    'order list': ['/pages/bossIndex/order', 'pages:/pages/bossIndex/bossIndex', 'pages:/pages/index/bossIndex'],
    'business figures': [
      'pages:/pages/bossIndex/bossIndex',
      'pages:/pages/index/bossIndex',
      '/pages/turnover/turnover',
    ],
    'profit chart': [
      '/pages/revenue/profit/indexDetail',
      'pages:/pages/bossIndex/bossIndex',
      'pages:/pages/index/bossIndex',
    ],
  },
} satisfies Area
