/*
 * Loads a dish or finished good together with the lists its ids point into, and turns it into
 * label and text pairs for reading. The pairs come from tables of rows, one table for each kind,
 * built from shared groups. `pairsOf` picks the table, drops rows whose condition fails and works
 * out the text of the rest from the loaded item.
 */
import { dishKindLabels, itemType, type ItemType } from '#contract/codes.ts'
import type { DishDetail } from '#contract/dishes.ts'
import { reqDishesDetails, reqGetDishesAttr } from '#app/api/dishes.ts'
import { reqCategoryList, reqStallsListEmployee } from '#app/api/kitchen.ts'
import { together } from '#app/composables/record.ts'
import { yuan } from '#app/utils/money.ts'

/** A dish, with the lists that its numbers lead to. */
export const loadItem = (id: string) =>
  together({
    dish: reqDishesDetails({ id }),
    stalls: reqStallsListEmployee(),
    categories: reqCategoryList(),
    attributes: reqGetDishesAttr(),
  })
/**
 * The data of a successful reply alone, so whoever calls `pairsOf` has to check for `code` 0
 * first.
 */
export type Item = Extract<Awaited<ReturnType<typeof loadItem>>, { code: 0 }>['data']

const none = '无'
/**
 * Stalls and categories are found by `name`, attributes by `attr_name`. An id that isn't in the
 * list, or an entry with neither, reads '无'.
 */
const nameIn = (list: { id: number; name?: string; attr_name?: string }[], id: number) => {
  const found = list.find((one) => one.id === id)
  return found?.name ?? found?.attr_name ?? none
}
const yesOrNo = (value: number) => (value === 1 ? '是' : '否')
const billing: Record<number, string> = { 0: '单份', 1: '称重' }

/**
 * The third part is a condition on the dish; a row without one is always told.
 */
type Row = [label: string, valueOf: (item: Item) => string | number, when?: (dish: DishDetail) => boolean]
const isBundle = ({ is_bundle }: DishDetail) => is_bundle === 1

/**
 * A member price of 0 reads '无', while a selling price of 0 is still shown as an amount. An
 * unknown `by_weight` gives an empty text.
 */
const price: Row[] = [
  ['售价', ({ dish }) => yuan(dish.selling_price)],
  ['会员价', ({ dish }) => (dish.vip_price ? yuan(dish.vip_price) : none)],
  ['规格', ({ dish }) => dish.unit],
  ['计费方式', ({ dish }) => billing[dish.by_weight] ?? ''],
  ['最小下单数量', ({ dish }) => dish.minimum],
  ['档口', ({ dish, stalls }) => nameIn(stalls, dish.stall_id)],
]
/**
 * Each side takes a line of its own, such as '米饭 * 2'. An empty list joins to an empty text and so
 * reads '无'.
 */
const sides: Row[] = [
  ['是否有其他档口配菜', ({ dish }) => yesOrNo(dish.is_bundle)],
  ['配菜', ({ dish }) => dish.extras.map(({ name, num }) => `${name} * ${num}`).join('\n') || none, isBundle],
  ['是否允许单点', ({ dish }) => yesOrNo(dish.no_addable), isBundle],
  ['附带物品', ({ dish }) => dish.attachment || none],
]
/**
 * Both kinds look up their category in the same way and differ in the label alone.
 */
const category = ({ dish, categories }: Item) => nameIn(categories, dish.classification_id)

/** What is told of each kind, from top to bottom. */
const rows: Record<ItemType, Row[]> = {
  [itemType.dish]: [
    ...price,
    ['菜品类型', ({ dish }) => dishKindLabels[dish.type]],
    ['菜品分类', category],
    ['烹调技法归类', ({ dish, attributes }) => nameIn(attributes[1], dish.cook_category)],
    ['味型', ({ dish, attributes }) => nameIn(attributes[2], dish.flavor_type)],
    ['质材', ({ dish, attributes }) => nameIn(attributes[3], dish.ingredient_type)],
    ['是否允许打折', ({ dish }) => (dish.discountable === 1 ? '允许打折' : '不允许打折')],
    ...sides,
  ],
  [itemType.product]: [
    ...price,
    ['成品分类', category],
    ['当前餐具类型为依据', ({ dish }) => yesOrNo(dish.is_base)],
    ...sides,
  ],
}

/**
 * Labels become the keys, so they must differ within a kind: a repeated one would overwrite the
 * earlier value. The keys keep the order of the table. Conditions are checked before any value is
 * worked out.
 */
export const pairsOf = (kind: ItemType, item: Item) =>
  Object.fromEntries(
    rows[kind].filter(([, , when]) => !when || when(item.dish)).map(([label, valueOf]) => [label, valueOf(item)]),
  )
