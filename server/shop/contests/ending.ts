import { contestType, rewardKind } from '#contract/codes.ts'
import { addReward } from '../pay/rewards.ts'
import type { Shop } from '../shop.ts'
import { bonusesOf, standingsIn, unsettled, waitsFor, type Contest } from './contests.ts'
import { duelsOf, opponents } from './duels.ts'
import { winners } from './standings.ts'

/**
 * Contests end once no guests of their last day are left to pay, or to order more: then the places
 * hold, and prizes are paid.
 */
export function endContests(shop: Shop) {
  const over = unsettled(shop).filter((contest) => !waitsFor(shop, contest).length)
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

/** Who has won what of a contest that is over. */
export function prizesOf(shop: Shop, contest: Contest) {
  const [bonuses, standings] = [bonusesOf(contest), contest.standings!]
  if (contest.activity_type === contestType.board) return winners(standings, bonuses, contest.start_line)
  return duelsOf(shop, contest.id).flatMap((duel) =>
    winners(opponents(duel, standings), bonuses.slice(0, 1), contest.start_line),
  )
}
