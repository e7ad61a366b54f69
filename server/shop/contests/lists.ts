/*
 * Answers the contest pages: what runs or is planned for a store, and where one person stands or
 * stood. Each list starts from the contests of one stage, narrowed by type and optional measure.
 * The personal ones then compute standings, drop contests the asker has no part in, and work out a
 * place or a result. The personal history settles finished contests before it reads them, so
 * asking for it can write standings and rewards.
 */
import { contestType } from '#contract/codes.ts'
import type { ContestLists, ContestResult, Incentive } from '#contract/contests.ts'
import { between } from '../days.ts'
import { toYuan } from '../money.ts'
import { pageOf, type Paging } from '../paging.ts'
import type { StaffedShop } from '../shop.ts'
import { contestsAt, standingsIn, type Contest, type Stage } from './contests.ts'
import { duelsOf, opponents } from './duels.ts'
import { endContests, prizesOf } from './ending.ts'
import type { Standing } from './standings.ts'
import { toReply } from './view.ts'

interface Filter {
  activity_type: Contest['activity_type']
  race_type?: Contest['race_type']
}

/**
 * Race type 0 is a real choice, so a missing filter is told by undefined and not by falsiness.
 */
const matching = (shop: StaffedShop, { activity_type, race_type }: Filter, stage: Stage) =>
  contestsAt(shop, stage).filter(
    (contest) =>
      contest.activity_type === activity_type && (race_type === undefined || contest.race_type === race_type),
  )

/** Those of the store, for who manages them. */
export const storeContests = (shop: StaffedShop, asked: Filter): ContestLists => ({
  current: matching(shop, asked, 'current').map(toReply),
  future: matching(shop, asked, 'future').map(toReply),
  my: [],
})

/** Those that run, and where I stand in mine. */
export function myContests(shop: StaffedShop, asked: Filter): ContestLists {
  const current = matching(shop, asked, 'current')
  const my = current.flatMap((contest) => {
    const standings = standingsIn(shop, contest)
    if (!takesPart(shop, contest, standings)) return []
    return { ...toReply(contest), ranking: placeOf(rivals(shop, contest, standings), shop.staff.id) }
  })
  return { current: current.map(toReply), future: [], my }
}

/**
 * A duel counts by its stored pair, not by the standings, so who has left still takes part there
 * but gets no place.
 */
const takesPart = (shop: StaffedShop, contest: Contest, standings: Standing[]) =>
  contest.activity_type === contestType.board
    ? standings.some(({ id }) => id === shop.staff.id)
    : myDuels(shop, contest).length > 0

const myDuels = (shop: StaffedShop, { id }: Contest) =>
  duelsOf(shop, id).filter((pair) => [pair.first_id, pair.second_id].includes(shop.staff.id))

/** Among whom I have my place: on a board everybody, else those I stand against, and I. */
function rivals(shop: StaffedShop, contest: Contest, standings: Standing[]) {
  if (contest.activity_type === contestType.board) return standings
  const people = new Set(myDuels(shop, contest).flatMap((pair) => opponents(pair, standings)))
  // The set compares by identity, which works because opponents returns the very objects of
  // standings. Somebody in several of my duels counts once, and the order of standings stays.
  return standings.filter((person) => people.has(person))
}

/**
 * My place, and how far I am before the next one or behind the one before me. There is none for who has left the department,
 * nor a first one for nothing.
 */
function placeOf(standings: Standing[], me: number): Incentive['ranking'] {
  const mine = standings.find(({ id }) => id === me)?.figure
  if (mine === undefined) return undefined
  // Equals share a place: figures 84, 42, 42 give 1, 2, 2.
  const ranking = 1 + standings.filter(({ figure }) => figure > mine).length
  const ahead = ranking === 1
  if (ahead && !mine) return undefined
  // Relies on standings running from best to worst: the first who isn't me is the runner-up, the
  // last with more is the next to overtake. With 84 and 42 the leader is 42 ahead; a tie for first
  // gives 0.
  const other = ahead ? standings.find(({ id }) => id !== me) : standings.findLast(({ figure }) => figure > mine)
  const diff = Math.round(Math.abs(mine - (other?.figure ?? mine)) * 100) / 100
  return { ranking, status: ahead ? 1 : 0, diff }
}

interface Search extends Filter, Paging {
  start: string
  end: string
}

function ended(shop: StaffedShop, asked: Search) {
  const { from, to } = between(asked.start, asked.end)
  // Overlap is enough: a contest that began before the period but ended within it is listed.
  return matching(shop, asked, 'history').filter(({ start_time, end_time }) => end_time > from && start_time < to)
}

export const endedContests = (shop: StaffedShop, asked: Search) => pageOf(ended(shop, asked).map(toReply), asked)

/** How I did in those that are over. */
export function myResults(shop: StaffedShop, asked: Search) {
  endContests(shop)
  const mine = ended(shop, asked).flatMap((contest): ContestResult[] => {
    const standings = standingsIn(shop, contest)
    if (!takesPart(shop, contest, standings)) return []
    // Stays empty until standings are stored, so an unsettled contest gets winner null rather than
    // 0, a loss. Several won duels add up their bonuses.
    const won = contest.standings && prizesOf(shop, contest).filter(({ person }) => person.id === shop.staff.id)
    return [
      {
        id: contest.id,
        activity_id: contest.id,
        activity_type: contest.activity_type,
        race_type: contest.race_type,
        bonus: toYuan((won ?? []).reduce((all, { bonus }) => all + bonus, 0)),
        score: standings.find(({ id }) => id === shop.staff.id)?.figure ?? 0,
        winner: won ? (won.length ? 1 : 0) : null,
        tied: contest.activity_type === contestType.duels && !!won?.length && won.every(({ equals }) => equals > 1),
        end_date: contest.end_time - 1,
      },
    ]
  })
  // Paged last, so contests of others take up no room on a page.
  return pageOf(mine, asked)
}
