import type { MemberRow } from '#contract/members.ts'
import { paged } from '../paging.ts'
import type { Shop } from '../shop.ts'
import { toRow, type Search } from './members.ts'

interface Days {
  min: number
  max: number
}

/** How many members were last here within each of these spans of days; who never came counts from the day they joined. */
export const countIdle = ({ sql, now }: Shop, spans: Days[], typed = '') =>
  sql.all<{ num: number }>`
    with spans as materialized (
      select key, value ->> 'min' as min, value ->> 'max' as max from json_each(${JSON.stringify(spans)})
    ),
    idle as materialized (
      select cast((${now()} - time) / 86400 as integer) as days from last_visits
      where ${typed} = '' or member_id in
        (select id from members where instr(phone, ${typed}) or instr(nickname, ${typed}))
    )
    select (select count(*) from idle where days between min and max) as num from spans order by key`.map(
    ({ num }) => num,
  )

/** The same members by name, the last to join first: an order by their visits would take as long again. */
export function idlePage(shop: Shop, { phone, min, max, ...paging }: Search & Days) {
  const { sql, now } = shop
  const typed = phone.trim()
  const rows = (limit: number, offset: number) =>
    sql.all<Omit<MemberRow, 'phone_view' | 'last'>>`
      select id, nickname, phone, level, portrait from last_visits join members on id = member_id
      where cast((${now()} - time) / 86400 as integer) between ${min} and ${max}
        and (instr(phone, ${typed}) or instr(nickname, ${typed}))
      order by id desc limit ${limit} offset ${offset}`
  const page = paged(paging, countIdle(shop, [{ min, max }], typed)[0]!, rows)
  return { ...page, data: page.data.map(toRow(shop)) }
}
