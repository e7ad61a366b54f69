import { z } from 'zod'
import { departmentType, pointsType, type PointsType } from './codes.ts'
import type { PagedList } from './reply.ts'
import {
  body,
  codeOf,
  count,
  day,
  flag,
  id,
  list,
  month,
  oneOf,
  open,
  points as score,
  record,
  text,
  textUpTo,
} from './schema.ts'

export interface PointsCategory {
  id: number
  name: string
  type: PointsType
}

/** For what somebody gains or loses points. Deductions come with negative values. */
export interface PointsRule {
  id: number
  category_id: number
  content: string
  type: PointsType
  /** The fixed value, or the least of a range */
  points: number
  /** The most of a range, 0 where the value is fixed */
  points_float: number
  /** Percent of a deduction that the responsible superior loses too */
  jointly: number
  /** 1 a B score */
  advanced: 0 | 1
}

/** One change of somebody's points. */
export interface PointsRecord {
  id: number
  item: string
  create_time: number
  /** The rule's words as they were */
  rules: string
  points: number
  /** Of a monthly assessment, "YYYYMM" */
  month?: string
  pic: string[]
  remark: string
  manager_name: string
}

/** Somebody's points in a period, and all they have. */
export interface StaffPointsRow {
  id: number
  employee_id: number
  name: string
  /** For those who may see staff files */
  phone: string
  portrait: string
  points: number
  total: number
}

export interface AssessmentCriterion {
  title: string
  subtitle: string
  content: string
  remark: string
  /** The most that it gives */
  points: number
}

/** A criterion with what somebody got. */
export interface ScoredCriterion extends AssessmentCriterion {
  rules_points: number
}

export interface PersonPoints extends PagedList<PointsRecord> {
  employee: { name: string; portrait: string; department_name: string; type: string }
  /** The assessment of the month asked for, or of this one, if that is long over; before there is one, `points` is null */
  manager: { department_id: number; month: string; points: number | null; content: ScoredCriterion[] } | ''
  /** In the period asked for, and in all */
  points: { month: number; total: number }
}

/** Without a page all rows are answered. */
const pages = { page: open(count), pagesize: count.default(10) }

const criterion = z.object({
  title: text.default(''),
  subtitle: text.default(''),
  content: text.default(''),
  remark: text.default(''),
  points: open(score),
})

// With `id` each `handle/` changes that record, without it adds one.
export const points = {
  'manager/pointscategory/index/': body(pages).gives<PagedList<PointsCategory>>(),
  'manager/pointscategory/handle/': record({
    id: open(id),
    name: text.describe('类别名称'),
    type: codeOf(pointsType).default(0).describe('类型'),
  }).gives<string>(),
  'manager/pointscategory/del/': body({ id }).gives<string>(),

  /** With `all` the list itself; `handle` -1 asks for deductions, 1 for additions. */
  'manager/pointsrules/index/': body({
    ...pages,
    all: flag.default(false),
    handle: oneOf(-1, 1).optional(),
    category_id: open(id),
  }).gives<PagedList<PointsRule> | PointsRule[]>(),
  'manager/pointsrules/handle/': record({
    id: open(id),
    category_id: open(id).describe('条款类型'),
    content: text.describe('制度条款'),
    type: codeOf(pointsType).describe('加减分'),
    points: open(score).describe('分值'),
    points_float: open(score).describe('最高分值'),
    jointly: open(count).describe('上级扣除的百分比'),
    advanced: flag.default(false).describe('是否是B分'),
  }).gives<string>(),
  'manager/pointsrules/del/': body({ id }).gives<string>(),
  'points/explain/': body({}).gives<{ content: string }>(),
  'manager/pointsrules/explain/': record({
    content: textUpTo(50_000),
  }).gives<string>(),

  'points/index/': body({
    ...pages,
    department_type: open(codeOf(departmentType)),
    start: day.default(''),
    end: day.default(''),
  }).gives<PagedList<StaffPointsRow>>(),
  /** `advanced`: "0" A scores, "1" B scores */
  'points/person/': body({
    ...pages,
    employee_id: id,
    start: day.default(''),
    end: day.default(''),
    month: month.default(''),
    advanced: open(oneOf(0, 1)),
  }).gives<PersonPoints>(),
  /** One's own */
  'my/points/': body({}).gives<PersonPoints['points']>(),
  'manager/points/handle/': body({
    employee_id: id,
    /** The rule, and its words as they were seen */
    rules: id,
    content: text.optional(),
    points: score,
    jointly_id: open(id),
    remark: text.default(''),
    pic: list(text).default([]),
  }).gives<string>(),

  'manager/pointsrules/managerview/': body({ department_id: open(id) }).gives<{ content: AssessmentCriterion[] }>(),
  'manager/pointsrules/manager/': record({
    department_id: open(id),
    content: list(criterion).describe('考核指标'),
  }).gives<string>(),
  'manager/points/manager/': body({
    department_id: open(id),
    employee_id: id,
    /** This one or the last; this one, if none is named */
    month: month.default(''),
    remark: text.default(''),
    /** In the order of the criteria; `criteria` are those that were seen, as `managerview/` gave them. */
    content: list(score.nullable()),
    criteria: list(criterion).optional(),
  }).gives<string>(),
  'manager/points/getmanager/': body({ employee_id: id, month }).gives<{
    content: ScoredCriterion[]
    remark: string
  }>(),
}
