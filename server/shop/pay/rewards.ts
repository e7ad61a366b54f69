import type { RewardKind } from '#contract/codes.ts'
import type { ActingShop } from '../shop.ts'

interface Reward {
  kind: RewardKind
  employee_id: number
  /** Fen; less than nothing takes back what no longer counts … */
  sum: number
  /** … of an earlier reward */
  part_of?: number
  /** Of the business that it is for: pay counts it there. Now, if it isn't given */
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
export function addReward({ sql, now, staff }: ActingShop, reward: Reward) {
  const { kind, employee_id, sum, time = now(), amount = 0, counted = 0 } = reward
  const { part_of = null, order_id = null, line_id = null, source_id = null, race_type = null, ranking = null } = reward
  return sql.run`
    insert into earnings (store_id, holder_id, earner_id, kind, sum, time, order_id, line_id, amount, counted, create_time,
      source_id, race_type, ranking, part_of)
    values (${staff.store_id}, ${employee_id}, ${employee_id}, ${kind}, ${sum}, ${time}, ${order_id}, ${line_id},
      ${amount}, ${counted}, ${now()}, ${source_id}, ${race_type}, ${ranking}, ${part_of})`.lastInsertRowid
}
