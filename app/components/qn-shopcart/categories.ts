import type { CartDish } from '#app/utils/cart.ts'

export interface MenuItem extends CartDish {
  /** Its category */
  classification_id: number
}

interface Category {
  id: number
  name: string
}

/** The menu by category, keyed "type_" and the category's id. What belongs to no category is left out. */
export function transformeToJsonByCategories<I extends Pick<MenuItem, 'classification_id'>, C extends Category>(
  items: I[],
  categories: C[],
) {
  const menu: Record<string, { category: C; list: I[] }> = {}
  for (const category of categories) menu[`type_${category.id}`] = { category, list: [] }
  for (const item of items) if (item.classification_id) menu[`type_${item.classification_id}`]?.list.push(item)
  return menu
}
