import { z } from 'zod'
import { dishKind, itemType, shelf, type Shelf } from './codes.ts'
import type { Dish } from './kitchen.ts'
import type { PagedList } from './reply.ts'
import { body, clearable, codeOf, day, id, list, oneOf, paging, quantity, record, text, yuan } from './schema.ts'

/** A dish that comes with another one. */
export interface SideDish {
  id: number
  name: string
  num: number
}

/** All that the page of a dish tells, and its form asks for. */
export interface DishDetail extends Dish {
  photo_w: string
  photo_h: string
  /** Calories, as typed */
  heat: string
  /** 荤菜 or 素菜 */
  dish: string
  /** The same together, with how it is cooked */
  desc: { heat: string; cooking: string; dish: string }
  discountable: 0 | 1
  /** Attributes; 0 for none */
  cook_category: number
  flavor_type: number
  ingredient_type: number
  /** What comes with it */
  attachment: string
  /** 1 with side dishes of other stations */
  is_bundle: 0 | 1
  extras: SideDish[]
  no_addable: 0 | 1
  /** 1 the finished good that tableware is reckoned by */
  is_base: 0 | 1
  /** Estimated cost; empty if nobody did */
  gross_profit: number | ''
}

interface DishAttribute {
  id: number
  attr_name: string
}

/** 1 cooking techniques, 2 flavours, 3 ingredients */
export type DishAttributes = Record<1 | 2 | 3, DishAttribute[]>

/** One time that a dish was sold. */
export interface DishSale {
  id: number
  order_sn: string
  table_name: string
  create_time: number
  /** 1 at the member price */
  is_vip: 0 | 1
  all_vip_price: number
  dishes_all_unit_price: number
  dishes_number: number
  dishes_unit: string
  stall_name: string
}

/** Who put it on the shelf or took it off, and why. */
export interface ShelfChange {
  id: number
  status: Shelf
  create_time: number
  employee_name: string
  remark: string
}

/** From the first day to the last; an empty text leaves that end open. */
const days = { start: day.default(''), end: day.default('') }

export const shelfChange = { type: codeOf(shelf), remark: text.default('') }

export const dishes = {
  'kitchen/dishes/view/': body({ id }).gives<DishDetail>(),
  /** Adds a dish, or changes what is given of the one that `id` names. */
  'kitchen/dishes/handle/': record({
    id: id.default(0),
    is_product: clearable(codeOf(itemType)),
    name: text.optional().describe('名称'),
    type: clearable(codeOf(dishKind)).describe('菜品类型'),
    photo: text.optional().describe('照片'),
    photo_w: text.optional().describe('照片'),
    photo_h: text.optional().describe('照片'),
    classification_id: clearable(id).describe('分类'),
    stall_id: clearable(id).describe('档口'),
    selling_price: clearable(yuan).describe('售价'),
    vip_price: clearable(yuan).describe('会员价'),
    gross_profit: clearable(yuan).describe('估测成本'),
    unit: text.optional().describe('规格'),
    by_weight: clearable(oneOf(0, 1)).describe('计费方式'),
    minimum: clearable(quantity).describe('最小下单数量'),
    stocks: text.optional(),
    discountable: clearable(oneOf(0, 1)).describe('是否允许打折'),
    content: text.optional().describe('介绍'),
    production_method: text.optional().describe('烹饪方式'),
    desc: z.object({ heat: text, dish: text }).partial().default({}).describe('热量和荤素'),
    cook_category: clearable(id).describe('烹调技法归类'),
    flavor_type: clearable(id).describe('味型'),
    ingredient_type: clearable(id).describe('质材'),
    attachment: text.optional().describe('附带物品'),
    is_bundle: clearable(oneOf(0, 1)).describe('是否有其他档口配菜'),
    no_addable: clearable(oneOf(0, 1)).describe('是否允许单点'),
    extras: list(z.object({ id, num: quantity }))
      .optional()
      .describe('配菜'),
    is_base: clearable(oneOf(0, 1)).describe('餐具依据'),
  }).gives<''>(),
  'kitchen/dishes/del/': body({ id }).gives<''>(),
  /** Puts one or many on the shelf or takes them off. */
  'kitchen/dishes/update/': body({ id: z.union([id, list(id)]), ...shelfChange }).gives<string>(),
  'kitchen/dishes/attr/': body({}).gives<DishAttributes>(),
  'kitchen/dishes/getbase/': body({}).gives<{ name: string }>(),
  'kitchen/dishes/logs/': body({ ...paging, ...days, id }).gives<PagedList<DishSale>>(),
  'kitchen/dishes/statuslog/': body({
    ...paging,
    ...days,
    id,
    status: clearable(codeOf(shelf)),
  }).gives<PagedList<ShelfChange>>(),
}
