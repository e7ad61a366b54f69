/*
 * Adds up what a store's earnings record as contest bonuses in a period, grouped by kind and place
 * in one query. The helpers then split those rows into a list and a total for each kind.
 */
import type { PrizeSpending } from '#contract/books.ts'
import { rewardKind } from '#contract/codes.ts'
import type { Period } from '../figures/periods.ts'
import { toYuan } from '../money.ts'
import type { ActingShop } from '../shop.ts'

interface Prize {
  kind: typeof rewardKind.ranking | typeof rewardKind.duel
  ranking: number
  count: number
  sum: number
}

/**
 * What contests gave away in a period, by the place that was reached. What a winner hands on was
 * counted where it was won.
 */
export function prizeSpending({ sql, staff }: ActingShop, { from, to }: Period): PrizeSpending {
  // `to` itself lies outside the period, so adjoining periods never count one earning twice. Rows
  // without a place are left out.
  const prizes = sql.all<Prize>`
    select kind, ranking, count(*) as count, sum(sum) as sum
    from earnings
    where store_id = ${staff.store_id} and kind in (${rewardKind.ranking}, ${rewardKind.duel})
      and time >= ${from} and time < ${to} and ranking is not null
    group by kind, ranking order by ranking`
  const of = (wanted: Prize['kind']) => prizes.filter(({ kind }) => kind === wanted)
  // Adds in fen and converts once, at the end; a kind without rows starts and stays at 0.
  const total = (wanted: Prize['kind']) => toYuan(of(wanted).reduce((all, { sum }) => all + sum, 0))
  const rows = (wanted: Prize['kind']) =>
    of(wanted).map(({ ranking, count, sum }) => ({ title: `第${ranking}名`, count, sum: toYuan(sum) }))
  return {
    result: [rows(rewardKind.ranking), rows(rewardKind.duel)],
    total: { ranking: total(rewardKind.ranking), pk: total(rewardKind.duel) },
  }
}
