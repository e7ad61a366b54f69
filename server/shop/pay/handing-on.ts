import dayjs from 'dayjs'
import { refuse } from '../refusal.ts'
import { yuanText } from '../money.ts'
import { findStaff } from '../people/staff.ts'
import type { ActingShop, StaffedShop } from '../shop.ts'

interface Held {
  id: number
  held: number
}

interface Part {
  employee_id: number
  sum: number
}

/** One of the entries that I hold. What was taken back, or never earned anything, stays with me. */
function findHeld({ sql, staff, now }: StaffedShop, id: number) {
  const entry = sql.get<Held & { time: number }>`
    select id, held, time from earnings_read
    where id = ${id} and store_id = ${staff.store_id} and holder_id = ${staff.id} and handed_on = 0`
  if (!entry || entry.held <= 0) return refuse('所选业绩已调拨或不属于您，请刷新后重试')
  if (entry.time < dayjs.unix(now()).subtract(1, 'month').startOf('month').unix()) refuse('只能调拨本月和上月的业绩')
  return entry
}

function findColleague(shop: StaffedShop, id: number) {
  if (!id) refuse('请选择调拨对象')
  if (id === shop.staff.id) refuse('不能调拨给自己')
  return findStaff(shop, id, shop.staff.store_id) ?? refuse('没有找到该员工')
}

/** Moves a part of what I hold: less in my entry, and one for the colleague, who may hand it on in turn. */
function move({ sql, staff, now }: StaffedShop, entry: Held, { employee_id, sum }: Part) {
  for (const [holder, share, part_of, receiver, handed_from] of [
    [staff.id, -sum, entry.id, employee_id, null],
    [employee_id, sum, null, null, entry.id],
  ] as const)
    sql.run`
      insert into earnings (holder_id, sum, part_of, receiver_id, handed_from, create_time,
        store_id, earner_id, kind, time, order_id, line_id, rule_id, source_id, amount, counted)
      select ${holder}, ${share}, ${part_of}, ${receiver}, ${handed_from}, ${now()},
        store_id, earner_id, kind, time, order_id, line_id, rule_id, source_id,
        -- Whoever gets their own back has done it once.
        iif(${receiver} is null and earner_id = ${holder}, 0, amount),
        iif(${receiver} is null and earner_id = ${holder}, 0, counted)
      from earnings_read where id = ${entry.id}`
}

export function handOn(shop: StaffedShop, ids: number[], to: number) {
  if (!ids.length) refuse('请选择要调拨的菜品')
  findColleague(shop, to)
  for (const id of new Set(ids)) {
    const entry = findHeld(shop, id)
    move(shop, entry, { employee_id: to, sum: entry.held })
  }
}

export function split(shop: StaffedShop, id: number, parts: Part[]) {
  if (!parts.length) refuse('请选择调拨的员工')
  if (parts.some(({ sum }) => !sum)) refuse('请输入每位同事的调拨金额')
  const entry = findHeld(shop, id)
  if (parts.reduce((all, { sum }) => all + sum, 0) > entry.held) refuse(`调拨金额合计不能超过${yuanText(entry.held)}`)
  for (const part of parts) {
    findColleague(shop, part.employee_id)
    move(shop, entry, part)
  }
}

/**
 * An entry is worth something else now. First it is whoever handed a part of it on who has less, then those who got one,
 * the latest first; once it is worth as much again, so are their parts.
 */
export function followParts(shop: ActingShop, entry: number) {
  const { sql } = shop
  const { holder_id, worth } = sql.get<{ holder_id: number; worth: number }>`
    select holder_id, sum + (
      select coalesce(sum(sum), 0) from earnings as parts where part_of = earnings.id and receiver_id is null) as worth
    from earnings where id = ${entry}`!
  const parts = sql.all<{ id: number; holder_id: number; agreed: number; held: number }>`
    select id, holder_id, sum as agreed, sum + (
      select coalesce(sum(sum), 0) from earnings as parts where part_of = earnings.id and receiver_id is null) as held
    from earnings where handed_from = ${entry} order by id`
  let left = Math.max(worth, 0)
  for (const part of parts) {
    const due = Math.min(part.agreed, left)
    left -= due
    if (due === part.held) continue
    change(shop, entry, { holder_id, sum: part.held - due, receiver_id: part.holder_id })
    change(shop, part.id, { holder_id: part.holder_id, sum: due - part.held, receiver_id: null })
    followParts(shop, part.id)
  }
}

interface Change {
  holder_id: number
  sum: number
  receiver_id: number | null
}

const change = ({ sql, now }: ActingShop, entry: number, { holder_id, sum, receiver_id }: Change) =>
  sql.run`
    insert into earnings (holder_id, sum, part_of, receiver_id, create_time,
      store_id, earner_id, kind, time, order_id, line_id, rule_id, source_id)
    select ${holder_id}, ${sum}, id, ${receiver_id}, ${now()},
      store_id, earner_id, kind, time, order_id, line_id, rule_id, source_id
    from earnings where id = ${entry}`
