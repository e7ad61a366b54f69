import type { StockChange } from '#contract/stock.ts'
import { refuse, refuseGone } from '../refusal.ts'
import { between } from '../days.ts'
import { refuseOnce } from '../overwriting.ts'
import { paged, type Paging } from '../paging.ts'
import type { Shop, StaffedShop } from '../shop.ts'

/** What the menu shows of a dish that nobody counts. */
export const uncounted = 100

/** Portions that were taken of a dish, and the latest of its stock changes at that time. */
export type Portions = [dish_id: number, quantity: number, stock_change: number]

/**
 * Takes portions from what is left of a dish, also if that is less, and tells whether it was. What nobody has
 * counted doesn't run out until somebody says so.
 */
export function take({ sql }: Shop, dish_id: number, quantity: number): { taken: Portions; isShort: boolean } {
  const { stock_change, isShort } = sql.get<{ stock_change: number; isShort: number }>`
    update dishes set stocks = round(stocks - iif(limited, ${quantity}, 0), 2) where id = ${dish_id}
    returning stock_change, iif(limited, stocks < 0, stocks <= 0) as isShort`!
  return { taken: [dish_id, quantity, stock_change], isShort: isShort > 0 }
}

/** Others can have them, unless somebody has said since what is left: that was counted without them. */
export const giveBack = ({ sql }: Shop, [dish_id, quantity, stock_change]: Portions) =>
  sql.run`
    update dishes set stocks = round(stocks + ${quantity}, 2)
    where id = ${dish_id} and limited and stock_change = ${stock_change}`

/** What comes back from the table goes to others if nobody has opened it: nobody can have counted that. */
export const putBack = ({ sql }: Shop, [dish_id, quantity]: Portions) =>
  sql.run`update dishes set stocks = round(stocks + ${quantity}, 2) where id = ${dish_id} and limited and is_product`

/** What people type where a quantity left is asked for. */
export const stockFrom = (typed: string) =>
  /^\d{1,6}(\.\d{1,2})?$/.test(typed.trim()) ? Number(typed) : refuse('请输入正确的余量')

/**
 * Says how much is left of a dish, and keeps who said so. It is counted from now on, unless it only was out of stock for a
 * while. `seen` is the latest change that they have read: of a colleague's later one they are told.
 */
export function setStock(shop: StaffedShop, dish_id: number, left: number, seen?: number) {
  const { sql, staff, now } = shop
  const dish =
    sql.get<{ stocks: number; limited: number; stock_change: number }>`
      select stocks, limited, stock_change from dishes where id = ${dish_id} and store_id = ${staff.store_id} and removed = 0` ??
    refuseGone('菜品')
  const other =
    seen !== undefined &&
    left !== dish.stocks &&
    sql.get<{ name: string }>`
      select name from stock_changes join accounts on accounts.id = employee_id
      where stock_changes.id = ${dish.stock_change} and stock_changes.id > ${seen} and employee_id <> ${staff.id}`
  if (other) refuseOnce(shop, `${other.name}刚改过，现剩${dish.stocks}，再次保存会覆盖`, ['stock', dish.stock_change])
  const { lastInsertRowid: latest } = sql.run`
    insert into stock_changes (dish_id, difference, employee_id, create_time)
    values (${dish_id}, round(${left} - ${dish.stocks}, 2), ${staff.id}, ${now()})`
  const isPause = !left || (!dish.stocks && left === uncounted)
  sql.run`
    update dishes set stocks = ${left}, limited = max(limited, ${Number(!isPause)}), stock_change = ${latest}
    where id = ${dish_id}`
}

interface LogFilter {
  /** First and last day; an empty text leaves that end open */
  start: string
  end: string
  /** Who made the change, or 0 */
  employee_id: number
}

/** Whoever found the number that was there already has changed nothing. */
export function stockLog({ sql, staff }: StaffedShop, { start, end, employee_id }: LogFilter, paging: Paging) {
  const { from, to } = between(start, end)
  const wanted = sql.part`
    dishes.store_id = ${staff.store_id} and stock_changes.create_time >= ${from} and stock_changes.create_time < ${to}
      and ${employee_id} in (0, employee_id) and difference <> 0`
  return paged(
    paging,
    sql.get<{ total: number }>`
      select count(*) as total from stock_changes join dishes on dishes.id = dish_id where ${wanted}`!.total,
    (limit, offset) => sql.all<StockChange>`
      select stock_changes.id, dishes.name as dishes_name, stock_changes.create_time, difference as stock_diff,
        accounts.name
      from stock_changes join dishes on dishes.id = dish_id join accounts on accounts.id = employee_id
      where ${wanted}
      order by stock_changes.create_time desc, stock_changes.id desc limit ${limit} offset ${offset}`,
  )
}
