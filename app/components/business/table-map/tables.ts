import { ref, shallowRef } from 'vue'
import type { ApiReply } from '#contract/reply.ts'
import type { Area, Table } from '#contract/tables.ts'
import { reqAreaListEmployee } from '#app/api/tables.ts'
import { toastReply } from '#app/utils/toast.ts'

/**
 * The dining areas and their tables. Of loads that overlap only the latest counts,
 * and until it ends the tables stay as they were.
 */
export function useTables() {
  const areas = shallowRef<Area[]>([])
  const tables = shallowRef<Table[]>([])
  const loading = ref(false)
  /** Why there are no tables to show */
  const failure = ref('')
  let latest = 0
  let shown = ''

  async function askForAreas() {
    const reply = await reqAreaListEmployee()
    if (reply.code === 0) areas.value = reply.data
    asked = undefined
  }
  let asked: Promise<void> | undefined
  const loadAreas = () => (asked ??= askForAreas())

  /** `question` tells apart what is asked for: tables of another hour would mislead, those of a minute ago help. */
  async function loadTables(ask: () => Promise<ApiReply<Table[]>>, question = '') {
    const mine = ++latest
    loading.value = true
    // At first the areas come along, so that the map is drawn in its order at once.
    const [reply] = await Promise.all([ask(), areas.value.length ? undefined : loadAreas()])
    if (mine !== latest) return
    loading.value = false
    failure.value = reply.code === 0 ? '' : reply.data
    if (reply.code === 0) tables.value = reply.data
    else if (question !== shown) tables.value = []
    else if (tables.value.length) toastReply(reply)
    shown = question
  }
  return { areas, tables, loading, failure, loadAreas, loadTables }
}
