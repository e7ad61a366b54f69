import dayjs from 'dayjs'
import { billColors, billSide, costKind, type BillSide, type CostKind } from '#contract/codes.ts'
import { book } from '../../shop/books/bills.ts'
import { saveCategory } from '../../shop/books/categories.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

const { expense, income } = billSide
const { fixed, variable } = costKind

/** What the accountant books: on these days of a month, so many yuan, give or take a part of it. */
const habits: [
  name: string,
  side: BillSide,
  kind: CostKind,
  days: number[],
  sum: number,
  varies: number,
  remark?: string,
][] = [
  ['房租', expense, fixed, [1], 16800, 0, '湖滨路店面'],
  ['工资', expense, fixed, [10], 42600, 0.04, '上月工资'],
  ['网络通讯', expense, fixed, [5], 399, 0],
  ['食材采购', expense, variable, [2, 5, 8, 11, 14, 17, 20, 23, 26, 28], 3900, 0.2, '菜市场'],
  ['水电燃气', expense, variable, [18], 5200, 0.25],
  ['奖金', expense, variable, [12], 1800, 0.3, '员工奖励'],
  ['办公用品', expense, variable, [9], 260, 0.6, '打印纸、收银纸'],
  ['设备维修', expense, variable, [21], 680, 0.8],
  ['场地出租', income, fixed, [3], 1500, 0, '门口摊位'],
  ['酒水返利', income, variable, [25], 1260, 0.4, '供应商返利'],
  ['废品回收', income, variable, [7, 22], 86, 0.5],
]

/** The books of the restaurant's last year. */
export function seedBills(shop: Shop, { restaurant }: Demo) {
  let clock = shop.now()
  const accountant = personOf(shop, 'caiwu', restaurant, () => clock)
  const categories = habits.map(([name, bill_type, type], index) => {
    saveCategory(accountant, { name, bill_type, type, color: billColors[index]! })
    return shop.sql.get<{ id: number }>`select max(id) as id from bill_categories`!.id
  })
  const today = dayjs.unix(clock).startOf('day')
  for (let ago = 365; ago >= 0; ago--) {
    const day = today.subtract(ago, 'day')
    clock = Math.min(day.hour(21).unix(), shop.now())
    habits.forEach(([, type, , days, sum, varies, remark = ''], index) => {
      if (!days.includes(day.date())) return
      // Different every time, and the same in every demo.
      const luck = ((day.month() * 31 + day.date() * 7 + index * 13) % 20) / 10 - 1
      const amount = Math.round(sum * (1 + varies * luck) * 100)
      book(accountant, {
        category_id: categories[index],
        type,
        sum: amount,
        bill_date: day.format('YYYY-MM-DD'),
        remark,
      })
    })
  }
}
