import { contestType, raceType } from '#contract/codes.ts'
import type { contests, ContestLists, Duel, Incentive, RankingRow } from '#contract/contests.ts'
import { allow, type Handlers } from '../call.ts'
import {
  contestsOf,
  deleteContest,
  endContests,
  findContest,
  findFuture,
  prizesOf,
  saveContest,
  stageOf,
  standingsIn,
  type Contest,
} from '../shop/contests/contests.ts'
import { duelsOf, pairUp, resultOf } from '../shop/contests/duels.ts'
import { boardsOf, endBoards, makeBoards, salesOn } from '../shop/contests/sales-boards.ts'
import { winners, type Standing } from '../shop/contests/standings.ts'
import { between } from '../shop/days.ts'
import { toYuan } from '../shop/money.ts'
import { pageOf } from '../shop/paging.ts'
import { refuse } from '../shop/refusal.ts'
import type { StaffedShop } from '../shop/shop.ts'

const toReply = ({ standings: _, store_id: _store, award, start_time, end_time, ...contest }: Contest): Incentive => ({
  ...{ ...contest, award: JSON.stringify(award) },
  ...{ start_date: start_time, end_date: end_time - 1 },
})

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

interface Filter {
  activity_type: Contest['activity_type']
  race_type?: Contest['race_type']
}
const matching = (shop: StaffedShop, { activity_type, race_type }: Filter) =>
  contestsOf(shop).filter(
    (contest) =>
      contest.activity_type === activity_type && (race_type === undefined || contest.race_type === race_type),
  )

const takesPart = (shop: StaffedShop, contest: Contest, standings: Standing[]) =>
  contest.activity_type === contestType.board
    ? standings.some(({ id }) => id === shop.staff.id)
    : duelsOf(shop, contest.id).some((pair) => [pair.first_id, pair.second_id].includes(shop.staff.id))

/** My place, and how far I am before the next one or behind the one before me. */
function placeOf(standings: Standing[], me: number): Incentive['ranking'] {
  const index = standings.findIndex(({ id }) => id === me)
  const mine = standings[index]!.figure
  const ranking = 1 + standings.filter(({ figure }) => figure > mine).length
  const ahead = ranking === 1
  const other = ahead ? standings.find(({ id }) => id !== me) : standings.findLast(({ figure }) => figure > mine)
  const diff = Math.round(Math.abs(mine - (other?.figure ?? mine)) * 100) / 100
  return { ranking, status: ahead ? 1 : 0, diff }
}

const ended = (shop: StaffedShop, asked: Filter & { start: string; end: string }) => {
  const { from, to } = between(asked.start, asked.end)
  return matching(shop, asked).filter(
    (contest) => stageOf(shop, contest) === 'history' && contest.end_time > from && contest.start_time < to,
  )
}

export const contestCalls: Handlers<typeof contests> = {
  'admin/incentive/index/': allow('manager', (asked, shop): ContestLists => {
    const of = (stage: string) => matching(shop, asked).filter((contest) => stageOf(shop, contest) === stage)
    return { current: of('current').map(toReply), future: of('future').map(toReply), my: [] }
  }),
  'incentive/': allow('staff', (asked, shop): ContestLists => {
    const current = matching(shop, asked).filter((contest) => stageOf(shop, contest) === 'current')
    const my = current.flatMap((contest) => {
      const standings = standingsIn(shop, contest)
      if (!takesPart(shop, contest, standings)) return []
      const ranking = contest.activity_type === contestType.board ? placeOf(standings, shop.staff.id) : undefined
      return { ...toReply(contest), ranking }
    })
    return { current: current.map(toReply), future: [], my }
  }),
  'admin/incentive/list/': allow('manager', ({ start, end, activity_type, race_type, ...paging }, shop) =>
    pageOf(ended(shop, { start, end, activity_type, race_type }).map(toReply), paging),
  ),
  'incentive/result/': allow('staff', ({ start, end, activity_type, race_type, ...paging }, shop) => {
    endContests(shop)
    const mine = ended(shop, { start, end, activity_type, race_type }).flatMap((contest) => {
      const standings = standingsIn(shop, contest)
      if (!takesPart(shop, contest, standings)) return []
      const won = prizesOf(shop, { ...contest, standings }).filter(({ person }) => person.id === shop.staff.id)
      return {
        ...{ id: contest.id, activity_id: contest.id, activity_type, race_type: contest.race_type },
        bonus: toYuan(won.reduce((all, { bonus }) => all + bonus, 0)),
        score: standings.find(({ id }) => id === shop.staff.id)?.figure ?? 0,
        winner: won.length ? (1 as const) : (0 as const),
        end_date: contest.end_time - 1,
      }
    })
    return pageOf(mine, paging)
  }),
  'admin/incentive/ranking/': allow('staff', (_body, shop) =>
    contestsOf(shop)
      .filter((contest) => stageOf(shop, contest) === 'current')
      .map((contest) => ({
        ...{ ...toReply(contest), award: contest.award },
        list:
          contest.activity_type === contestType.board
            ? standingsIn(shop, contest).map(toRow(contest))
            : duelsIn(shop, contest),
      })),
  ),
  'admin/incentive/view/': allow('manager', ({ id }, shop) => toReply(findContest(shop, id))),
  'incentive/view/': allow('staff', ({ id }, shop) => {
    const contest = findContest(shop, id)
    return { list: standingsIn(shop, contest).map(toRow(contest)), data: toReply(contest) }
  }),
  'admin/incentive/handle/': allow('edit activities', (contest, shop) => {
    saveContest(shop, contest)
    return contest.id ? '修改成功' : '创建成功'
  }),
  'admin/incentive/del/': allow('edit activities', ({ id }, shop) => {
    deleteContest(shop, id)
    return '删除成功'
  }),

  'incentive/pklist/': allow('staff', ({ id }, shop) => {
    const contest = findContest(shop, id)
    return { list: duelsIn(shop, contest), data: toReply(contest) }
  }),
  'admin/incentive/pk/': allow('edit activities', ({ id, employee }, shop) => {
    pairUp(shop, findFuture(shop, id), employee)
    return '分配成功'
  }),
  'admin/incentive/delpk/': allow('edit activities', ({ id }, shop) => {
    const pair = shop.sql.get<{ contest_id: number }>`select contest_id from duels where id = ${id}`
    findFuture(shop, pair?.contest_id ?? refuse('该PK组已删除'))
    shop.sql.run`delete from duels where id = ${id}`
    return '删除成功'
  }),

  'admin/sales/index/': allow('staff', ({ type, ...paging }, shop) => pageOf(boardsOf(shop, type), paging)),
  'admin/sales/bonus/': allow('edit activities', (boards, shop) => {
    makeBoards(shop, boards)
    return '创建成功'
  }),
  'admin/sales/disable/': allow('end sales boards', ({ id }, shop) => {
    endBoards(shop, id)
    return '下架成功'
  }),
  'admin/sales/list/': allow('all sales figures', ({ id, ...paging }, shop) => pageOf(salesOn(shop, id), paging)),
}
