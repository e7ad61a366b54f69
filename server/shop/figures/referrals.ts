import dayjs from 'dayjs'
import { orderType, periodKind } from '#contract/codes.ts'
import type { CheckedOf } from '#contract/index.ts'
import type { referrals, Referrals, ReferrerDetail } from '#contract/referrals.ts'
import { toYuan } from '../money.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { periodOf, type Period } from './periods.ts'

interface Referred {
  id: number
  user_name: string
  order_time: number
  /** A colleague, or with `type` 1 the member who holds a share */
  referrer: number
  type: 0 | 1
  flow: number
}

/**
 * Members who joined here in a period because somebody brought them, the latest first, with what they have paid for its
 * meals: for the one at which they joined, too, however late in the night they paid. The plus keeps SQLite from reading
 * all orders of the store for each of them.
 */
const referred = ({ sql, staff }: StaffedShop, { from, to }: Period) =>
  sql.all<Referred>`
    select id, nickname as user_name, create_time as order_time, coalesce(sharer_id, introducer_id) as referrer,
      sharer_id is not null as type,
      (select coalesce(sum(paid), 0) from orders cross join money_received on order_id = orders.id
        where member_id = members.id and +store_id = ${staff.store_id} and orders.type <> ${orderType.recharge}
          and settle_time is not null and counted_time < ${to}) as flow
    from members
    where store_id = ${staff.store_id} and create_time >= ${from} and create_time < ${to}
      and coalesce(sharer_id, introducer_id) is not null
    order by create_time desc, id desc`

const flowOf = (members: Referred[]) => toYuan(members.reduce((sum, { flow }) => sum + flow, 0))

/** Who somebody is that brings members in: colleagues have a position in this store, or had one elsewhere. */
const referrer = ({ sql, staff }: StaffedShop, id: number, type: 0 | 1) =>
  type
    ? sql.get<ReferrerDetail['user']>`
        select nickname as name, phone, '共享股东' as department_name from members where id = ${id}`
    : sql.get<ReferrerDetail['user']>`
        select accounts.name, iif(account_id is null, '', phone) as phone, coalesce(departments.name, '') as department_name
        from accounts
        left join staff on account_id = accounts.id and staff.store_id = ${staff.store_id}
        left join departments on departments.id = department_id
        where accounts.id = ${id}
          and (account_id is not null or exists (select 1 from members where introducer_id = accounts.id))`

export function referralsOf(
  shop: StaffedShop,
  { type, period, start, end }: CheckedOf<(typeof referrals)['manager/referrals/index/']>,
): Referrals {
  const range = period === undefined ? rangeOf(shop, start, end) : periodOf(shop, periods[period])
  const all = referred(shop, range)
  const shown = all.filter((member) => member.type === type)
  const latest = new Map<number, Referred>()
  for (const member of shown) if (!latest.has(member.referrer)) latest.set(member.referrer, member)
  const employee = all.filter((member) => !member.type).length
  const { cost } = shop.sql.get<{ cost: number }>`
    select coalesce(sum(amount), 0) as cost from rewards join orders on orders.id = order_id
    where sharer_id is not null and store_id = ${shop.staff.store_id}
      and rewards.create_time >= ${range.from} and rewards.create_time < ${range.to}`!
  return {
    num: { total: all.length, employee, holder: all.length - employee },
    flow: flowOf(shown),
    cost: toYuan(cost),
    time: { start: dayOf(range.from), end: dayOf(range.to - 1) },
    data: [...latest.values()].map(({ referrer: id, user_name, order_time }) => {
      const { name, department_name } = referrer(shop, id, type)!
      return { id, employee_id: id, employee_name: name, department_name, user_name, order_time }
    }),
  }
}

const dayOf = (time: number) => dayjs.unix(time).format('YYYY-MM-DD')

const periods = [{ type: periodKind.day }, { type: periodKind.month }, { type: periodKind.month, step: -1 }] as const

const rangeOf = (shop: StaffedShop, day: string, end: string) =>
  day && end ? periodOf(shop, { type: periodKind.range, day, end }) : refuse('起止时间不能为空')

export function referrerDetail(
  shop: StaffedShop,
  { employee_id, type, start, end }: CheckedOf<(typeof referrals)['manager/referrals/view/']>,
): ReferrerDetail {
  const user = referrer(shop, employee_id, type) ?? refuseGone('推荐人', '不在本店')
  const isTheirs = (member: Referred) => member.referrer === employee_id && member.type === type
  const members = referred(shop, rangeOf(shop, start, end)).filter(isTheirs)
  const { count } = shop.sql.get<{ count: number }>`
    select count(*) as count from members
    where store_id = ${shop.staff.store_id}
      and iif(${type}, sharer_id, iif(sharer_id is null, introducer_id, null)) = ${employee_id}`!
  return {
    user,
    num: members.length,
    // Nobody sets a target yet.
    aim: 0,
    count,
    sum: flowOf(members),
    data: members.map(({ id, user_name, order_time, flow }) => ({
      id,
      user_name,
      order_time,
      order_flow: toYuan(flow),
    })),
  }
}
