import type { MemberRow } from '#contract/members.ts'
import { paged } from '../paging.ts'
import { dayBefore } from '../days.ts'
import type { Shop } from '../shop.ts'
import { isCalled, toRow, type Search } from './members.ts'

interface Days {
  min: number
  max: number
}

/** Who was last here before this time has stayed away for so many days of the shop; today's guests for none. */
const lastHereBefore = ({ now }: Shop, days: number) => dayBefore(now(), days - 1)

/**
 * How many members have not been here for so many days; who never came counts from the day they joined. Those who were
 * here since are counted, and taken from all: they are few, however long there have been members.
 */
function idleFor(shop: Shop, days: number) {
  const { sql } = shop
  const since = lastHereBefore(shop, days)
  if (since <= 0) return 0
  return sql.get<{ num: number }>`
    select (select count(*) from members)
      - (select count(distinct +member_id) from orders
        where type <> 1 and member_id is not null and settle_time >= ${since})
      - (select count(*) from members
        where create_time >= ${since} and not exists (
          select 1 from orders where member_id = members.id and type <> 1 and settle_time is not null)) as num`!.num
}

/** How many were last here within a span of days. */
export const countIdle = (shop: Shop, { min, max }: Days) => idleFor(shop, min) - idleFor(shop, max + 1)

/** The same members by name, the last to join first: an order by their visits would take as long again. */
export function idlePage(shop: Shop, { phone, min, max, ...paging }: Search & Days) {
  const { sql } = shop
  const [from, to] = [lastHereBefore(shop, max + 1), lastHereBefore(shop, min)]
  const wanted = sql.part`
    last_visits join members on id = member_id where time >= ${from} and time < ${to} and ${isCalled(shop, phone)}`
  const total = phone.trim()
    ? sql.get<{ total: number }>`select count(*) as total from ${wanted}`!.total
    : countIdle(shop, { min, max })
  const rows = (limit: number, offset: number) =>
    sql.all<Omit<MemberRow, 'phone_view' | 'last'>>`
      select id, nickname, phone, level, portrait from ${wanted}
      order by id desc limit ${limit} offset ${offset}`
  const page = paged(paging, total, rows)
  return { ...page, data: page.data.map(toRow(shop)) }
}
