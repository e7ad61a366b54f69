import { contestType, rewardKind, type ContestType, type DepartmentType, type RaceType } from '#contract/codes.ts'
import type { Award } from '#contract/contests.ts'
import { addReward } from '../pay/rewards.ts'
import { refuse, refuseGone } from '../refusal.ts'
import type { ActingShop, Shop, StaffedShop } from '../shop.ts'
import { duelsOf, opponents } from './duels.ts'
import { standingsOf, winners, type Standing } from './standings.ts'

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
export const contestsOf = ({ sql, staff }: ActingShop, wanted = sql.part`true`) =>
  sql.all<Row>`
    select * from contests where store_id = ${staff.store_id} and ${wanted} order by end_time desc, id desc`.map(read)

export const findContest = (shop: ActingShop, id: number) =>
  contestsOf(shop, shop.sql.part`id = ${id}`)[0] ?? refuseGone('活动')

export type Stage = 'current' | 'future' | 'history'
export const stageOf = ({ now }: Shop, { start_time, end_time }: Contest): Stage =>
  now() < start_time ? 'future' : now() < end_time ? 'current' : 'history'

/** A contest that has begun stays as it is. */
export function findFuture(shop: StaffedShop, id: number) {
  const contest = findContest(shop, id)
  return stageOf(shop, contest) === 'future' ? contest : refuse('活动已开始，不能修改')
}

export const standingsIn = (shop: ActingShop, contest: Contest) =>
  contest.standings ?? standingsOf(shop, contest, { from: contest.start_time, to: contest.end_time })

/** The tables whose guests sat down during a contest and are still to pay: until then nobody has won it. */
export const openTables = (
  { sql }: Shop,
  { store_id, start_time, end_time }: Pick<Contest, 'store_id' | 'start_time' | 'end_time'>,
) =>
  sql.all<{ name: string }>`
    select distinct tables.name from meals
    join standings on standings.order_id = meals.id and standing = 'open'
    join tables on tables.id = table_id
    where meals.store_id = ${store_id} and counted_time >= ${start_time} and counted_time < ${end_time}
    order by tables.id`.map(({ name }) => name)

/** Contests end once the last guests of their last day have paid or gone: then the places hold, and prizes are paid. */
export function endContests(shop: Shop) {
  const over = shop.sql.all<Row>`
    select * from contests where standings is null and end_time <= ${shop.now()}`
    .filter((contest) => !openTables(shop, contest).length)
    .map(read)
  for (const contest of over) {
    // Nobody's doing: it is booked in the name of whoever gets it.
    const acting = { ...shop, staff: { id: 0, store_id: contest.store_id } }
    const standings = standingsIn(acting, contest)
    shop.sql.run`update contests set standings = ${JSON.stringify(standings)} where id = ${contest.id}`
    for (const { person, place, bonus } of prizesOf(shop, { ...contest, standings }))
      if (bonus)
        addReward(acting, {
          kind: contest.activity_type === contestType.board ? rewardKind.ranking : rewardKind.duel,
          employee_id: person.id,
          sum: bonus,
          source_id: contest.id,
          race_type: contest.race_type,
          ranking: place,
          time: contest.end_time - 1,
        })
  }
}

export const bonusesOf = ({ award }: Pick<Contest, 'award'>) =>
  award.map(({ bonus }) => Math.round(Number(bonus) * 100))

/** Who has won what of a contest that is over. */
export function prizesOf(shop: Shop, contest: Contest) {
  const [bonuses, standings] = [bonusesOf(contest), contest.standings!]
  if (contest.activity_type === contestType.board) return winners(standings, bonuses, contest.start_line)
  return duelsOf(shop, contest.id).flatMap((duel) =>
    winners(opponents(duel, standings), bonuses.slice(0, 1), contest.start_line),
  )
}
