import { ruleMeasure, ruleScope, tierPay } from '#contract/codes.ts'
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
}

const dishAmount = { name: '出菜金额', target: '基本出菜金额', unit: '元' }
const dishCount = { name: '出菜数量', unit: '例', over: '出菜数量达到' }

export function wordsOf({ type, is_global, stall_name }: Performance): Words {
  if (type === ruleMeasure.dishes) return { ...dishCount, target: stall_name ? '目标出菜数量' : '出菜数量' }
  if (type === ruleMeasure.guests)
    return { name: '客流量人数', brief: '客流量', target: '客流量人数', unit: '人', over: '超出目标客流量人数' }
  if (type === ruleMeasure.recharge)
    return { name: '充值金额', target: '目标充值订单金额', unit: '元', over: '业绩达到' }
  if (stall_name) return { ...dishAmount, over: '业绩超出目标' }
  if (is_global === ruleScope.kitchen) return { ...dishAmount, over: '超出业绩目标' }
  return { name: '消费金额', target: '目标服务订单金额', unit: '元', over: '超出业绩目标' }
}

export const measureOf = (rule: Performance) => {
  const { name, brief = name } = wordsOf(rule)
  return brief
}

/** The lowest first: it is the target, the others are for what goes beyond it. */
export const tiersOf = ({ rules }: Performance) =>
  Object.values(JSON.parse(rules) as Record<string, TierText>).sort((one, other) => one.aim - other.aim)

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
