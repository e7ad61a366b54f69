import { handOut } from '../../shop/people/access.ts'
import type { Shop } from '../../shop/shop.ts'

/** Yuan a month. */
const basePay = { 服务员: 4200, 收银员: 4500, 前厅经理: 7000, 厨师: 6500, 厨师长: 11000, 财务: 6800, 店长: 12000 }

/** What each position may do, and what it earns. */
export function seedAccess(shop: Shop) {
  handOut(shop)
  for (const [position, yuan] of Object.entries(basePay))
    shop.sql.run`
      insert into base_pay (account_id, store_id, start_time, amount)
      select account_id, staff.store_id, entry_time, ${yuan * 100}
      from staff join departments on departments.id = department_id
      where departments.name = ${position}`
}
