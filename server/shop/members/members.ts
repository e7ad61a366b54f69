import type { Member } from '#contract/members.ts'
import { refuse } from '../refusal.ts'
import { toYuan } from '../money.ts'
import { orderType } from '#contract/codes.ts'
import type { Shop } from '../shop.ts'
import { balanceOf } from './balance.ts'
import { heldCoupons, toHeld } from './coupons.ts'

/** Members belong to the whole chain: their cards are good in each of its stores. */
export const findByPhone = ({ sql }: Shop, phone: string) =>
  sql.get<{ id: number }>`select id from members where phone = ${phone.trim()}`

export const daysSinceVisit = ({ sql, now }: Shop, member_id: number) => {
  const { time } = sql.get<{ time: number | null }>`
    select max(settle_time) as time from orders where member_id = ${member_id} and type <> ${orderType.recharge}`!
  return { days: time ? Math.floor((now() - time) / 86400) : 0 }
}

type MemberRow = Omit<Member, 'balance' | 'consume' | 'last' | 'coupon_list' | 'phone_view'>

export function memberRecord(shop: Shop, id: number): Member {
  const { sql } = shop
  const member =
    sql.get<MemberRow>`
      select id, nickname, phone, sex, level, portrait, birthday, create_time, update_time, group_id
      from members where id = ${id}` ?? refuse('没有找到该会员')
  const { num, sum } = sql.get<{ num: number; sum: number }>`
    select count(distinct orders.id) as num, coalesce(sum(paid), 0) as sum
    from orders join money_received on order_id = orders.id
    where member_id = ${id} and orders.type <> ${orderType.recharge} and settle_time is not null`!
  return {
    ...member,
    phone_view: member.phone.replace(/^(.{3}).*(.{4})$/, '$1****$2'),
    balance: toYuan(balanceOf(shop, id).total),
    consume: { num, sum: toYuan(sum), average: num ? toYuan(Math.round(sum / num)) : 0 },
    last: daysSinceVisit(shop, id),
    coupon_list: heldCoupons(shop, id).map(toHeld),
  }
}
