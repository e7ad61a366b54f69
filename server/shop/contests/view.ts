import { contestType, raceType } from '#contract/codes.ts'
import type { Duel, Incentive, RankingRow, RunningContest } from '#contract/contests.ts'
import type { StaffedShop } from '../shop.ts'
import { contestsOf, findContest, stageOf, standingsIn, type Contest } from './contests.ts'
import { duelsOf, resultOf } from './duels.ts'
import { winners, type Standing } from './standings.ts'

export function toReply(contest: Contest): Incentive {
  const { id, activity_type, department, race_type, award, start_line, start_time, end_time, remark } = contest
  return {
    id,
    activity_type,
    department,
    race_type,
    award: JSON.stringify(award),
    start_line,
    start_date: start_time,
    end_date: end_time - 1,
    remark,
  }
}

const fields = {
  [raceType.business]: 'income',
  [raceType.members]: 'member',
  [raceType.recharges]: 'recharge',
  [raceType.margin]: 'dishes_profit_rate',
} as const
const toRow =
  ({ race_type }: Contest) =>
  ({ id, name, photo, department_name, type, figure }: Standing): RankingRow => ({
    employee: { id, name, photo, department_name, type },
    [fields[race_type]]: figure,
  })

/** The pairs of a contest: what each has reached, and, once it is over, who has won. */
function duelsIn(shop: StaffedShop, contest: Contest): Duel[] {
  const standings = standingsIn(shop, contest)
  const over = stageOf(shop, contest) === 'history'
  return duelsOf(shop, contest.id).map((pair) => {
    const both = resultOf(pair, standings)
    const [best, other] = winners(both, [0], 0)
    return {
      id: pair.id,
      employee_id: JSON.stringify([pair.first_id, pair.second_id]),
      employee: Object.fromEntries(both.map(({ id, name, photo }) => [id, { id, name, photo }])),
      result: Object.fromEntries(both.map(({ id, figure }) => [id, { result: figure }])),
      winner: over && best && !other ? best.person.id : 0,
    }
  })
}

export function boardView(shop: StaffedShop, id: number) {
  const contest = findContest(shop, id)
  return { list: standingsIn(shop, contest).map(toRow(contest)), data: toReply(contest) }
}

export function duelView(shop: StaffedShop, id: number) {
  const contest = findContest(shop, id)
  return { list: duelsIn(shop, contest), data: toReply(contest) }
}

/** All that run now, with their standings. */
export const runningContests = (shop: StaffedShop): RunningContest[] =>
  contestsOf(shop)
    .filter((contest) => stageOf(shop, contest) === 'current')
    .map((contest) => ({
      ...toReply(contest),
      award: contest.award,
      list:
        contest.activity_type === contestType.board
          ? standingsIn(shop, contest).map(toRow(contest))
          : duelsIn(shop, contest),
    }))
