/*
 * Keeps the positions of one department type at a time, with what is needed to list, add and edit
 * them. The chosen `type` is shared: it selects the list, and goes into what is saved and into a
 * blank position.
 */
import { ref } from 'vue'
import { departmentLabels, type DepartmentType } from '#contract/codes.ts'
import type { Department } from '#contract/positions.ts'
import { reqAddDepartment, reqDepartmentList } from '#app/api/positions.ts'
import type { Written } from '#app/components/business/chip-manager/named.ts'
import type { FormRow } from '#app/components/qn-form/form.ts'
import { useRecord } from '#app/composables/record.ts'

export const departments = Object.values(departmentLabels)

export const rows: FormRow<Department>[] = [
  { type: 'input', name: 'name', label: '职位名称', placeholder: '请输入', maxLength: 20 },
]

/** The positions of one department; none until it is chosen. */
export function usePositions() {
  // Below zero means that none is chosen; 0 counts as a choice.
  const type = ref(-1)
  // Without a choice an empty successful reply is made up here, and no request goes out.
  const positions = useRecord<Department[]>(
    async () => (type.value < 0 ? { code: 0, data: [] } : reqDepartmentList({ type: type.value })),
    { of: () => type.value },
  )
  // The position is spread last, so a `type` of its own would win over the chosen one.
  const save = (position: Written<Department>) => reqAddDepartment({ type: type.value, ...position })
  const blank = () => ({ id: 0, name: '', type: type.value as DepartmentType, level: 0 })
  return { type, positions, save, blank }
}
