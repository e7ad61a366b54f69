import type { RewardKind } from '#contract/codes.ts'
import type { ActingShop } from '../shop.ts'
import { followParts } from './handing-on.ts'
import { changeEntry, timeInPay } from './ledger.ts'

interface Reward {
  kind: RewardKind
  employee_id: number
  /** Fen */
  sum: number
  /** Of the business that it is for. Now, if it isn't given */
  time?: number
  order_id?: number
  /** The dish of that order, what it was sold for, and how many portions, in hundredths */
  line_id?: number
  amount?: number
  counted?: number
  /** The contest, board or apprentice that it comes from */
  source_id?: number
  /** What a contest measures, and the place that was reached */
  race_type?: number
  ranking?: number
}

/** Puts a reward on somebody's pay, and gives its number. */
export function addReward(shop: ActingShop, reward: Reward) {
  const { sql, now, staff } = shop
  const { kind, employee_id, sum, amount = 0, counted = 0 } = reward
  const { order_id = null, line_id = null, source_id = null, race_type = null, ranking = null } = reward
  const { time, late } = timeInPay(shop, reward.time ?? now())
  return sql.run`
    insert into earnings (step, store_id, holder_id, earner_id, kind, sum, time, late, create_time, order_id, line_id, amount, counted,
      source_id, race_type, ranking)
    values ('earned', ${staff.store_id}, ${employee_id}, ${employee_id}, ${kind}, ${sum}, ${time}, ${late}, ${now()}, ${order_id}, ${line_id},
      ${amount}, ${counted}, ${source_id}, ${race_type}, ${ranking})`.lastInsertRowid
}

/** Brings what an order, or one of its dishes, has earned somebody from a source to what it is worth now. */
export function bringReward(shop: ActingShop, reward: Reward & { order_id: number; source_id: number }) {
  const { kind, employee_id, sum, order_id, line_id = null, source_id, amount = 0, counted = 0 } = reward
  const booked = shop.sql.get<{ id: number | null; sum: number; amount: number; counted: number }>`
    select min(id) as id, coalesce(sum(sum), 0) as sum, coalesce(sum(amount), 0) as amount,
      coalesce(sum(counted), 0) as counted
    from earnings
    where order_id = ${order_id} and kind = ${kind} and source_id = ${source_id} and earner_id = ${employee_id}
      and line_id is ${line_id} and step in ('earned', 'changed')`!
  if (sum === booked.sum && counted === booked.counted) return
  if (!booked.id) {
    addReward(shop, reward)
    return
  }
  changeEntry(shop, booked.id, {
    step: 'changed',
    sum: sum - booked.sum,
    amount: amount - booked.amount,
    counted: counted - booked.counted,
  })
  followParts(shop, booked.id)
}
