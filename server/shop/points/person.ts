/*
 * Gathers one employee's points page from the shop's data. The ledger's check on who may read
 * comes first, then the employee is looked up in the staff list, and one who isn't in it is
 * refused as gone. Days and paging travel together in `asked`, while `month` goes only to the
 * assessment.
 */
import { departmentLabels } from '#contract/codes.ts'
import type { PersonPoints } from '#contract/points.ts'
import { pageOf, type Paging } from '../paging.ts'
import { staffOf } from '../people/staff.ts'
import { refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { openAssessment } from './assessments.ts'
import { ensureMayRead, pointsHistory, pointsOf, type Days } from './ledger.ts'

interface Asked extends Days, Paging {
  employee_id: number
  advanced?: 0 | 1
  /** The month that the page shows */
  month: string
}

/** Somebody's points: what they have, where it comes from, and the month's assessment. */
export function personPoints(shop: StaffedShop, { employee_id, advanced, month, ...asked }: Asked): PersonPoints {
  ensureMayRead(shop, employee_id)
  const everybody = { department_type: '', stall_id: 0, name: '', phone: '' }
  const person = staffOf(shop, everybody).find(({ id }) => id === employee_id) ?? refuseGone('员工', '已离职')
  const { name, portrait, department_name, department_type } = person
  // Without a `department_type` the key is -1, since `Number('')` would be 0, a key like any
  // other. A key without a label gives ''.
  const type = departmentLabels[Number(department_type || -1) as keyof typeof departmentLabels] ?? ''
  return {
    ...pageOf(pointsHistory(shop, employee_id, asked, advanced), asked),
    employee: { name, portrait, department_name, type },
    manager: openAssessment(shop, employee_id, month),
    points: pointsOf(shop, employee_id, asked),
  }
}
