/*
 * Checks the grouping of menu items by category, including a category that stays empty and an item
 * that is listed twice.
 */
import { expect, test } from 'vitest'
import { transformeToJsonByCategories } from './categories.ts'

test('items stand under their category; those of none, or of an unknown one, are left out', () => {
  const categories = [
    { id: 7, name: '热菜' },
    { id: 2, name: '凉菜' },
    { id: 3, name: '酒水' },
  ]
  // Category 9 isn't in the list and 0 means none, so `lost` and `loose` must vanish without an
  // error.
  const [duck, tofu, lost, loose] = [2, 7, 9, 0].map((classification_id) => ({ classification_id }))
  expect(transformeToJsonByCategories([duck!, tofu!, lost!, loose!, duck!], categories)).toEqual({
    type_7: { category: categories[0], list: [tofu] },
    type_2: { category: categories[1], list: [duck, duck] },
    type_3: { category: categories[2], list: [] },
  })
})
