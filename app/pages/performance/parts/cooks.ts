import { computed } from 'vue'
import { departmentType } from '#contract/codes.ts'
import { reqUserList } from '#app/api/staff.ts'
import { useRecord } from '#app/composables/record.ts'

/** Names of the kitchen's people by account id, for the shares of a station. */
export function useCooks() {
  const cooks = useRecord(() => reqUserList({ department_type: departmentType.kitchen, locked: 0, nopage: 1 }))
  return computed(() => Object.fromEntries((cooks.data.value ?? []).map(({ id, name }) => [id, name])))
}
