import { departmentType, type DepartmentType, type Passed } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, codeOf, day, gift, id, list, oneOf, open, paging, record, text, yuan } from './schema.ts'

/** One colleague teaches another. */
export interface MentorRelation {
  id: number
  /** 0 judged by recharges, in the front hall; 1 by dishes learnt, in the kitchen */
  type: 0 | 1
  mentor_id: number
  mentee_id: number
  mentor_name: string
  mentee_name: string
  /** Of the apprentice, with its middle hidden */
  phone: string
  start_time: number
  end_time: number
  achievement: number
  bonus: number
  ratio: number
  mentee_clause: string
  mentor_clause: string
  /** When the apprentice had learnt it all; 0 before that */
  graduated: number
  department_type: DepartmentType
}

export interface MentorshipPerformance {
  sum: number
  days: number
  data: MentorRelation
  recharge: { name: string; create_time: number; sum: number }[]
}

export interface LearntDish {
  id: number
  dishes_id: number
  dishes_name: string
  dishes_pic: string
  status: Passed
}

export interface DishLearningList {
  pass: number
  aim: number
  days: number
  data: MentorRelation
  dishes: LearntDish[]
}

export interface ClauseTemplate {
  id: number
  content: string
}

/** 0 since the beginning, 1 this month, 2 last month */
const time = oneOf(0, 1, 2).default(0)
/** Of several relations that the two have had, `relation` names one. */
const pair = { mentee_id: id, mentor_id: open(id), relation: open(id) }

export const mentors = {
  /**
   * How many relations there were, and what was paid for graduations and as shares: `date` 0 this
   * month, 1 last, 2 ever.
   */
  'manager/mentor/data/': body({ date: oneOf(0, 1, 2).default(0) }).gives<[number, number, number]>(),
  'manager/mentor/list/': body({ ...paging, department_type: open(codeOf(departmentType)) }).gives<
    PagedList<MentorRelation>
  >(),
  'manager/mentor/relation/': body({
    type: oneOf(0, 1).default(0),
    mentor_id: open(id),
    mentee_id: open(id),
    start_time: day.default(''),
    end_time: day.default(''),
    achievement: open(yuan.describe('业绩金额')),
    dishes: list(id).default([]),
    bonus: open(gift).describe('出师补贴'),
    ratio: open(yuan.describe('分红百分比')),
    mentee_clause: text.default(''),
    mentor_clause: text.default(''),
  }).gives<string>(),
  'manager/mentor/terminate/': body({ id }).gives<string>(),
  /** What the person named can teach: the dishes of their station. */
  'kitchen/dishes/list/': body({ ...paging, id }).gives<PagedList<{ id: number; name: string; photo: string }>>(),

  /** Those for apprentices, and those for mentors. */
  'manager/mentor/clause/': body({}).gives<[ClauseTemplate[], ClauseTemplate[]]>(),
  'manager/mentor/clausehandle/': record({
    id: open(id),
    name: text.default(''),
    type: oneOf(0, 1),
    content: text.describe('模板内容'),
  }).gives<string>(),
  'manager/mentor/clausedel/': body({ id }).gives<string>(),

  'employee/mentor/mentor/': body({}).gives<MentorRelation | null>(),
  'employee/mentor/menteelist/': body({}).gives<MentorRelation[]>(),
  'employee/mentor/mentee/': body({ id }).gives<MentorRelation>(),
  'employee/mentor/performance/': body({ ...pair, time }).gives<MentorshipPerformance>(),
  'employee/mentor/dishes/': body(pair).gives<DishLearningList>(),
  'employee/mentor/myperformance/': body({ time }).gives<MentorshipPerformance>(),
  'employee/mentor/mydishes/': body({}).gives<DishLearningList>(),
  'employee/mentor/pass/': body({ id }).gives<string>(),
  'employee/mentor/graduate/': body({ id }).gives<string>(),
  'employee/mentor/share/': body(pair).gives<{ stat: { last: number; total: number } }>(),
}
