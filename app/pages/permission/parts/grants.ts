import { computed, ref, shallowRef } from 'vue'
import type { AccessEntry } from '#contract/access.ts'
import type { Department } from '#contract/positions.ts'
import { reqAccess, reqAccessAll, reqAllocateAccess } from '#app/api/access.ts'
import { reqDepartmentList } from '#app/api/positions.ts'
import { useSave } from '#app/composables/saving.ts'
import { toast } from '#app/utils/toast.ts'

type View = 'grid' | 'list'

/** Entries that lead nowhere yet are shown, but nobody can be given them. */
export const isGrantable = ({ router }: AccessEntry) => router !== '' && !router.includes('undeveloped')

const sameList = (one: string[], other: string[]) =>
  one.length === other.length && one.every((router) => other.includes(router))

/** What both views show, and what the page does when they report a tap. */
export interface ViewProps {
  departments: { name: string; positions: Department[] }[]
  categories: { name: string; entries: AccessEntry[] }[]
  position?: Department
  granted: string[]
  /** Rights can be changed: they are loaded, and nothing is being saved. */
  ready: boolean
  /** Something is changed and not yet saved. */
  operating: boolean
}
export interface ViewEvents {
  select: [position: number]
  change: [entry: AccessEntry]
}

/** The positions of the store, what each of them is granted, and the one being edited. */
export function useGrants() {
  const positions = shallowRef<Department[]>([])
  const catalogue = shallowRef<AccessEntry[]>([])
  const view = ref<View>('grid')
  /** Each view remembers its own position; 0 none. */
  const chosen = ref<Record<View, number>>({ grid: 0, list: 0 })
  const position = computed(() => positions.value.find(({ id }) => id === chosen.value[view.value]))

  const currentPermission = ref<string[]>([])
  const oldPermission = shallowRef<string[]>([])
  /** 'ready' alone lets the rights on the screen be changed and saved. */
  const state = ref<'loading' | 'failed' | 'ready'>('loading')
  const operating = computed(() => !sameList(currentPermission.value, oldPermission.value))

  const start = (list: string[]) => {
    oldPermission.value = list
    currentPermission.value = [...list]
  }

  /** Answers to an older question are dropped: they would undo what was ticked since. */
  let question = 0

  async function load() {
    state.value = 'loading'
    const [departments, entries] = await Promise.all([reqDepartmentList(), reqAccessAll()])
    if (departments.code === 0) positions.value = departments.data
    if (entries.code === 0) catalogue.value = entries.data
    state.value = departments.code === 0 && entries.code === 0 ? 'ready' : 'failed'
  }

  let shown: number | undefined
  async function getAccess() {
    const id = position.value?.id
    const asked = ++question
    // Nothing of the former position stays on the screen, where it could be saved for this one.
    if (id !== shown) start([])
    shown = id
    if (!id) return void (state.value = 'ready')
    state.value = 'loading'
    const reply = await reqAccess({ department_id: id })
    if (asked !== question) return
    state.value = reply.code === 0 ? 'ready' : 'failed'
    if (reply.code === 0) start(reply.data?.access ?? [])
  }

  /** The lists and the rights as they are now, unless they are being changed. */
  async function refresh() {
    if (operating.value) return
    await load()
    if (state.value === 'ready') await getAccess()
  }

  const busyEditing = () => {
    if (operating.value) toast('请先保存或取消当前操作')
    return operating.value
  }

  function selectDepartment(id: number) {
    if (id === position.value?.id && state.value === 'ready') return
    if (busyEditing()) return
    chosen.value[view.value] = id
    void getAccess()
  }

  /** The positions and the catalogue are here: without them there is nothing to choose. */
  const loaded = () => positions.value.length > 0 && catalogue.value.length > 0

  function switchView() {
    if (busyEditing()) return
    view.value = view.value === 'grid' ? 'list' : 'grid'
    if (loaded()) void getAccess()
  }

  function changePermission({ router }: AccessEntry) {
    const granted = currentPermission.value
    currentPermission.value = granted.includes(router) ? granted.filter((one) => one !== router) : [...granted, router]
  }

  const { save: savePermission, saving } = useSave(
    () =>
      reqAllocateAccess({
        department_id: position.value!.id,
        access: currentPermission.value,
        was: { access: oldPermission.value },
      }),
    { loaded: () => state.value === 'ready', done: getAccess },
  )

  return {
    positions,
    catalogue,
    view,
    position,
    currentPermission,
    state,
    operating,
    saving,
    refresh,
    selectDepartment,
    switchView,
    changePermission,
    savePermission,
    cancel: () => start(oldPermission.value),
    /** After a failure: the page's own lists first, then the rights. */
    retry: () => (loaded() ? getAccess() : load()),
  }
}
