import { ingredients, list, person, pictureAt } from '#app/components/screens/samples.ts'

/** A transfer as the lists show it */
export const transferAt = (index: number) => ({
  picture: pictureAt(index),
  facts: { 调拨原料: `${ingredients[index % ingredients.length]!.name} 2kg`, 申请人: person(index) },
})

/** What the lists are narrowed down by, besides their days */
export const transferFilter: [string, string[] | 'range'][] = [
  ['档口直拨', ['借入', '借出']],
  ['账单金额数值', 'range'],
  ['档口直拨', list(10, person)],
]
