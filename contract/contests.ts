import { z } from 'zod'
import { contestType, departmentType, raceType, type ContestType, type DepartmentType, type RaceType } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, codeOf, day, id, list, oneOf, open, paging, record, text, yuan } from './schema.ts'

/** What a place brings: money, a thing, or both. */
export interface Award {
  bonus: string
  prize: string
}

/** A contest among the staff. */
export interface Incentive {
  id: number
  activity_type: ContestType
  department: DepartmentType
  race_type: RaceType
  /** `Award[]` as text */
  award: string
  start_line: number
  start_date: number
  end_date: number
  remark: string
  /** Where the asking person stands */
  ranking?: { ranking: number; status: 0 | 1; diff: number }
}

/** A place of a board; its position is the place. Only the figure that the contest is about is filled. */
export interface RankingRow {
  employee: { id: number; name: string; photo: string; department_name: string; type: string }
  income?: number
  member?: number
  recharge?: number
  dishes_profit_rate?: number
  /** What they got, once the board is over and its last bill closed; nothing in it if they won nothing */
  won?: Award
}

/** Two colleagues against each other. */
export interface Duel {
  id: number
  /** Both ids, as text */
  employee_id: string
  employee: Record<number, { id: number; name: string; photo: string }>
  result: Record<number, { result: number }>
  /** 0 for nobody yet, or nobody at all */
  winner: number
}

/** How somebody did in a contest that is over. */
export interface ContestResult {
  id: number
  activity_id: number
  activity_type: ContestType
  race_type: RaceType
  bonus: number
  score: number
  /** Nobody knows yet while bills of its last day are open. */
  winner: 0 | 1 | null
  /** Won only what is shared with an opponent who reached the same */
  tied: boolean
  end_date: number
}

interface Waiting {
  /** For what nobody has won after the last day: "A05、A06结账", or "A07清台" where guests may order more */
  waits_for: string[]
}

export interface ContestLists {
  current: Incentive[]
  future: Incentive[]
  my: Incentive[]
}

export type RunningContest = Omit<Incentive, 'award'> & { award: Award[]; list: RankingRow[] | Duel[] }

/** A dish that brings its seller something extra for every portion. */
export interface SalesBoard {
  id: number
  name: string
  photo: string
  sum: number
  /** 0 without a first day */
  start_time: number
  end_time: number
}

const kind = codeOf(contestType)
const measure = open(codeOf(raceType))
const history = { ...paging, activity_type: kind, race_type: measure, start: day.default(''), end: day.default('') }
/** A day picked in a sheet that gives the hour along with it */
const pickedDay = z
  .string()
  .transform((picked) => picked.split(' ')[0])
  .pipe(day)
  .default('')

export const contests = {
  'admin/incentive/index/': body({ activity_type: kind, race_type: measure }).gives<ContestLists>(),
  'incentive/': body({ activity_type: kind, race_type: measure }).gives<ContestLists>(),
  'admin/incentive/list/': body(history).gives<PagedList<Incentive>>(),
  'incentive/result/': body(history).gives<PagedList<ContestResult>>(),
  /** All that run, with their standings. */
  'admin/incentive/ranking/': body({}).gives<RunningContest[]>(),
  'admin/incentive/view/': body({ id }).gives<Incentive>(),
  /** Without its standings */
  'incentive/base/': body({ id }).gives<Incentive>(),
  'incentive/view/': body({ id }).gives<{ list: RankingRow[]; data: Incentive } & Waiting>(),
  'admin/incentive/handle/': record({
    id: open(id),
    activity_type: kind.describe('活动类型'),
    department: open(codeOf(departmentType)).describe('参与部门'),
    race_type: measure.describe('内容'),
    award: list(z.object({ bonus: text.default(''), prize: text.default('') })).describe('奖金和奖品'),
    start_line: open(yuan).describe('门槛'),
    start_date: day.default('').describe('开始日期'),
    end_date: day.default('').describe('结束日期'),
    remark: text.default('').describe('规则'),
  }).gives<string>(),
  'admin/incentive/del/': body({ id }).gives<string>(),

  'incentive/pklist/': body({ id }).gives<{ list: Duel[]; data: Incentive } & Waiting>(),
  /** One pair */
  'incentive/pkview/': body({ id }).gives<Duel>(),
  'admin/incentive/pk/': body({ id, employee: list(id) }).gives<string>(),
  'admin/incentive/delpk/': body({ id }).gives<string>(),

  /** `type`: 0 running, 1 to come, -1 over */
  'admin/sales/index/': body({ ...paging, type: oneOf(-1, 0, 1).default(0) }).gives<PagedList<SalesBoard>>(),
  'admin/sales/bonus/': body({
    data: list(z.object({ dishes_id: id, sum: open(yuan.describe('奖励金额')) })),
    start_date: pickedDay.describe('开始日期'),
    end_date: pickedDay.describe('结束日期'),
  }).gives<string>(),
  'admin/sales/disable/': body({ id: list(id) }).gives<string>(),
  /** What everybody sold by a board. */
  'admin/sales/list/': body({ ...paging, id }).gives<
    PagedList<{ id: number; employee_name: string; step_val: number; SUM: number }>
  >(),
}
