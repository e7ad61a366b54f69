import { computed, ref, shallowRef } from 'vue'
import { shelf, type ItemType } from '#contract/codes.ts'
import type { Dish } from '#contract/kitchen.ts'
import { reqKitchenUpdate } from '#app/api/dishes.ts'
import { reqDishesList } from '#app/api/kitchen.ts'
import { confirm } from '#app/bridge/dialogs.ts'
import { paginationMixins } from '#app/composables/pagination.ts'
import { useSave } from '#app/composables/saving.ts'
import { useStore } from '#app/store/index.ts'
import { toast } from '#app/utils/toast.ts'

interface Options {
  /** Without it dishes and finished goods come together. */
  is_product?: ItemType
  /** Says that a search has found nothing; without it a search is silent. */
  nothing?: string
}

/** What the store could sell, searched by name, and many at once put on the shelf or taken off. */
export function useCatalogue({ is_product, nothing }: Options = {}) {
  const store = useStore()
  const key = ref('')
  const dishes = paginationMixins((paging) => reqDishesList({ key: key.value, ...paging, is_product }))
  /** Unknown until the first answer */
  const count = computed(() => (['there', 'empty'].includes(dishes.rows.state.value) ? dishes.total.value : ''))

  const choosing = ref(false)
  const chosen = shallowRef<Dish[]>([])
  /** What can be done with those that are ticked */
  const action = computed(() => (chosen.value[0]?.is_show === shelf.off ? '上架' : '下架'))

  function release() {
    choosing.value = false
    chosen.value = []
  }

  let searches = 0
  /** What was ticked may not be in sight any more: a search lets go of it. */
  async function search(text: string) {
    const search = ++searches
    key.value = text
    release()
    await dishes.resetScrollData()
    if (!nothing || search !== searches) return
    const { state } = dishes.rows
    if (state.value === 'there') toast('搜索成功', { icon: 'success' })
    else if (state.value === 'empty') toast(nothing)
  }

  const { save: change, saving } = useSave(
    () => {
      const type = action.value === '上架' ? shelf.on : shelf.off
      return reqKitchenUpdate({ id: chosen.value.map(({ id }) => id), type, remark: '' })
    },
    {
      ask: () => confirm(`是否要${action.value}选中商品`, { title: '确认' }),
      about: () => chosen.value,
      done(_, changed) {
        // What was ticked since then waits for its turn.
        chosen.value = chosen.value.filter((dish) => !changed.includes(dish))
        choosing.value = chosen.value.length > 0
        void dishes.resetScrollData()
        void store.saveDishes()
      },
    },
  )

  return { dishes, count, search, choosing, chosen, action, release, change, saving }
}

export type Catalogue = ReturnType<typeof useCatalogue>
