import { dishKind, itemType, shelf, type DishKind, type ItemType, type Shelf } from '#contract/codes.ts'
import type { DishDetail, SideDish } from '#contract/dishes.ts'
import { toYuan } from '../money.ts'
import { firstFew, nameFrom } from '../names.ts'
import { may } from '../people/access.ts'
import { refuse, refuseChoice, refuseGone } from '../refusal.ts'
import type { StaffedShop } from '../shop.ts'
import { searchKeys } from './pinyin.ts'
import { couponsFor } from './promised.ts'
import { setStock, stockFrom, uncounted } from './stock.ts'

/** What a dish is until somebody says otherwise, and again once they take it back. Money is whole fen. */
const blank = {
  name: '',
  is_product: itemType.dish as ItemType,
  type: dishKind.other as DishKind,
  classification_id: 0,
  stall_id: null as number | null,
  selling_price: 0,
  vip_price: 0,
  gross_profit: null as number | null,
  unit: '份',
  by_weight: 0,
  minimum: 1,
  photo: '',
  discountable: 1 as 0 | 1,
  content: '',
  production_method: '',
}

const blankCard = {
  photo_w: '',
  photo_h: '',
  brand: '',
  heat: '',
  dish: '',
  cook_category: 0,
  flavor_type: 0,
  ingredient_type: 0,
  attachment: '',
  is_bundle: 0 as 0 | 1,
  no_addable: 0 as 0 | 1,
  extras: [] as { id: number; num: number }[],
}

type Given<Fields> = { [Field in keyof Fields]?: Fields[Field] | null }

/** What a form says of a dish: absent fields stay as they are, and null takes a value back. */
export interface Changes extends Given<typeof blank>, Given<typeof blankCard> {
  /** 1 tableware is reckoned by it from now on */
  is_base?: number | null
  stocks?: string
  /** The latest stock change that they have read */
  stock_change?: number
}

type Stored = typeof blank & {
  id: number
  stocks: number
  limited: 0 | 1
  stock_change: number
  is_show: Shelf
  pinyin: string
  abbr: string
  card: string
}

const find = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get<Stored>`select * from dishes where id = ${id} and store_id = ${staff.store_id} and removed = 0` ??
  refuseGone('菜品')

const cardOf = ({ card }: Stored): typeof blankCard => ({ ...blankCard, ...JSON.parse(card) })

/** The fields of `stored` with what is given of them. */
const merge = <Fields extends object>(stored: Fields, blank: Fields, changes: Given<Fields>) =>
  Object.fromEntries(
    Object.entries(blank).map(([name, empty]) => {
      const change = changes[name as keyof Fields]
      return [name, change === undefined ? stored[name as keyof Fields] : (change ?? empty)]
    }),
  ) as Fields

const kindWord = ({ is_product }: Pick<typeof blank, 'is_product'>) => (is_product ? '成品' : '菜品')

/** Adds a dish to the menu, or changes the one that `id` names: but never what kind of thing it is. */
export function saveDish(shop: StaffedShop, id: number, { is_base, stocks, stock_change, ...changes }: Changes) {
  const { sql, staff, now } = shop
  const stored = id ? find(shop, id) : undefined
  const dish = merge(stored ?? blank, blank, stored ? { ...changes, is_product: stored.is_product } : changes)
  const card = merge(stored ? cardOf(stored) : blankCard, blankCard, changes)
  card.extras = card.extras.filter((side) => side.id !== id)
  const name = nameFrom(dish.name, `${kindWord(dish)}名称`, 16)
  if (changes.selling_price === null || (!id && changes.selling_price === undefined)) refuse('请输入售价')
  if (dish.unit.trim().length > 16) refuse('规格最多16个字')
  if (!dish.by_weight && !Number.isInteger(dish.minimum)) refuse('单份的最小下单数量请填整数')
  ensureCategory(shop, dish, stored?.classification_id)
  ensureStation(shop, dish.stall_id)
  for (const side of changes.extras ?? []) if (!isOurs(shop, side.id)) refuseChoice('配菜')

  const left = stocks === undefined ? undefined : stockFrom(stocks)
  const saved =
    stored?.id ??
    sql.run`
      insert into dishes
        (store_id, classification_id, name, is_product, selling_price, vip_price, stocks, limited, create_time)
      values (${staff.store_id}, ${dish.classification_id}, ${name}, ${dish.is_product}, 0, 0, ${left ?? uncounted},
        ${Number(Boolean(left))}, ${now()})`.lastInsertRowid
  const { pinyin, abbr } = searchKeys(name)
  sql.run`
    update dishes set
      name = ${name}, pinyin = ${pinyin}, abbr = ${abbr}, type = ${dish.type},
      classification_id = ${dish.classification_id}, stall_id = ${dish.stall_id || null},
      selling_price = ${dish.selling_price}, vip_price = ${dish.vip_price}, gross_profit = ${dish.gross_profit},
      unit = ${dish.unit.trim() || blank.unit}, by_weight = ${dish.by_weight}, minimum = ${dish.minimum},
      photo = ${dish.photo}, discountable = ${dish.discountable}, content = ${dish.content},
      production_method = ${dish.production_method}, card = ${JSON.stringify(card)}
    where id = ${saved}`
  if (dish.is_product && is_base !== undefined) setBase(shop, saved, Boolean(is_base))
  if (stored && left !== undefined) setStock(shop, saved, left, stock_change)
}

/** Another category has to be one of the dish's own kind. */
function ensureCategory({ sql, staff }: StaffedShop, dish: typeof blank, before?: number) {
  const { is_product, classification_id: category } = dish
  if (category === before) return
  const word = kindWord(dish)
  if (!category) refuse(`请选择${word}分类`)
  const found = sql.get`
    select 1 from categories
    where id = ${category} and store_id = ${staff.store_id} and type = ${is_product} and removed = 0`
  if (!found) refuseChoice(`${word}分类`)
}

function ensureStation({ sql, staff }: StaffedShop, stall_id: number | null) {
  if (
    stall_id &&
    !sql.get`select 1 from stalls where id = ${stall_id} and store_id = ${staff.store_id} and removed = 0`
  )
    refuseChoice('档口')
}

const isOurs = ({ sql, staff }: StaffedShop, id: number) =>
  sql.get`select 1 from dishes where id = ${id} and store_id = ${staff.store_id} and removed = 0` !== undefined

/** A store has one at most: another one takes its place. */
function setBase({ sql, staff }: StaffedShop, id: number, isBase: boolean) {
  if (isBase) sql.run`update stores set base_id = ${id} where id = ${staff.store_id}`
  else sql.run`update stores set base_id = null where id = ${staff.store_id} and base_id = ${id}`
}

/** The finished good that tableware is reckoned by. */
export const baseItem = ({ sql, staff }: StaffedShop) =>
  sql.get<{ id: number; name: string }>`
    select dishes.id, dishes.name from stores join dishes on dishes.id = base_id where stores.id = ${staff.store_id}`

export function dishDetail(shop: StaffedShop, id: number): DishDetail & { brand: string } {
  const stored = find(shop, id)
  const { extras, ...card } = cardOf(stored)
  const { stall_id, selling_price, vip_price, gross_profit, is_product } = stored
  return {
    ...merge(stored, blank, {}),
    ...card,
    id,
    desc: { heat: card.heat, cooking: stored.production_method, dish: card.dish },
    stocks: stored.stocks,
    limited: stored.limited,
    stock_change: stored.stock_change,
    is_show: stored.is_show,
    pinyin: stored.pinyin,
    abbr: stored.abbr,
    stall_id: stall_id ?? 0,
    selling_price: toYuan(selling_price),
    price: toYuan(selling_price),
    vip_price: toYuan(vip_price),
    gross_profit: gross_profit === null || !may(shop, 'dish costs') ? '' : toYuan(gross_profit),
    // One that came with it no more could be deleted.
    extras: extras.filter(({ id }) => isOurs(shop, id)).map(({ id, num }) => ({ id, num, ...sideDish(shop, id) })),
    is_base: is_product && baseItem(shop)?.id === id ? 1 : 0,
  }
}

/** An item as its form would send all of it, but for what is left of it, and for costs that the asking person can't see. */
export function dishForm(shop: StaffedShop, id: number) {
  const { heat, dish, gross_profit, ...item } = dishDetail(shop, id)
  return {
    ...item,
    gross_profit: gross_profit === '' ? undefined : gross_profit,
    desc: { heat, dish },
    stocks: undefined,
    stock_change: undefined,
  }
}

const sideDish = ({ sql }: StaffedShop, id: number) =>
  sql.get<Pick<SideDish, 'name'>>`select name from dishes where id = ${id}`!

/** Takes a dish off the menu for good. Old orders, and banquets that have reserved it, keep it. */
export function removeDish(shop: StaffedShop, id: number) {
  const { name } = find(shop, id)
  const coupons = couponsFor(shop, { dish: id })
  if (coupons.length) refuse(`有优惠券（${firstFew(coupons)}）赠送${name}，不能删除`)
  const main = shop.sql.get<{ name: string }>`
    select dishes.name from dishes join json_each(card, '$.extras')
    where store_id = ${shop.staff.store_id} and removed = 0 and card ->> 'is_bundle' = 1 and value ->> 'id' = ${id}`
  if (main) refuse(`${name}是${main.name}的配菜，不能删除`)
  setBase(shop, id, false)
  shop.sql.run`update dishes set removed = 1, is_show = ${shelf.off} where id = ${id}`
}
