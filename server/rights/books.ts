import { books as accountants, desk, everyone, till, type Area } from './area.ts'

/** Bills, on-account customers, expenses. */
export const books = {
  tiles: {
    财务: [
      ['报销', 'reimbursement/reimbursementView', 'expense', everyone, desk],
      ['财务流水', 'finance/finance', 'books', accountants, desk],
      ['账单统计', 'finance/financeStatic', 'turnover', accountants],
      ['激励支出', 'finance/financeJLStatistic', 'dividend', accountants],
      ['挂账', 'guazhang/guazhang', 'credit', till],
    ],
  },
  samples: {
    财务: [
      ['支出统计', 'expend/expendView', 'expense'],
      ['添加挂账人', 'guazhang/guazhangPermission', 'credit'],
    ],
  },
  operations: [['编辑挂账', 'buttons:guazhangEdit', accountants]],
  calls: {
    books: ['/pages/finance/finance'],
    'bill statistics': ['/pages/finance/financeStatic'],
    // The statistics lead there.
    'prize spending': ['/pages/finance/financeJLStatistic', '/pages/finance/financeStatic'],
    'credit customers': ['/pages/guazhang/guazhang'],
    'edit credit customers': ['buttons:guazhangEdit'],
  },
} satisfies Area
