import { contestType, raceType } from '#contract/codes.ts'
import type { Award, Duel, Incentive, RankingRow, RunningContest } from '#contract/contests.ts'
import type { StaffedShop } from '../shop.ts'
import { toYuan } from '../money.ts'
import { contestsAt, findContest, stageOf, standingsIn, waitsFor, type Contest } from './contests.ts'
import { contestOfDuel, duelsOf, opponents } from './duels.ts'
import { endContests, prizesOf } from './ending.ts'
import { winners, type Standing, type Won } from './standings.ts'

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

/** The pairs of a contest: what each has reached, and, once its last bill is closed, who has won. */
function duelsIn(shop: StaffedShop, contest: Contest): Duel[] {
  const standings = standingsIn(shop, contest)
  return duelsOf(shop, contest.id).map((pair) => {
    const people = [pair.first_id, pair.second_id]
    const both = people.map((id) => standings.find((person) => person.id === id) ?? leftLongAgo(shop, id))
    const [best, other] = winners(opponents(pair, standings), [0], contest.start_line)
    return {
      id: pair.id,
      employee_id: JSON.stringify(people),
      employee: Object.fromEntries(both.map(({ id, name, photo }) => [id, { id, name, photo }])),
      result: Object.fromEntries(both.map(({ id, figure }) => [id, { result: figure }])),
      winner: contest.standings && best && !other ? best.person.id : 0,
    }
  })
}

/** Contests that ended before the shop kept what leavers had reached know no figure of theirs. */
const leftLongAgo = ({ sql }: StaffedShop, id: number) => ({
  ...sql.get<{ id: number; name: string; photo: string }>`
    select id, name, portrait as photo from accounts where id = ${id}`!,
  figure: 0,
})

/** What a contest waits for after its last day */
const waiting = (shop: StaffedShop, contest: Contest) =>
  !contest.standings && stageOf(shop, contest) === 'history' ? waitsFor(shop, contest) : []

/** How a board stands; once its last bill is closed, also what each has won. */
export function boardView(shop: StaffedShop, id: number) {
  endContests(shop)
  const contest = findContest(shop, id)
  const rows = standingsIn(shop, contest).map(toRow(contest))
  if (!contest.standings) return { list: rows, data: toReply(contest), waits_for: waiting(shop, contest) }
  const won = new Map(prizesOf(shop, contest).map((prize) => [prize.person.id, wordsFor(contest, prize)]))
  const list = rows.map((row) => ({ ...row, won: won.get(row.employee.id) ?? { bonus: '', prize: '' } }))
  return { list, data: toReply(contest), waits_for: [] }
}

/** Equals share the money of their places, and the things. */
function wordsFor({ award }: Contest, { place, equals, bonus }: Won): Award {
  const things = award.slice(place - 1, place - 1 + equals).flatMap(({ prize }) => prize || [])
  const shared = things.length && equals > 1 ? `（${equals}人共享）` : ''
  return { bonus: bonus ? String(toYuan(bonus)) : '', prize: things.join('、') + shared }
}

export function duelView(shop: StaffedShop, id: number) {
  endContests(shop)
  const contest = findContest(shop, id)
  return { list: duelsIn(shop, contest), data: toReply(contest), waits_for: waiting(shop, contest) }
}

export function duelOf(shop: StaffedShop, id: number) {
  endContests(shop)
  const contest = findContest(shop, contestOfDuel(shop, id))
  return duelsIn(shop, contest).find((pair) => pair.id === id)!
}

/** All that run now, with their standings. */
export const runningContests = (shop: StaffedShop): RunningContest[] =>
  contestsAt(shop, 'current').map((contest) => ({
    ...toReply(contest),
    award: contest.award,
    list:
      contest.activity_type === contestType.board
        ? standingsIn(shop, contest).map(toRow(contest))
        : duelsIn(shop, contest),
  }))
