import { itemType, shelf, type DishKind, type ItemType, type SalaryModel, type Shelf } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, codeOf, flag, id, paging, record, text } from './schema.ts'

/** A dish or a finished good of the menu. */
export interface Dish {
  id: number
  name: string
  is_product: ItemType
  type: DishKind
  /** Its category */
  classification_id: number
  /** The station that makes it */
  stall_id: number
  selling_price: number
  vip_price: number
  /** What the cart charges for one */
  price: number
  unit: string
  /** 1 sold by weight, with two decimals */
  by_weight: number
  /** Least quantity of an order */
  minimum: number
  /** Quantity left */
  stocks: number
  /** 0 nobody counts them: it runs out only when `stocks` says 0 */
  limited: 0 | 1
  /** Number of the latest stock change: whoever says what is left has read that one */
  stock_change: number
  is_show: Shelf
  photo: string
  content: string
  production_method: string
  /** Portions sold so far. This and the bonus are told by pages of the list, to those who may know what dishes cost */
  volume?: number
  /** What a portion has lately brought to the kitchen's people, in yuan */
  bonus?: number
  /** Only finished goods have one */
  sn?: string
  pinyin: string
  /** Initials of the pinyin */
  abbr: string
}

export interface Category {
  id: number
  name: string
  type: ItemType
  store_id: number
  is_show: number
  /** Order of the menu's sections */
  sort: number
}

/** A station of the kitchen, "档口". */
export interface Stall {
  id: number
  name: string
  store_id: number
  /** Whether its people have a base pay */
  salary_model: SalaryModel
}

export const kitchen = {
  'stalls/index/': body({}).gives<Stall[]>(),
  'dishes/category/': body({}).gives<Category[]>(),
  'kitchen/category/index/': body({ ...paging, type: codeOf(itemType).optional() }).gives<PagedList<Category>>(),
  /** Adds a category, or changes the one that `id` names. It belongs to the store of the session. */
  'kitchen/category/handle/': record({
    id: id.default(0),
    name: text.default('').describe('名称'),
    store_id: id.default(0),
    type: codeOf(itemType).default(0).describe('品类'),
  }).gives<string>(),
  'kitchen/category/del/': body({ id }).gives<''>(),

  /** With `nopage` the list itself. */
  'kitchen/dishes/index/': body({
    ...paging,
    key: text.default(''),
    /** A category; an empty text for all */
    class_id: text.default(''),
    is_product: codeOf(itemType).optional(),
    /** 0 only what is on sale, 1 only what is off the shelf */
    is_show: codeOf(shelf).optional(),
  }).gives<PagedList<Dish> | Dish[]>(),
  'dishes/index/': body({ all: flag.default(true), key: text.default('') }).gives<Dish[]>(),
}
