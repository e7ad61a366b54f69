import { reactive } from 'vue'
import { tierPay, type TierPay } from '#contract/codes.ts'
import type { Performance } from '#contract/performance.ts'
import type { Group, Section } from './sections.ts'
import { tiersOf } from './words.ts'

/** A tier as it is typed. Both boxes keep their text; what `choose` names is sent. */
export interface Row {
  amount: string
  bonus: string
  ratio: string
  choose?: TierPay
}

export interface Draft {
  /** The rule that is being changed, else 0 */
  id: number
  rows: Row[]
}

export const blankRow = ({ piece, first }: Section, isFirst = false): Row => ({
  amount: '',
  bonus: '',
  ratio: '',
  choose: piece ? tierPay.sum : isFirst ? first : undefined,
})

/** What is typed in all sections of a form. Those that are out of sight keep it. */
export function useDrafts(groups: Group[]) {
  const drafts = reactive(new Map<Section, Draft>())

  function reset() {
    for (const { sections } of groups)
      for (const section of sections) drafts.set(section, { id: 0, rows: [blankRow(section, true)] })
  }

  /** Fills the section that a rule belongs to, and tells where that is. */
  function load(rule: Performance, { edits = false } = {}) {
    reset()
    const group = groups.findIndex(({ scope }) => scope === rule.is_global)
    const place = groups[group]?.sections.findIndex(({ type }) => type === rule.type) ?? -1
    if (place < 0) return
    const rows = tiersOf(rule).map(({ aim, bonus, ratio }) => ({
      amount: String(aim),
      bonus: ratio === tierPay.sum ? String(bonus) : '',
      ratio: ratio === tierPay.percentage ? String(bonus) : '',
      choose: ratio,
    }))
    drafts.set(groups[group]!.sections[place]!, { id: edits ? rule.id : 0, rows })
    // Whoever changes what is counted changes the same rule.
    if (edits && groups[group]!.either) for (const section of groups[group]!.sections) drafts.get(section)!.id = rule.id
    return { group, place }
  }

  reset()
  return { drafts, reset, load }
}

/** Two tiers for the same target would be sent as one. */
export function hasTwins({ rows }: Draft) {
  const targets = rows.filter(({ amount }) => amount).map(({ amount }) => Number(amount))
  return new Set(targets).size < targets.length
}

/** As the server takes them: it has a word for every tier that isn't complete. */
export const toRules = ({ rows }: Draft) =>
  Object.fromEntries(
    rows.map(({ amount, bonus, ratio, choose }) => [
      amount,
      { bonus: { [tierPay.sum]: bonus, [tierPay.percentage]: ratio }[choose!] ?? 0, ratio: choose },
    ]),
  )
