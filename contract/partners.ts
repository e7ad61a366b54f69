import { z } from 'zod'
import type { DepartmentType } from './codes.ts'
import { body, count, id, list, month, open, record, yuan } from './schema.ts'

/** Somebody's place in the partnership, with those below them. */
export interface PartnerTreeNode {
  id: number
  parent_id: number
  employee_id: number
  name: string
  department_name: string
  department_type: DepartmentType | ''
  portrait: string
  /** This month's target in a word; empty without one */
  aim: string
  children: PartnerTreeNode[]
}

/** Somebody's month: what the asking person may not see is left out. */
export interface EmployeeOverview {
  /** All their points */
  point?: number
  /** Percent of the month's target */
  target?: number
  /** Base pay, dividends, rewards */
  salary?: [number, number, number]
}

/** What somebody is to reach in a month, and how far they have come. */
export interface Target {
  id: number
  target_sum: number
  target_num: number
  finished: { sum: number; sum_ratio: number; num: number; num_ratio: number }
  department_type: DepartmentType | ''
}

const figures = {
  target_sum: open(yuan).describe('业绩金额'),
  target_num: open(count).describe('数量'),
}

export const partners = {
  'manager/employee/list/': body({}).gives<PartnerTreeNode[]>(),
  /** Puts somebody on the node that `id` names, or on a new one below `parent_id`. `seen` is who was read there. */
  'manager/employee/title/': body({
    id: open(id),
    parent_id: open(id),
    employee_id: open(id),
    seen: open(id),
  }).gives<string>(),
  'manager/employee/deltitle/': body({ id: open(id), seen: open(id) }).gives<string>(),
  'manager/employee/overview/': body({ employee_id: id, month }).gives<EmployeeOverview>(),

  'manager/employee/viewtarget/': body({ employee_id: id, month }).gives<Target>(),
  'manager/employee/target/': body({
    employee_id: id,
    target: list(z.object({ month: month.default(''), ...figures })),
  }).gives<string>(),
  'manager/employee/modifytarget/': record({ id, ...figures }).gives<string>(),
}
