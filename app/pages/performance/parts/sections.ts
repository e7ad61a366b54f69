import { ruleMeasure, ruleScope, tierPay, type RuleMeasure, type RuleScope, type TierPay } from '#contract/codes.ts'

/** What a form asks for one rule. */
export interface Section {
  type: RuleMeasure
  title: string
  /** What has to be reached, and by each further tier */
  target: string
  over: string
  unit: string
  /** What the first tier pays; without it that is chosen, as it is for the others */
  first?: TierPay
  /** What that is called, if not "提成比例" */
  rate?: string
  /** Every tier pays a sum for each guest or dish. */
  piece?: { name: string; unit: string }
  /** Only for those who serve tables */
  serves?: boolean
}

/** Rules about the same business. */
export interface Group {
  scope: RuleScope
  sections: Section[]
  /** Either the one or the other counts. */
  either?: boolean
  /** Its people divide what they earn */
  divided?: boolean
  formula: string[]
}

const { amount, dishes, recharge, guests } = ruleMeasure
const perGuest = { name: '奖金/人', unit: '元' }

const hallFormula = ['(1)不同阶段业绩 * 对应提成比例之和', '(2)不同阶段业绩对应奖金之和']
const orders = { type: amount, title: '消费服务提成', target: '目标服务订单金额', unit: '元' }
const flow = { type: guests, title: '客流量总额提成', unit: '人', piece: perGuest }

const dishSections: Section[] = [
  {
    type: amount,
    title: '出菜总额',
    target: '基本出菜金额',
    over: '业绩超出目标',
    unit: '元',
    first: tierPay.percentage,
  },
  {
    type: dishes,
    title: '出菜数量',
    target: '目标出菜数量',
    over: '出菜数量达到',
    unit: '例',
    piece: { name: '奖金', unit: '元/例' },
  },
]

export const wholeStore: Group = {
  scope: ruleScope.store,
  sections: [
    { ...orders, over: '业绩达到' },
    { type: recharge, title: '充值总额提成', target: '目标充值订单金额', over: '业绩达到', unit: '元' },
    { ...flow, target: '目标服务客流量人数', over: '超出服务目标客流量人数' },
  ],
  formula: [...hallFormula, '最终分红 = 消费分红 + 充值分红'],
}

export const wholeKitchen: Group = {
  scope: ruleScope.kitchen,
  sections: dishSections,
  either: true,
  formula: ['(1)不同阶段出菜金额 * 对应菜品提成比例', '(2)不同阶段出菜数量 * 对应奖金之和', '最终分红 = (1)或(2)'],
}

export const frontHall: Group = {
  scope: ruleScope.own,
  sections: [
    { ...orders, over: '超出业绩目标', first: tierPay.percentage, rate: '设置提成比例', serves: true },
    { ...flow, target: '目标客流量人数', over: '超出目标客流量人数' },
  ],
  formula: ['消费服务分红 = 点菜业绩总额 * 提成比例', ...hallFormula, '最终分红 = 根据实际设定按分红计算方式'],
}

export const station: Group = {
  scope: ruleScope.own,
  divided: true,
  sections: dishSections,
  either: true,
  formula: [
    '出菜金额 * 菜品提成比例 * 占菜品分红比例',
    '最终分红 = ( 出菜金额 * 对应提成比例 ) * 占菜品分红比例',
    '备注：奖金同理，奖金总和 * 占菜品分红比例',
  ],
}
