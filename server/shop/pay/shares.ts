import type { StaffedShop } from '../shop.ts'
import { stationOf } from './abnormal.ts'
import { rulesInForce } from './performance-rules.ts'

/**
 * Changes somebody's work, and says which stations need new shares since, now or once a rule begins:
 * they left one, or joined without a share.
 */
export function sharesToRenew(shop: StaffedShop, employee_id: number, change: () => unknown) {
  const before = stationOf(shop, employee_id)
  change()
  const after = stationOf(shop, employee_id)
  if (before === after) return ''
  const stations = rulesInForce(shop, shop.now(), Infinity).flatMap(({ stall_id, shares }) =>
    stall_id && stall_id === (shares[employee_id] ? before : after) ? stall_id : [],
  )
  // Where nobody is left to share with, whoever comes next is asked for.
  const names = shop.sql.all<{ name: string }>`
    select name from stalls
    where id in (select value from json_each(${JSON.stringify(stations)})) and id in (select stall_id from staff)
    order by id`
  if (!names.length) return ''
  return `请重新设置${names.map(({ name }) => `“${name}”`).join('')}的分红比例`
}
