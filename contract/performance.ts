import { z } from 'zod'
import {
  ruleMeasure,
  ruleScope,
  ruleState,
  tierPay,
  type DepartmentType,
  type RuleMeasure,
  type RuleScope,
  type RuleState,
} from './codes.ts'
import { body, codeOf, id, isDay, list, listBy, open, record, textUpTo, yuan } from './schema.ts'

/** A rule by which people earn on top of their base pay. One of the three names tells for whom it is. */
export interface Performance {
  id: number
  employee_name: string | null
  department_name: string | null
  stall_name: string | null
  department_type: DepartmentType | null
  is_global: RuleScope
  type: RuleMeasure
  /** JSON text: what has to be reached, to `TierText` */
  rules: string
  /** JSON text: of a station's people, account id to percent */
  stall_rules: string
  /** The same people with their names, by account id. A share ends with the work at the station. */
  members: { id: number; name: string; /** Percent */ share: number; ended: boolean }[]
  period: RuleState
  /** Unix seconds, 0 where there is none yet */
  start_time: number
  end_time: number
  /** For how long it has been in force, with fractions */
  days: number
}

/** A tier as forms send it; answers add `aim`, what has to be reached. */
export interface TierText {
  /** Yuan, or percent where `ratio` is 1 */
  bonus: number
  ratio: 0 | 1
  aim: number
}

/** By what has to be reached, as it was typed: yuan, dishes or guests. All become hundredths. */
const tiers = listBy(yuan, z.object({ bonus: yuan, ratio: open(codeOf(tierPay)) }))

/** 0 at once, or "YYYY-MM-DD HH:mm:ss" */
const moment = z.union(
  [
    z.literal(0),
    z
      .string()
      .refine((time) => isDay(time.slice(0, 10)) && /^ ([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/.test(time.slice(10)))
      .meta({ examples: ['1900-01-01 00:00', '2099-12-31 23:59:59'] }),
  ],
  '不正确，请重新选择',
)

export const performance = {
  /** The rules that count for a person, a position or a station, and those that are still to come. */
  'admin/performance/query/': body({
    employee_id: open(id),
    /** A position; next to a person it says no more than they do */
    department_id: open(id),
    stall_id: open(id).nullable(),
    is_global: codeOf(ruleScope).optional(),
  }).gives<{ current: Performance[]; future: Performance[]; /** They have to do with tables */ serves: boolean }>(),
  /** What is paid for recharges now, to whomever. */
  'admin/performance/recharge/': body({}).gives<Performance[]>(),

  /** A new rule for each person, for a position or a station; or another text of the one that `id` names. */
  'admin/performance/handle/': record({
    id: open(id),
    employee_id: z.union([z.literal('').transform(() => []), list(id)]).default([]),
    department_id: open(id),
    stall_id: open(id),
    is_global: codeOf(ruleScope).describe('分红范围'),
    type: codeOf(ruleMeasure).describe('提成类型'),
    rules: tiers.describe('各梯度'),
    stall_rules: listBy(id, z.union([z.literal('').transform(() => 0), yuan]))
      .default({})
      .describe('分红比例'),
  }).gives<string>(),

  'admin/performance/index/': body({ period: codeOf(ruleState) }).gives<Performance[]>(),
  'admin/performance/view/': body({ id }).gives<Performance>(),
  'admin/performance/enable/': body({
    id,
    start_time: moment.describe('启用时间'),
    /** Of the rule as it was read: `contentOf` */
    content: textUpTo(100_000).optional(),
  }).gives<string>(),
  'admin/performance/disable/': body({ id, end_time: moment.describe('停用时间') }).gives<string>(),

  /** What the signed-in employee earns by. */
  'my/performance/': body({}).gives<Performance[]>(),
}
