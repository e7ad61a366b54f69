import { departmentType, type DepartmentType } from './codes.ts'
import { body, codeOf, count, id, open, record, text } from './schema.ts'

/** A position, "职位". */
export interface Department {
  id: number
  name: string
  type: DepartmentType
  /** How high it stands: 0 staff, 1 manager, 3 owner */
  level: number
}

export const positions = {
  /** The positions of one department, or of all. */
  'manager/department/index/': body({ type: open(codeOf(departmentType)) }).gives<Department[]>(),
  /** Adds a position, or renames the one that `id` names. */
  'manager/department/handle/': record({
    id: id.default(0),
    type: codeOf(departmentType),
    name: text.describe('职位名称'),
    level: count.default(0),
  }).gives<string>(),
  'manager/department/del/': body({ id }).gives<string>(),
}
