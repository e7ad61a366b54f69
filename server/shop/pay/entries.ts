/*
 * Reads what one person holds, was paid or has given in a period, either as totals or as records
 * for display. `countEntries` and `entriesOf` both build on `selected`, so for the same selection
 * the totals cover the rows that the list pages through. `entriesOf` cuts its page in the inner
 * query, before names and orders are joined on, and `toRecord` then turns fen into yuan and codes
 * into labels. The store is that of the acting staff, not part of the selection.
 */
import { dividendKind, earningLabels, type EarningKind } from '#contract/codes.ts'
import type { DividendRecord } from '#contract/dividends.ts'
import type { Period } from '../figures/periods.ts'
import { toYuan } from '../money.ts'
import type { ActingShop } from '../shop.ts'
import { movableSince } from './handing-on.ts'

export interface Selection {
  holder: number
  period: Period
  /**
   * With no kinds nothing is found: the condition starts from `false` and each kind adds an `or`.
   */
  kinds: EarningKind[]
  /** What their pay is made of, unless it is about what they still hold of it, or have given to colleagues */
  list?: 'paid' | 'held' | 'given'
  /** Also what brought nothing, because a target was not reached yet */
  withEmpty?: boolean
  /** Only from this board */
  source?: number
}

interface Row {
  id: number
  kind: EarningKind
  /**
   * In fen, and below zero where an entry takes back what an earlier one brought.
   */
  held: number
  amount: number
  /**
   * In hundredths, also for guests and dishes.
   */
  counted: number
  time: number
  movable: 0 | 1
  order_sn: string | null
  table_name: string | null
  dishes_name: string | null
  dishes_pic: string | null
  nickname: string | null
  phone: string | null
  employee_name: string
  portrait: string
}

function selected({ sql, staff }: ActingShop, selection: Selection) {
  // A missing `source` becomes 0, which switches that filter off in the query.
  const { holder, period, kinds, list = 'paid', withEmpty = false, source = 0 } = selection
  // From a subquery they would be picked out only after all that somebody ever earned has been added up.
  const isMeant = kinds.reduce((others, kind) => sql.part`${others} or kind = ${kind}`, sql.part`false`)
  // The `where` is already in here, so callers put this right after `from` and may add only what
  // follows a condition. `period.to` is excluded, so an entry at that very second belongs to the
  // next period. `and` binds before `or`: entries that hold something are found either way, empty
  // ones only if they are `unpaid` and asked for.
  return sql.part`
    earnings_read
    where list = ${list} and store_id = ${staff.store_id} and holder_id = ${holder} and time >= ${period.from} and time < ${period.to}
      and (${isMeant})
      and (held <> 0 or ${Number(withEmpty)} and unpaid)
      and (${source} = 0 or source_id = ${source})`
}

/** How many entries there are, and what they come to. */
export const countEntries = (shop: ActingShop, selection: Selection) =>
  shop.sql.get<{ entries: number; sold: number; amount: number; sum: number; recharges: number }>`
    select count(*) as entries, coalesce(sum(counted) filter (where own), 0) as sold,
      coalesce(sum(amount) filter (where own), 0) as amount,
      coalesce(sum(held), 0) as sum, coalesce(sum(held) filter (where kind = ${dividendKind.recharges}), 0) as recharges
    from ${selected(shop, selection)}`!

/** The latest first. */
export const entriesOf = (shop: ActingShop, selection: Selection, limit = -1, offset = 0) =>
  shop.sql.all<Row>`
    select entries.id, kind, held, entries.amount, counted, time, order_sn, tables.name as table_name,
      order_lines.name as dishes_name, photo as dishes_pic, nickname, members.phone,
      accounts.name as employee_name, accounts.portrait,
      -- What was given since may stand apart, in the month in which it was.
      held > 0 and (
        select min(time) >= ${movableSince(shop)} and sum(sum) > 0 from earnings
        where id = entry_id or part_of = entry_id) as movable
    from (
      select * from ${selected(shop, selection)} order by time desc, id desc limit ${limit} offset ${offset}
    ) as entries
    join accounts on accounts.id = person_id
    left join orders on orders.id = entries.order_id
    left join tables on tables.id = table_id
    -- Who ate is no matter of those who cooked and served.
    left join members on members.id = orders.member_id and kind = ${dividendKind.recharges}
    left join order_lines on order_lines.id = line_id
    left join dishes on dishes.id = dish_id
    order by time desc, entries.id desc`.map(toRecord)

/**
 * Entries for guests are booked with an amount of 0, so `sum_order` gives their number instead: a
 * `counted` of 300 becomes 3.
 */
const toRecord = ({ kind, held, amount, counted, time, movable, table_name, ...row }: Row): DividendRecord => ({
  ...row,
  movable: movable === 1,
  rule_type: kind,
  kind_name: earningLabels[kind],
  dividends: toYuan(held),
  sum_order: kind === dividendKind.guests ? counted / 100 : toYuan(amount),
  order_sum: toYuan(amount),
  order_time: time,
  table: table_name ?? '',
})
