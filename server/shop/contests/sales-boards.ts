import dayjs from 'dayjs'
import { rewardKind } from '#contract/codes.ts'
import type { SalesBoard } from '#contract/contests.ts'
import { memberPrice } from '#contract/rules/prices.ts'
import { nextDay } from '../days.ts'
import type { Listener } from '../listener.ts'
import { toYuan } from '../money.ts'
import { bringReward } from '../pay/rewards.ts'
import { refuse, refuseChoice } from '../refusal.ts'
import type { ActingShop, StaffedShop } from '../shop.ts'

/** The dishes that bring their sellers something extra: now, later on (1), or before (-1). */
export const boardsOf = ({ sql, staff, now }: StaffedShop, type: -1 | 0 | 1) =>
  sql.all<SalesBoard>`
    select sales_boards.id, name, photo, sum, start_time, end_time
    from sales_boards join dishes on dishes.id = dish_id
    where sales_boards.store_id = ${staff.store_id}
      and ${type} = case when end_time <= ${now()} then -1 when start_time > ${now()} then 1 else 0 end
    order by end_time, sales_boards.id`.map((board) => ({ ...board, sum: toYuan(board.sum) }))

interface Written {
  data: { dishes_id: number; sum?: number }[]
  start_date: string
  end_date: string
}

/** One board for each dish. */
export function makeBoards(shop: StaffedShop, { data, start_date, end_date }: Written) {
  const { sql, staff, now } = shop
  if (!data.length) refuse('请选择活动菜品')
  if (!end_date) refuse('请选择结束日期')
  const start = start_date ? dayjs(start_date).unix() : 0
  const end = nextDay(dayjs(end_date))
  if (end <= Math.max(start, now())) refuse('结束日期不能早于开始日期或今天')
  for (const { dishes_id, sum } of data) {
    const dish =
      sql.get<{ name: string; selling_price: number; vip_price: number }>`
        select name, selling_price, vip_price from dishes where id = ${dishes_id} and store_id = ${staff.store_id} and removed = 0` ??
      refuseChoice('菜品')
    if (!sum) return refuse(`请输入${dish.name}的奖励金额`)
    const price = memberPrice(dish.selling_price, dish.vip_price)
    if (sum >= price) refuse(`${dish.name}的奖励应低于售价${toYuan(price)}元`)
    const twin = sql.get`
      select 1 from sales_boards where dish_id = ${dishes_id} and end_time > ${Math.max(start, now())} and start_time < ${end}`
    if (twin) refuse(`${dish.name}已有销售活动`)
    sql.run`
      insert into sales_boards (store_id, dish_id, sum, start_time, end_time, create_time, employee_id)
      values (${staff.store_id}, ${dishes_id}, ${sum}, ${start}, ${end}, ${now()}, ${staff.id})`
  }
}

/** What was sold until now keeps its bonus. A board that hasn't begun leaves no trace. */
export function endBoards({ sql, staff, now }: StaffedShop, ids: number[]) {
  for (const id of ids) {
    const { changes } = sql.run`
      update sales_boards set end_time = ${now()}
      where id = ${id} and store_id = ${staff.store_id} and end_time > ${now()}`
    sql.run`delete from sales_boards where id = ${id} and start_time >= end_time`
    if (!changes) refuse('该活动已结束')
  }
}

/** What everybody sold by a board, and what that brought them. */
export const salesOn = ({ sql, staff }: StaffedShop, id: number) =>
  sql.all<{ id: number; employee_name: string; step_val: number; SUM: number }>`
    select earner_id as id, name as employee_name, sum(counted) filter (where step in ('earned', 'changed')) / 100.0 as step_val,
      sum(sum) as SUM
    from earnings join accounts on accounts.id = earner_id
    where store_id = ${staff.store_id} and kind = ${rewardKind.sales} and source_id = ${id}
    group by earner_id having step_val > 0 order by SUM desc, earner_id`.map((row) => ({
    ...row,
    SUM: toYuan(row.SUM),
  }))

interface Sold {
  id: number
  board: number
  bonus: number
  hundredths: number
  amount: number
  employee_id: number
  time: number
}

/**
 * A portion that was ordered while its board ran is worth its bonus, as long as it is paid for: to all
 * but who made the board.
 */
function bring(shop: ActingShop, order_id: number) {
  const sold = shop.sql.all<Sold>`
    with placed as (
      select order_lines.*, counted_time as time, coalesce(server_id, orders.employee_id) as server_id,
        order_lines.id in (select id from sold_lines where order_id = ${order_id}) as sold
      from orders join order_lines on order_id = orders.id where orders.id = ${order_id} and draft = 0)
    select placed.id, sales_boards.id as board, sum as bonus, time, server_id as employee_id, hundredths * sold as hundredths,
      amount * sold as amount
    from placed
    join sales_boards on sales_boards.dish_id = placed.dish_id
      and placed.create_time >= max(sales_boards.start_time, sales_boards.create_time)
      and placed.create_time < sales_boards.end_time
      and sales_boards.employee_id is not server_id`
  for (const { id: line_id, board: source_id, bonus, hundredths: counted, ...line } of sold)
    bringReward(shop, {
      ...line,
      kind: rewardKind.sales,
      order_id,
      line_id,
      source_id,
      counted,
      // The dish may have become cheaper meanwhile.
      sum: Math.min(Math.round((bonus * counted) / 100), Math.max(line.amount - 1, 0)),
    })
}

export const dishBonuses: Listener = { settled: bring, reversed: bring, returned: bring }
