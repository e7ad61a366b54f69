import { computed, ref, shallowRef } from 'vue'

export interface SelectedDish {
  id: number | string
  /** The dish's name, "#" and its id, as pages show it */
  name: string
  num: number
}

export interface Choice {
  id: number | string
  name: string
}

type Held = Choice & { num?: number | string }

export const labelOf = ({ id, name }: Choice) => (name.endsWith(`#${id}`) ? name : `${name}#${id}`)

/**
 * The dishes ticked so far, in the order in which they came. Every change makes a new list,
 * so one that a page has been given stays as it was. `most` of each can be chosen; with `single`, one dish.
 */
export function dishSelection(most = Infinity, single = false) {
  const shown = ref(false)
  const entries = shallowRef(new Map<string, SelectedDish>())

  /** How many are wanted of each of these; 0 takes them out. */
  function setCount(dishes: Choice | Choice[], num: number) {
    const next = new Map(single ? [] : entries.value)
    for (const dish of [dishes].flat()) {
      const key = String(dish.id)
      if (num > 0) next.set(key, { id: next.get(key)?.id ?? dish.id, name: labelOf(dish), num: Math.min(num, most) })
      else next.delete(key)
    }
    entries.value = next
  }

  return {
    shown,
    selected: computed(() => [...entries.value.values()]),
    has: ({ id }: Choice) => entries.value.has(String(id)),
    setCount,

    /** Shows the picker with what the page already holds; without it, with what was ticked last. */
    open(held?: Held | Held[] | null) {
      if (held !== undefined) entries.value = new Map()
      for (const dish of [held ?? []].flat()) setCount(dish, Number(dish.num ?? 1))
      shown.value = true
    },
  }
}

export type DishSelection = ReturnType<typeof dishSelection>
