import dayjs from 'dayjs'
import { refuse, refuseChoice } from '../refusal.ts'
import { yuanText } from '../money.ts'
import { changeEntry, timeInPay } from './ledger.ts'
import { findStaff } from '../people/staff.ts'
import type { ActingShop, Shop, StaffedShop } from '../shop.ts'

interface Held {
  id: number
  time: number
  held: number
  amount: number
  counted: number
}

interface Part {
  employee_id: number
  sum: number
}

/** Until then back what somebody has earned can be handed on: this month's, and last month's. */
export const movableSince = ({ now }: Shop) => dayjs.unix(now()).subtract(1, 'month').startOf('month').unix()

/** One of the entries that I hold, by any part of it. What was taken back, or never earned anything, stays with me. */
function findHeld(shop: StaffedShop, part: number) {
  const { sql, staff } = shop
  // Within the next query, this would keep it from its indexes.
  const whole = sql.get<{ id: number }>`select coalesce(part_of, id) as id from earnings where id = ${part}`
  const entry = sql.get<Held>`
    select id, time, held, amount, counted from earnings_read
    where list = 'held' and id = ${whole?.id ?? 0} and store_id = ${staff.store_id} and holder_id = ${staff.id}`
  if (!entry || entry.held <= 0) return refuse('所选业绩已调拨或不归您，请重选')
  if (entry.time < movableSince(shop)) refuse('只能调拨本月和上月的业绩')
  return entry
}

function findColleague(shop: StaffedShop, id: number) {
  if (!id) refuse('请选择调拨对象')
  if (id === shop.staff.id) refuse('不能调拨给自己')
  return findStaff(shop, id, shop.staff.store_id) ?? refuseChoice('员工', '已离职')
}

/** Moves a part of what I hold: less in my entry, and one for the colleague, who may hand it on in turn. */
function move(shop: StaffedShop, entry: Held, { employee_id, sum }: Part) {
  const { sql, now } = shop
  const { time } = timeInPay(shop, entry.time)
  changeEntry(shop, entry.id, { step: 'given', sum: -sum, time, receiver_id: employee_id })
  sql.run`
    insert into earnings (step, holder_id, sum, time, create_time, handed_from, amount, counted,
      store_id, earner_id, kind, order_id, line_id, rule_id, source_id)
    select 'received', ${employee_id}, ${sum}, ${time}, ${now()}, id, ${entry.amount}, ${entry.counted},
      store_id, earner_id, kind, order_id, line_id, rule_id, source_id
    from earnings where id = ${entry.id}`
}

export function handOn(shop: StaffedShop, ids: number[], to: number) {
  if (!ids.length) refuse('请选择要调拨的菜品')
  findColleague(shop, to)
  const entries = new Map(ids.map((id) => findHeld(shop, id)).map((entry) => [entry.id, entry]))
  for (const entry of entries.values()) move(shop, entry, { employee_id: to, sum: entry.held })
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
 * An entry is worth something else since its latest change. First it is whoever handed a part of it on who has less, then
 * those who got one, the latest first; once it is worth as much again, so are their parts.
 */
export function followParts(shop: ActingShop, entry: number) {
  const { sql } = shop
  const { worth } = sql.get<{ worth: number }>`
    select sum(sum) as worth from earnings where (id = ${entry} or part_of = ${entry}) and step <> 'given'`!
  const { time } = sql.get<{ time: number }>`
    select time from earnings where part_of = ${entry} and step <> 'given' order by id desc limit 1`!
  const parts = sql.all<{ id: number; holder_id: number; agreed: number; held: number }>`
    select id, holder_id, sum as agreed, sum + (
      select coalesce(sum(sum), 0) from earnings as parts where part_of = earnings.id and step = 'followed') as held
    from earnings where handed_from = ${entry} order by id`
  let left = Math.max(worth, 0)
  for (const { id, holder_id, agreed, held } of parts) {
    const due = Math.min(agreed, left)
    left -= due
    if (due === held) continue
    changeEntry(shop, entry, { step: 'given', sum: held - due, receiver_id: holder_id, time })
    changeEntry(shop, id, { step: 'followed', sum: due - held, time })
    followParts(shop, id)
  }
}
