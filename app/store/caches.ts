import { computed, shallowRef, watch, type ShallowRef } from 'vue'
import type { AccessEntry } from '#contract/access.ts'
import type { Category, Dish, Stall } from '#contract/kitchen.ts'
import type { ApiReply } from '#contract/reply.ts'
import type { UserInfo } from '#contract/session.ts'
import { reqAccessAddress } from '../api/access.ts'
import { reqCategoryList, reqDishesListAll, reqStallsListEmployee } from '../api/kitchen.ts'
import { read, write } from '../bridge/storage.ts'

/**
 * Lists that many pages read and that seldom change: taken from memory, else from storage, else from the server.
 * Each store has its own, and a new session starts without those of the last one.
 */
export function cacheState(userInfo: ShallowRef<Partial<UserInfo>>) {
  const cachedNavTabs = shallowRef<AccessEntry[]>([])
  const cachedOptPermission = shallowRef<AccessEntry[]>([])
  /** What the workbench offers; nothing until the server has said it. */
  const cachedTiles = shallowRef<AccessEntry[]>()

  function cachedList<Row>(name: string, fetch: () => Promise<ApiReply<Row[]>>) {
    const rows = shallowRef<Row[]>([])
    const key = () => `__cache_${name}_${userInfo.value.store_id ?? ''}` as const
    let fetching: Promise<boolean> | undefined

    /** Always asks the server; when that fails, the list stays as it was. Tells whether the server answered. */
    async function save() {
      const { token } = userInfo.value
      const reply = await fetch()
      if (reply.code === 0 && token === userInfo.value.token) {
        rows.value = reply.data
        // A page that waits for a long list is drawn first.
        setTimeout(write, 300, key(), reply.data)
      }
      return reply.code === 0
    }
    async function get() {
      if (rows.value.length) return rows.value
      const stored = read(key()) as Row[] | undefined
      if (stored?.length) return (rows.value = stored)
      fetching ??= save().finally(() => (fetching = undefined))
      await fetching
      return rows.value
    }
    return { rows, save, get }
  }

  const access = cachedList('cachedAccess', reqAccessAddress)
  const stalls = cachedList<Stall>('cachedStalls', reqStallsListEmployee)
  const categories = cachedList<Category>('cachedDishesCategories', reqCategoryList)
  const dishes = cachedList<Dish>('cachedDishes', () => reqDishesListAll({ all: 1 }))

  watch(
    () => userInfo.value.token,
    () => {
      for (const { rows } of [access, stalls, categories, dishes]) rows.value = []
      cachedNavTabs.value = []
      cachedOptPermission.value = []
      cachedTiles.value = undefined
    },
    { flush: 'sync' },
  )

  return {
    cachedAccess: access.rows,
    getAccess: access.get,
    saveAccess: access.save,
    cachedStalls: stalls.rows,
    getStalls: stalls.get,
    saveStalls: stalls.save,
    cachedDishesCategories: categories.rows,
    getDishesCategories: categories.get,
    saveDishesCategories: categories.save,
    cachedDishes: dishes.rows,
    getDishes: dishes.get,
    saveDishes: dishes.save,
    cachedNavTabs,
    cachedOptPermission,
    cachedTiles,
    setCachedNavTabs: (tabs: AccessEntry[]) => void (cachedNavTabs.value = tabs),
    setCachedOptPermission: (operations: AccessEntry[]) => void (cachedOptPermission.value = operations),
    setCachedTiles: (tiles: AccessEntry[]) => void (cachedTiles.value = tiles),
    /** The operation right whose key contains this one, if the user has it. */
    hasPermission: computed(
      () => (key: string) =>
        cachedOptPermission.value.find(({ is_button, router }) => Number(is_button) === 1 && router.includes(key)),
    ),
  }
}
