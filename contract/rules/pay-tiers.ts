import { ruleMeasure, tierPay, type RuleMeasure, type RuleScope, type TierPay } from '../codes.ts'

/** A step of a performance rule. All in hundredths: of a yuan, a percent, a dish or a guest. */
export interface Tier {
  /** What has to be reached. The tier pays for what lies between here and the next one. */
  aim: number
  bonus: number
  ratio: TierPay
}

/** Dishes and guests are paid one by one; money brings its percentage, or a sum once the aim is reached. */
export const paidByPiece: Record<RuleMeasure, boolean> = {
  [ruleMeasure.amount]: false,
  [ruleMeasure.dishes]: true,
  [ruleMeasure.recharge]: false,
  [ruleMeasure.guests]: true,
}

interface Paying {
  type: RuleMeasure
  tiers: readonly Tier[]
}

/** What a month's `total`, in hundredths like the tiers, earns in fen and fractions of them. */
export function earned({ type, tiers }: Paying, total: number, share = 100_00) {
  const rising = [...tiers].sort((one, other) => one.aim - other.aim)
  const pay = rising.map(({ aim, bonus, ratio }, place) => {
    const reached = Math.max(Math.min(total, rising[place + 1]?.aim ?? total) - aim, 0)
    if (paidByPiece[type]) return (reached * bonus) / 100
    if (ratio === tierPay.percentage) return (reached * bonus) / 100_00
    return total > 0 && total >= aim ? bonus : 0
  })
  return (pay.reduce((sum, part) => sum + part, 0) * share) / 100_00
}

/**
 * The same in whole fen. What a meal adds is the difference that it makes here. `share` is the part of it that goes to one
 * of a station's people, in hundredths of a percent.
 */
export const payOf = (rule: Paying, total: number, share?: number) => Math.round(earned(rule, total, share))

/** For whom a rule is, and what it pays, as pages read it. */
interface Written {
  employee_name: string | null
  department_name: string | null
  stall_name: string | null
  is_global: RuleScope
  type: RuleMeasure
  rules: string
  stall_rules: string
}

/** All that a rule says, for whoever starts it: a colleague may have changed it since it was read. */
export const contentOf = ({ is_global, type, rules, stall_rules, ...target }: Written) =>
  [target.employee_name, target.department_name, target.stall_name, is_global, type, rules, stall_rules].join(' ')
