import { earned, type Tier } from '#contract/rules/pay-tiers.ts'
import type { TierText } from '#contract/performance.ts'
import { ruleMeasure } from '#contract/codes.ts'
import { toFen } from '#app/utils/money.ts'

/** What is counted in one tier, and what that earns, in yuan. */
export interface Step {
  tier: TierText
  total: number
  aim: number
}

/** More than any store takes in a month, in fen */
const most = 10 ** 12

/**
 * How much business brings this income in a month, tier by tier, by the same sums as people are paid. What lies below the
 * first target earns nothing, and is not in it. Without an answer no business is enough.
 */
export function businessFor(texts: TierText[], share: number, income: number): Step[] | undefined {
  const tiers = texts.map(({ aim, bonus, ratio }): Tier => ({ aim: toFen(aim), bonus: toFen(bonus), ratio }))
  const pay = (total: number) => earned({ type: ruleMeasure.amount, tiers }, total, toFen(share))
  const wanted = toFen(income) - 1e-6
  if (pay(most) < wanted) return

  let [least, enough] = [0, most]
  while (enough - least > 1) {
    const middle = Math.floor((least + enough) / 2)
    if (pay(middle) < wanted) least = middle
    else enough = middle
  }

  // A sum is paid as soon as its target is reached: it belongs to the tier that begins there.
  const before = (aim: number) => (aim ? pay(aim - 1) : 0)
  return texts
    .map((tier, place) => {
      const { aim: from } = tiers[place]!
      const next = tiers[place + 1]?.aim ?? most
      const reached = next <= enough ? before(next) : pay(enough)
      return { tier, total: (Math.min(next, enough) - from) / 100, aim: (reached - before(from)) / 100 }
    })
    .filter(({ total, aim }) => total >= 0 && total + aim >= 0.01)
}
