import { books, everyone, heads, managers, staff, type Area } from './area.ts'

/** What people earn: performance rules, dividends, wages. */
export const pay = {
  tiles: {
    人事: [
      ['我的绩效', 'performance/personPerformance', 'performance', staff, { is_direct: 3 }],
      ['绩效', 'performance/indexView', 'performance', heads],
      ['绩效计算器', 'performance/performanceCalculator', 'performance', everyone],
    ],
    财务: [
      ['员工工资', 'property/staffWage', 'salary', books],
      ['异常菜品', 'turnover/Kitchen_principal', 'complaint', managers],
    ],
  },
  samples: {
    财务: [
      ['员工激励汇总', 'expend/collectView', 'dividend'],
      ['充值分红', 'revenue/bonus/index', 'dividend'],
      ['订单分红明细', 'revenue/orderRecharge/index', 'dividend'],
      ['出菜统计', 'revenue/dishoutDetails/index', 'dividend'],
      ['后厨业绩调拨', 'property/performance', 'transfer'],
      ['销售商品', 'property/sales_product', 'dividend'],
    ],
  },
  operations: [
    ['绩效规则', 'buttons:/performance/edit', heads],
    ['计算他人绩效', 'buttons:/performance/calculator', managers],
  ],
  calls: {
    'performance rules': ['/pages/performance/indexView', 'buttons:/performance/edit'],
    'performance of others': [
      '/pages/performance/indexView',
      'buttons:/performance/edit',
      'buttons:/performance/calculator',
    ],
    wages: ['/pages/property/staffWage'],
    'abnormal dishes': ['/pages/turnover/Kitchen_principal'],
  },
} satisfies Area
