import dayjs from 'dayjs'
import { expenseStatus } from '#contract/codes.ts'
import { applyForExpense, decideExpense } from '../../shop/books/expenses.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

/** What people advanced lately: who decides, how many days ago, and what came of it. */
const applications = [
  ['chushi', 'chushizhang', 24, '临时采购香菜和小葱', 46.5, '湖滨菜市场', expenseStatus.approved],
  ['fuwuyuan', 'jingli', 17, '打车送客人遗落的手机', 32, '湖滨路', expenseStatus.approved],
  ['shouyin', 'caiwu', 9, '私人手机话费', 100, '营业厅', expenseStatus.rejected],
  ['chushi', 'laoban', 3, '更换炒锅手柄', 58, '五金店', expenseStatus.waiting],
  ['jingli', 'laoban', 2, '包间鲜花', 168, '花店', expenseStatus.waiting],
  ['huangli', 'jingli', 1, '补买一次性手套', 25.8, '便利店', expenseStatus.waiting],
] as const

export function seedExpenses(shop: Shop, { restaurant }: Demo) {
  for (const [who, approver, ago, title, sum, location, status] of applications) {
    let clock = shop.now() - ago * 24 * 3600
    const [employee, manager, copied] = [who, approver, 'dianzhang'].map((name) =>
      personOf(shop, name, restaurant, () => clock),
    )
    applyForExpense(employee!, {
      title,
      location,
      pics: [],
      content: `${title}，已先行垫付。`,
      sum: Math.round(sum * 100),
      datetime: dayjs.unix(clock).format('YYYY-MM-DD'),
      approver_id: manager!.staff.id,
      cc_id: copied!.staff.id,
    })
    const { id } = shop.sql.get<{ id: number }>`select max(id) as id from expense_applications`!
    clock += 3 * 3600
    if (status !== expenseStatus.waiting) decideExpense(manager!, id, status, '')
  }
}
