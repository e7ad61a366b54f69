/** Something to tick, and what lies under it. */
export interface TreeItem {
  id: number | string
  /** Stands beside the box. */
  name: string
  /** What a change reports of it. */
  value: string | number
  checked?: boolean
  /** A heading: a name without a box. */
  hidden?: boolean
  /** Keeps its tick when another item is chosen in single mode. */
  disabled?: boolean
  child?: TreeItem[]
}

/** In single mode this item alone keeps its tick, and wherever else it stands in the tree it has the same. */
export function keepOnly(chosen: TreeItem, items: TreeItem[]) {
  for (const item of items) {
    if (String(item.id) === String(chosen.id)) item.checked = chosen.checked
    else if (!item.disabled) item.checked = false
    keepOnly(chosen, item.child ?? [])
  }
}
