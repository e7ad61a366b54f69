import { ruleMeasure, ruleScope, tierPay, type RuleMeasure, type TierPay } from '#contract/codes.ts'
import type { Performance, TierText } from '#contract/performance.ts'

/** How pages speak of a rule: what it counts, from where on, and what comes after that. */
interface Words {
  name: string
  /** Where there is little room */
  brief?: string
  target: string
  unit: string
  /** Before what a further tier asks for */
  over: string
  /** What a tier pays that pays no percentage, if not "奖金" */
  sum?: string
}

const wordsFor: Record<RuleMeasure, (rule: Performance) => Words> = {
  [ruleMeasure.amount]: ({ is_global, stall_name }) => {
    if (!stall_name && is_global !== ruleScope.kitchen)
      return { name: '消费金额', target: '目标服务订单金额', unit: '元', over: '超出业绩目标' }
    const over = stall_name ? '业绩超出目标' : '超出业绩目标'
    return { name: '出菜金额', target: '基本出菜金额', unit: '元', over }
  },
  [ruleMeasure.dishes]: ({ stall_name }) => {
    const target = stall_name ? '目标出菜数量' : '出菜数量'
    return { name: '出菜数量', target, unit: '例', over: '出菜数量达到' }
  },
  [ruleMeasure.recharge]: () => ({
    name: '充值金额',
    target: '目标充值订单金额',
    unit: '元',
    over: '业绩达到',
  }),
  [ruleMeasure.guests]: () => ({
    name: '客流量人数',
    brief: '客流量',
    target: '客流量人数',
    unit: '人',
    over: '超出目标客流量人数',
    sum: '奖金/人',
  }),
}

export const wordsOf = (rule: Performance) => wordsFor[rule.type](rule)

export const measureOf = (rule: Performance) => {
  const { name, brief = name } = wordsOf(rule)
  return brief
}

/** The lowest first: it is the target, the others are for what goes beyond it. */
export const tiersOf = ({ rules }: Performance) =>
  Object.values(JSON.parse(rules) as Record<string, TierText>).sort((one, other) => one.aim - other.aim)

/** Which of some tiers, from the lowest on, ends the percentages that the others bring: a sum after which nothing comes. */
export function endOfShares<Tier>(tiers: Tier[], paysOf: (tier: Tier) => TierPay | undefined) {
  const last = tiers.at(-1)
  const ends = last && paysOf(last) === tierPay.sum && tiers.some((tier) => paysOf(tier) === tierPay.percentage)
  return ends ? last : undefined
}
export const sharesEnd = '达到后不再按比例提成'

/** Account id to percent */
export const sharesOf = ({ stall_rules }: Performance) => JSON.parse(stall_rules) as Record<string, number>

export const payText = ({ bonus, ratio }: TierText) => `${bonus} ${ratio === tierPay.percentage ? '%' : '元'}`

/** Whom a rule is for: a position, a station, or one person. */
export function targetOf({ department_name, stall_name, employee_name }: Performance) {
  if (department_name) return { kind: '岗位', name: department_name, tone: 'warning' } as const
  if (stall_name) return { kind: '档口', name: stall_name, tone: 'success' } as const
  return { kind: '个人', name: employee_name ?? '', tone: 'primary' } as const
}

/** The same for every rule that pays money. */
export const formula = [
  '（1）不同阶段业绩对应分红比例之和',
  '（2）不同阶段业绩对应奖金之和',
  '最终分红 = 消费分红 + 充值分红 + 人流量分红',
]
