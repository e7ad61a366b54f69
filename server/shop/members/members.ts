import { orderType } from '#contract/codes.ts'
import type { LastVisit, Member, MemberRow } from '#contract/members.ts'
import { plainPhone } from '#contract/rules/phone.ts'
import { dayBefore, daysBetween } from '../days.ts'
import { refuse, refuseGone } from '../refusal.ts'
import { toYuan } from '../money.ts'
import { paged, type Paging } from '../paging.ts'
import type { ActingShop, Shop } from '../shop.ts'
import { balanceOf, priceLeft } from './balance.ts'
import { goodCoupons, toHeld } from './held-coupons.ts'

/** Members belong to the whole chain: their cards are good in each of its stores. */
export const findByPhone = ({ sql }: Shop, phone: string) =>
  sql.get<{ id: number; nickname: string }>`select id, nickname from members where phone = ${plainPhone(phone)}`

export const notMember = '还不是会员，请核对号码或先添加'

/** Somebody's phone, or their whole name as long as nobody else has it. */
export function findMember(shop: Shop, typed: string) {
  const found = findByPhone(shop, typed)
  if (found) return found
  const [first, second] = shop.sql.all<{ id: number }>`
    select id from members where lower(nickname) = ${typed.trim().toLowerCase()} limit 2`
  if (second) refuse('有多位同名会员，请输入手机号')
  // Part of a name finds nobody, and says nothing about who is a member.
  return first ?? refuse(/\d/.test(typed) ? notMember : `没有找到“${typed.trim()}”，请输入完整姓名或手机号`)
}

export function daysSinceVisit({ sql, now }: Shop, member_id: number): LastVisit {
  const { time, never } = sql.get<{ time: number; never: 0 | 1 }>`
    select time, not exists (
        select 1 from orders
        where member_id = last_visits.member_id and type <> ${orderType.recharge} and settle_time is not null) as never
    from last_visits where member_id = ${member_id}`!
  return { days: daysBetween(dayBefore(time), dayBefore(now())), never }
}

/** The phone as lists show it: enough to tell people apart, too little to call them. */
const maskPhone = (phone: string) => phone.replace(/^(.{3}).*(.{4})$/, '$1****$2')

export const withView = <Row extends { phone: string }>(row: Row) => ({ ...row, phone_view: maskPhone(row.phone) })

/** A member as lists show them. */
export const toRow =
  (shop: Shop) =>
  (member: Omit<MemberRow, 'phone_view' | 'last'>): MemberRow => ({
    ...withView(member),
    last: daysSinceVisit(shop, member.id),
  })

export interface Search extends Paging {
  /** Part of a name or a phone number; everybody without it */
  phone: string
}

/** Whom somebody looks for who has typed this. */
export const isCalled = ({ sql }: Shop, typed: string) =>
  typed.trim()
    ? sql.part`(instr(phone, ${plainPhone(typed)}) or instr(lower(nickname), ${typed.trim().toLowerCase()}))`
    : sql.part`true`

/** Members of this name or phone, the latest first. */
export function memberPage(shop: Shop, { phone, ...paging }: Search) {
  const { sql } = shop
  const wanted = isCalled(shop, phone)
  const { total } = sql.get<{ total: number }>`select count(*) as total from members where ${wanted}`!
  const rows = (limit: number, offset: number) =>
    sql.all<Omit<MemberRow, 'phone_view' | 'last'>>`
      select id, nickname, phone, level, portrait from members where ${wanted}
      order by id desc limit ${limit} offset ${offset}`
  const page = paged(paging, total, rows)
  return { ...page, data: page.data.map(toRow(shop)) }
}

type FileRow = Omit<Member, 'balance' | 'discount' | 'consume' | 'last' | 'coupon_list' | 'phone_view'>

export function memberRecord(shop: ActingShop, id: number): Member {
  const { sql } = shop
  const member =
    sql.get<FileRow>`
      select members.id, nickname, members.phone, sex, members.level, members.portrait, birthday, members.create_time,
        update_time, group_id, coalesce(tags.name, '') as group_name, coalesce(accounts.name, '') as employee_name,
        (select count(*) from members as brought where sharer_id = members.id) as referrals
      from members
      left join tags on tags.id = group_id
      left join accounts on accounts.id = introducer_id
      where members.id = ${id}` ?? refuseGone('会员', '不在本店')
  const { num, sum } = sql.get<{ num: number; sum: number }>`
    select count(distinct orders.id) as num, coalesce(sum(paid), 0) as sum
    from orders left join money_received on order_id = orders.id
    where member_id = ${id} and orders.type <> ${orderType.recharge} and settle_time is not null`!
  return {
    ...withView(member),
    balance: toYuan(balanceOf(shop, id).total),
    discount: priceLeft(shop, id) / 100,
    consume: { num, sum: toYuan(sum), average: num ? toYuan(Math.round(sum / num)) : 0 },
    last: daysSinceVisit(shop, id),
    coupon_list: goodCoupons(shop, id).map(toHeld),
  }
}
