import { departmentType, rewardKind, type DepartmentType, type EarningKind } from '#contract/codes.ts'
import type { Period } from '../figures/periods.ts'
import { jobsWithin } from '../people/jobs.ts'
import type { ActingShop } from '../shop.ts'
import { basePayIn } from './base-pay.ts'

/** What somebody earned in a period, in fen. Every page that shows pay asks here. */
export interface Pay {
  /** Day by day, up to today */
  base: number
  dividends: number
  rewards: number
  /** What the last two are made of */
  kinds: Partial<Record<EarningKind, number>>
}

export const isReward = (kind: EarningKind) => kind >= rewardKind.ranking

export function payIn(shop: ActingShop, employee_id: number, period: Period): Pay {
  const { sql, staff } = shop
  const pay: Pay = { base: basePayIn(shop, employee_id, period), dividends: 0, rewards: 0, kinds: {} }
  const sums = sql.all<{ kind: EarningKind; sum: number }>`
    select kind, sum(sum) as sum from pay_entries
    where store_id = ${staff.store_id} and holder_id = ${employee_id}
      and time >= ${period.from} and time < ${period.to} group by kind`
  for (const { kind, sum } of sums) {
    pay.kinds[kind] = sum
    pay[isReward(kind) ? 'rewards' : 'dividends'] += sum
  }
  return pay
}

/** What these people earned beyond their base pay, all together. */
export const earnedBy = ({ sql, staff }: ActingShop, people: { id: number }[], { from, to }: Period) =>
  sql.get<{ sum: number }>`
    select coalesce(sum(sum), 0) as sum from pay_entries
    where store_id = ${staff.store_id} and time >= ${from} and time < ${to}
      and holder_id in (select value from json_each(${JSON.stringify(people.map(({ id }) => id))}))`!.sum

export const totalOf = ({ base, dividends, rewards }: Pay) => base + dividends + rewards

/**
 * Everybody who works in this store or did, and their part of the house when a period ended, or what
 * was last. Who has none is the office's.
 */
export const payees = (shop: ActingShop, period: Period) =>
  shop.sql.all<{ id: number; name: string; department: DepartmentType }>`
    select accounts.id, accounts.name, coalesce(departments.type, ${departmentType.office}) as department
    from ${jobsWithin(shop, period)} as jobs
    join accounts on accounts.id = account_id
    left join departments on departments.id = department_id
    order by departments.type is null, departments.type, departments.id, accounts.id`
