import { computed, shallowRef } from 'vue'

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

export const labelOf = ({ id, name }: Choice) => (name.endsWith(`#${id}`) ? name : `${name}#${id}`)

/**
 * The dishes ticked so far, in the order in which they came. Every change makes a new list,
 * so one that a page has been given stays as it was.
 */
export function dishSelection() {
  const entries = shallowRef(new Map<string, SelectedDish>())

  /** How many are wanted of each of these; 0 takes them out. */
  function setCount(dishes: Choice | Choice[], num: number) {
    const next = new Map(entries.value)
    for (const dish of [dishes].flat()) {
      const key = String(dish.id)
      if (num > 0) next.set(key, { id: next.get(key)?.id ?? dish.id, name: labelOf(dish), num })
      else next.delete(key)
    }
    entries.value = next
  }

  return {
    selected: computed(() => [...entries.value.values()]),
    has: ({ id }: Choice) => entries.value.has(String(id)),
    setCount,

    /** Starts from what the page already holds; without it, from where it was left. */
    start(held?: (Choice & { num?: number | string })[]) {
      if (!held) return
      entries.value = new Map()
      for (const dish of held) setCount(dish, Number(dish.num ?? 1))
    },
  }
}

export type DishSelection = ReturnType<typeof dishSelection>
