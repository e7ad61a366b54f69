import type { CodeOf, Labels } from './types.ts'

/** What is urged, called up and listed together. */
export const dishKind = { other: 0, hot: 1, cold: 2, staple: 3 } as const
export type DishKind = CodeOf<typeof dishKind>
export const dishKindLabels: Labels<DishKind> = { 1: '热菜', 2: '凉菜', 3: '主食', 0: '其他' }

/** What the menu offers: what the kitchen makes, and finished goods. */
export const itemType = { dish: 0, product: 1 } as const
export type ItemType = CodeOf<typeof itemType>

/** Whether a dish, a coupon or an activity is on offer. What was sold or granted stays valid. */
export const shelf = { on: 0, off: 1 } as const
export type Shelf = CodeOf<typeof shelf>
