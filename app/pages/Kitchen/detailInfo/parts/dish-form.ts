/*
 * Holds the state of the form for a dish or a finished good, describes its rows and shapes what is
 * sent. `useDishForm` starts from the blank values, or from a stored item once there is one, and
 * keeps the unit in step with the way of selling. `useDishRows` reads that same form, so switching
 * an option or the kind changes which rows show. On saving, `toBody` turns the switches into
 * numbers and gathers the cooking notes under `desc`.
 */
import { computed, watch } from 'vue'
import { dishKind, dishKindLabels, itemType, type DishKind, type ItemType } from '#contract/codes.ts'
import type { DishDetail } from '#contract/dishes.ts'
import { reqGetDishesAttr, reqGetdishesBase } from '#app/api/dishes.ts'
import { reqCategoryList, reqStallsListEmployee } from '#app/api/kitchen.ts'
import type { SelectedDish } from '#app/components/business/dish-picker/selection.ts'
import type { FormRow } from '#app/components/qn-form/form.ts'
import { useForm } from '#app/composables/form.ts'
import { pick, useRecord, type Loading } from '#app/composables/record.ts'

/**
 * These keys decide what the form holds. The unit has to fit `by_weight`: 0 goes with the first of
 * `usualUnits`, 1 with the second.
 */
const blank = {
  name: '',
  photo: '',
  photo_w: '',
  photo_h: '',
  selling_price: '',
  vip_price: '',
  unit: '份',
  by_weight: 0,
  minimum: '1',
  stall_id: 0,
  is_bundle: false,
  extras: [] as SelectedDish[],
  no_addable: false,
  type: dishKind.other as DishKind,
  cook_category: 0,
  flavor_type: 0,
  ingredient_type: 0,
  classification_id: 0,
  discountable: 1,
  attachment: '',
  is_base: false,
  gross_profit: '',
  heat: '',
  production_method: '',
  dish: '',
  content: '',
}

/** By how an item is sold */
const usualUnits = ['份', '斤']

export function useDishForm(dish?: Loading<DishDetail>) {
  // The spread copies `blank` one level deep, so `extras` gets an array of its own; otherwise new
  // forms would share one list of sides. A stored member price of 0 becomes an empty field.
  const form = useForm({ ...blank, extras: [] as SelectedDish[] }, dish, (dish) => ({
    ...dish,
    vip_price: dish.vip_price || '',
  }))
  // Whoever wrote another unit meant it.
  watch(
    () => form.by_weight,
    (kind) => {
      const stored = dish?.data.value
      // A unit outside `usualUnits`, such as '盘', is left alone. Otherwise a new item that goes
      // from 0 to 1 turns from '份' to '斤', and back again. An item stored with 1 and '份' keeps '份'
      // when `by_weight` becomes 1, because its stored unit wins for its stored way of selling.
      if (usualUnits.includes(form.unit)) form.unit = stored?.by_weight === kind ? stored.unit : usualUnits[kind]!
    },
  )
  return form
}
/**
 * Inferred from the form itself. A field added to `blank` is also sent, since `toBody` passes on
 * whatever it doesn't take out by name.
 */
export type DishForm = ReturnType<typeof useDishForm>

/** Where there is no category of this kind yet: the editor adds one of it. */
export const noCategories = (kind: ItemType) => ({
  text: kind === itemType.product ? '请先添加成品类的类别' : '请先添加类别',
  page: `/pages/schedule/ordering/kitchenEdit?type=${kind}`,
})

/** The rows of a form for a dish or a finished good, in the order of its cards. One that is stored has its number. */
export function useDishRows(form: DishForm, kind: () => ItemType, id?: string) {
  const stalls = useRecord(() => reqStallsListEmployee())
  const categories = useRecord(() => reqCategoryList())
  const attributes = useRecord(() => reqGetDishesAttr())
  const base = useRecord(() => reqGetdishesBase())
  // The attributes come grouped under 1, 2 and 3, and a group that is missing gives an empty list.
  // Their `attr_name` is handed on as `name`: `{ id: 4, attr_name: '辣' }` becomes `{ id: 4, name:
  // '辣' }`.
  const attribute = (group: 1 | 2 | 3) =>
    pick(attributes, (groups) => (groups[group] ?? []).map(({ id, attr_name }) => ({ id, name: attr_name })))

  const main = computed((): FormRow<DishForm>[] => {
    // `kind` is called inside the computed, so the rows follow when it changes. A value read once
    // outside would leave the categories and labels of the old kind.
    const isProduct = kind() === itemType.product
    const word = isProduct ? '成品' : '菜品'
    // The array has all 18 rows each time, and `hide` marks those that don't apply. Without sides
    // from other stalls, a dish shows 14 and a finished good 11. Hiding a row leaves its value in
    // the form as it was. For `except`, the id '12' becomes 12, and a new item, which has none,
    // gives `undefined` instead of NaN.
    return [
      { type: 'amount', name: 'selling_price', label: '售价', required: true },
      { type: 'amount', name: 'vip_price', label: '会员价' },
      {
        type: 'action',
        name: 'classification_id',
        label: `${word}分类`,
        required: true,
        list: pick(categories, (all) => all.filter(({ type }) => type === kind())),
        without: noCategories(kind()),
      },
      {
        type: 'action',
        name: 'stall_id',
        label: '档口',
        list: stalls,
        without: { text: '请先添加档口', page: '/pages/schedule/ordering/edit_oriding' },
      },
      { type: 'input', name: 'unit', label: '规格', maxLength: 16 },
      { type: 'action', name: 'by_weight', label: '计费方式', list: { 0: '单份', 1: '称重' } },
      { type: 'amount', name: 'minimum', label: '最小下单数量' },
      { type: 'switch', name: 'is_bundle', label: '是否有其他档口配菜' },
      {
        type: 'dish',
        name: 'extras',
        label: '选择配菜',
        placeholder: '请选择配菜',
        except: Number(id) || undefined,
        hide: !form.is_bundle,
      },
      { type: 'switch', name: 'no_addable', label: '是否允许单点', hide: !form.is_bundle },
      { type: 'action', name: 'type', label: '菜品类型', list: dishKindLabels, hide: isProduct },
      { type: 'action', name: 'cook_category', label: '烹调技法归类', list: attribute(1), hide: isProduct },
      { type: 'action', name: 'flavor_type', label: '味型', list: attribute(2), hide: isProduct },
      { type: 'action', name: 'ingredient_type', label: '质材', list: attribute(3), hide: isProduct },
      {
        type: 'action',
        name: 'discountable',
        label: '是否允许打折',
        list: { 0: '不可打折', 1: '允许打折' },
        hide: isProduct,
      },
      { type: 'input', name: 'attachment', label: '附带物品' },
      { type: 'switch', name: 'is_base', label: '修改为当前餐具类型为依据', hide: !isProduct },
      { type: 'method', label: '当前依据', value: base.data.value?.name || '无', hide: !isProduct },
    ]
  })
  return { main }
}

/** What is sent of a form. What is left of an item, and whether it is on sale, is changed elsewhere. */
export const toBody = ({ heat, dish, extras, ...form }: DishForm) => ({
  ...form,
  is_bundle: Number(form.is_bundle),
  no_addable: Number(form.no_addable),
  is_base: Number(form.is_base),
  extras: extras.map(({ id, num }) => ({ id, num })),
  desc: { heat, cooking: form.production_method, dish },
})
