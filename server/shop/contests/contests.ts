import { paymentScheme, type ContestType, type DepartmentType, type RaceType } from '#contract/codes.ts'
import type { Award } from '#contract/contests.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { ActingShop, Shop, StaffedShop } from '../shop.ts'
import { standingsOf, type Standing } from './standings.ts'

export interface Contest {
  id: number
  store_id: number
  activity_type: ContestType
  department: DepartmentType
  race_type: RaceType
  award: Award[]
  start_line: number
  start_time: number
  end_time: number
  remark: string
  /** How it ended */
  standings?: Standing[]
}

interface Row extends Omit<Contest, 'award' | 'standings'> {
  award: string
  standings: string | null
}

const read = ({ award, standings, ...contest }: Row): Contest => ({
  ...contest,
  award: JSON.parse(award) as Award[],
  ...(standings && { standings: JSON.parse(standings) as Standing[] }),
})

/** All of a store, or those that are wanted, the latest to end first. */
const contestsOf = ({ sql, staff }: ActingShop, wanted = sql.part`true`) =>
  sql.all<Row>`
    select * from contests where store_id = ${staff.store_id} and ${wanted} order by end_time desc, id desc`.map(read)

/** Those of every store whose days are over, and whose places are still open. */
export const unsettled = ({ sql, now }: Shop) =>
  sql.all<Row>`select * from contests where standings is null and end_time <= ${now()}`.map(read)

export const findContest = (shop: ActingShop, id: number) =>
  contestsOf(shop, shop.sql.part`id = ${id}`)[0] ?? refuseGone('活动')

/** Before its first day, while it runs, and once its days are over */
export type Stage = 'future' | 'current' | 'history'
export const stageOf = ({ now }: Shop, { start_time, end_time }: Contest): Stage =>
  now() < start_time ? 'future' : now() < end_time ? 'current' : 'history'

/** All of a store at this stage. After some years nearly all are over: whoever asks for others reads none of them. */
export const contestsAt = (shop: ActingShop, stage: Stage) =>
  contestsOf(shop, shop.sql.part`(end_time <= ${shop.now()}) = ${Number(stage === 'history')}`).filter(
    (contest) => stageOf(shop, contest) === stage,
  )

/** A contest that has begun stays as it is. */
export function findFuture(shop: StaffedShop, id: number) {
  const contest = findContest(shop, id)
  return stageOf(shop, contest) === 'future' ? contest : refuse('活动已开始，不能修改')
}

export const standingsIn = (shop: ActingShop, contest: Contest) =>
  contest.standings ?? standingsOf(shop, contest, { from: contest.start_time, to: contest.end_time })

/**
 * What nobody can have won a contest before: guests who sat down meanwhile are still to pay, or, where they pay first, to
 * leave, since they may order more. "A05、A06结账"
 */
export const waitsFor = (
  { sql }: Shop,
  { store_id, start_time, end_time }: Pick<Contest, 'store_id' | 'start_time' | 'end_time'>,
) =>
  sql.all<{ wait: string }>`
    select group_concat(name, '、' order by id) || iif(pays_first, '清台', '结账') as wait from (
      select distinct tables.id, name, payment_scheme = ${paymentScheme.first} as pays_first from meals
      join orders on orders.id = meals.id
      join order_stages on order_stages.order_id = meals.id and (stage = 'open' or pays_first and stage <> 'cleared')
      join tables on tables.id = meals.table_id
      where meals.store_id = ${store_id} and meals.counted_time >= ${start_time} and meals.counted_time < ${end_time})
    group by pays_first`.map(({ wait }) => wait)

export const bonusesOf = ({ award }: Pick<Contest, 'award'>) =>
  award.map(({ bonus }) => Math.round(Number(bonus) * 100))

/** Whoever has a hand in a contest takes no part in it, nor in its pairs. */
export function stepAside({ sql, staff }: StaffedShop, contest_id: number) {
  sql.run`insert or ignore into contest_makers values (${contest_id}, ${staff.id})`
  sql.run`delete from duels where contest_id = ${contest_id} and ${staff.id} in (first_id, second_id)`
}
