import type { Dish } from '#contract/kitchen.ts'
import { memberPrice } from '#contract/rules/prices.ts'

/** What the rules of the cart need to know of a dish. */
export interface Orderable {
  /** 1 sold by weight, with two decimals */
  by_weight: number
  /** Least quantity of an order */
  minimum: number
  /** Quantity left */
  stocks: number
  /** 0 nobody has counted that: there is enough until somebody says that there is none */
  limited: number
}

/** Guests of a later day eat what is there then: only what stands in the store already can run out for them. */
export const forLater = <Dish extends Orderable & { is_product: number }>(dish: Dish): Dish =>
  dish.is_product ? dish : { ...dish, stocks: 100, limited: 0 }

export const isShort = ({ stocks, limited, minimum }: Orderable) => stocks <= 0 || (!!limited && stocks < minimum)

/** Nothing when the stock does not hold it */
export const held = ({ stocks, limited }: Orderable, quantity: number) =>
  (limited ? quantity <= stocks : stocks > 0) ? quantity : undefined

/** One more; nothing when the stock does not hold it. The first of a dish is the least that can be ordered. */
export function stepUp(dish: Orderable, quantity: number) {
  if (quantity > 0) return held(dish, quantity + 1)
  return held(dish, dish.by_weight ? 1 : Math.max(1, dish.minimum))
}

/** One less; below the least quantity, and with anything weighed, that is none. */
export const stepDown = (dish: Orderable, quantity: number) =>
  dish.by_weight || quantity <= dish.minimum ? 0 : Math.max(0, quantity - 1)

/** A typed weight, with two decimals; none for an empty field, and NaN for what is no weight. */
export function weigh(typed: string) {
  const weight = Number(typed)
  return weight >= 0 ? Math.round(weight * 100) / 100 : NaN
}

/** What the cart shows of a dish. */
export interface CartDish extends Orderable {
  id: number
  name: string
  photo?: string
  unit?: string
  price?: number
  vip_price?: number
}

/** What its price is for: a portion, or what is weighed. */
export const unitOf = ({ by_weight, unit }: { by_weight: number; unit?: string }) => (by_weight && unit) || '份'

type Priced = Pick<Dish, 'id' | 'name' | 'price' | 'vip_price' | 'unit' | 'by_weight'>

/** Whether the menu still has a dish as it was chosen: what has changed is for the guests to choose anew. */
export function isOffered(chosen: Priced, menu: Priced[]) {
  const dish = menu.find(({ id }) => id === chosen.id)
  const costs = ({ price, vip_price }: Priced) => memberPrice(price, vip_price)
  return (
    dish?.name === chosen.name &&
    dish.price === chosen.price &&
    costs(dish) === costs(chosen) &&
    dish.unit === chosen.unit &&
    dish.by_weight === chosen.by_weight
  )
}

/** A cart as the store keeps it: dish id to the dish with its quantity. */
export type Cart<Dish> = Record<string, Dish & { list_num: number }>

/** A line never stays in the cart without a quantity. */
export function setQuantity<Dish extends { id: number }>(cart: Cart<Dish>, dish: Dish, quantity: number) {
  if (quantity > 0) cart[dish.id] = { ...dish, list_num: quantity }
  else delete cart[dish.id]
}
