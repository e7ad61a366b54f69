import type { MemberStructure } from '#contract/figures.ts'
import { orderType, periodKind } from '#contract/codes.ts'
import { countIdle } from '../members/idle.ts'
import type { ActingShop, Shop } from '../shop.ts'
import { periodOf, type Period } from './periods.ts'

/** All that members paid in, in fen. It counts when it is paid, and what went back when it did. */
export const recharged = ({ sql, staff }: ActingShop, { from, to }: Period) =>
  sql.get<{ sum: number }>`
    select coalesce(sum(principal), 0) as sum from balance_entries cross join recharges using (order_id)
    where store_id = ${staff.store_id} and create_time >= ${from} and create_time < ${to}`!.sum

/** What counts for who sold it: a dinner that was paid along with a recharge doesn't. */
export function rechargesBy({ sql, staff }: ActingShop, { from, to }: Period) {
  const rows = sql.all<{ person: number; sum: number }>`
    select employee_id as person, sum(sold) as sum from recharges_sold
    where store_id = ${staff.store_id} and settle_time >= ${from} and settle_time < ${to} group by person`
  return new Map(rows.map(({ person, sum }) => [person, sum]))
}

const sum = (amounts: Map<number, number>) => [...amounts.values()].reduce((all, amount) => all + amount, 0)

/** Deposits paid, those of guests who never came too; less what was given back before the meal. */
export const deposits = ({ sql, staff }: ActingShop, { from, to }: Period) =>
  sql.get<{ sum: number }>`
    select coalesce(sum(paid), 0) as sum from money_received cross join orders on orders.id = order_id
    where deposit = 1 and done_time >= ${from} and done_time < ${to} and store_id = ${staff.store_id}`!.sum

/**
 * Who became a member in this store, by the colleague who brought them. 0 are those who came by themselves or by a
 * shareholder. `paying` leaves out who hasn't yet paid for a meal, or 100 yuan at once on their card: anybody can
 * invent a number, and recharge it with a fen.
 */
export function newMembersBy({ sql, staff }: ActingShop, { from, to }: Period, { paying = false } = {}) {
  const rows = sql.all<{ person: number; num: number }>`
    select iif(sharer_id is null, coalesce(introducer_id, 0), 0) as person, count(*) as num from members
    where store_id = ${staff.store_id} and create_time >= ${from} and create_time < ${to} and (${Number(!paying)} or exists (
      select 1 from orders
      where member_id = members.id and settle_time is not null and counted_time < ${to}
        and (select sum(amount) from money_received where order_id = orders.id)
          >= iif(type = ${orderType.recharge}, 10000, 1)))
    group by person`
  return new Map(rows.map(({ person, num }) => [person, num]))
}

export const newMembers = (shop: ActingShop, period: Period) => sum(newMembersBy(shop, period))

/** All who became members of the chain: their cards are good in each of its stores. */
export const memberCount = ({ sql }: Shop, { from = 0, to }: { from?: number; to: number }) =>
  sql.get<{ num: number }>`
    select count(*) as num from members where create_time >= ${from} and create_time < ${to}`!.num

const idleSpans = [
  { title: '10天', start: 10, end: 29 },
  { title: '30天', start: 30, end: 59 },
  { title: '60天', start: 60, end: 36500 },
]

const idleMembers = (shop: Shop) =>
  idleSpans.map((span) => ({ ...span, num: countIdle(shop, { min: span.start, max: span.end }) }))

export function memberStructure(shop: ActingShop): MemberStructure {
  const counts = shop.sql.get<Record<'total' | 'recharged' | 'byColleagues' | 'byShareholders', number>>`
    select count(*) as total,
      (select count(distinct member_id) from balance_entries where type = 1) as recharged,
      coalesce(sum(introducer_id is not null and sharer_id is null), 0) as byColleagues,
      count(sharer_id) as byShareholders
    from members`!
  const { total, recharged, byColleagues, byShareholders } = counts
  const share = total && Math.round((recharged / total) * 100)
  return {
    total,
    new: newMembers(shop, periodOf(shop, { type: periodKind.month })),
    type: [total - recharged, recharged],
    type_ratio: [`${total && 100 - share}%`, `${share}%`],
    // Whoever brings a member in holds a share, so nobody comes by a member who doesn't.
    reg: [total - byColleagues - byShareholders, byColleagues, 0, byShareholders],
    last: idleMembers(shop),
  }
}
