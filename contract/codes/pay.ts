import type { DepartmentType } from './house.ts'
import type { CodeOf, Labels } from './types.ts'

/** Whose business a performance rule looks at: its target's own, all of the kitchen's, or the whole store's. */
export const ruleScope = { own: 0, kitchen: 1, store: 2 } as const
export type RuleScope = CodeOf<typeof ruleScope>
export const ruleScopeLabels: Labels<RuleScope> = { 0: '个人业绩', 1: '后厨总业绩', 2: '全店总业绩' }

/** What a performance rule counts: money for meals or dishes, dishes, money of recharges, guests. */
export const ruleMeasure = { amount: 0, dishes: 1, recharge: 2, guests: 3 } as const
export type RuleMeasure = CodeOf<typeof ruleMeasure>

/** What a tier of a performance rule pays: a sum, or a part of what was counted. */
export const tierPay = { sum: 0, percentage: 1 } as const
export type TierPay = CodeOf<typeof tierPay>

export const ruleState = { running: 0, waiting: 1, stopped: -1 } as const
export type RuleState = CodeOf<typeof ruleState>
export const ruleStateLabels: Labels<RuleState> = { 0: '启用中', 1: '待启用', '-1': '已停用' }

/** What a dividend is earned on. */
export const dividendKind = { orders: 0, dishes: 1, recharges: 2, guests: 3 } as const
export type DividendKind = CodeOf<typeof dividendKind>

/** What a reward is for: a place on a rank board, a duel won, dishes or recharges sold, an apprentice. */
export const rewardKind = { ranking: 4, duel: 5, sales: 6, recharge: 7, mentor: 8 } as const
export type RewardKind = CodeOf<typeof rewardKind>

/** All that somebody earns on top of their base pay. */
export type EarningKind = DividendKind | RewardKind
export const earningLabels: Labels<EarningKind> = {
  0: '订单分红',
  1: '菜品分红',
  2: '充值分红',
  3: '客流量分红',
  4: '排行奖励',
  5: 'PK奖励',
  6: '销售奖励',
  7: '充值奖励',
  8: '师徒奖励',
}

/** Colleagues compete for the places of a board, or two by two. */
export const contestType = { board: 0, duels: 1 } as const
export type ContestType = CodeOf<typeof contestType>

/** By what they compete. */
export const raceType = { business: 0, members: 1, recharges: 2, margin: 3 } as const
export type RaceType = CodeOf<typeof raceType>

/** Who takes part in a contest: the front hall, the kitchen, or everybody. */
export const contestDepartments: Labels<DepartmentType> = { 0: '前厅', 1: '后厨', 2: '全部' }
