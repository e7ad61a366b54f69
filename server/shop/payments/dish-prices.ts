import { paymentType, type PayType } from '#contract/codes.ts'
import type { Portions } from '../members/coupon-rules.ts'

/** A dish of a meal, at its ordinary price and at that for members. */
export interface ChargedLine {
  id: number
  dish_id: number
  class_id: number
  quantity: number
  by_weight: number
  /** 0 no percentage and no amount off the bill is taken of it */
  discountable: 0 | 1
  amount: number
  vip_amount: number
  /** Of one, and how many there are, in hundredths */
  price: number
  vip_price: number
  hundredths: number
  /** Once it is paid: 1 at the member price, 0 at the ordinary one */
  vip: 0 | 1 | null
  /** Where guests pay first: the payment that it was a part of; 0 none yet */
  round: number
}

export interface Meal {
  lines: ChargedLine[]
  /** All of them at ordinary prices */
  gross: number
  payType: PayType
  /** How much of what is unpaid the balance would pay: the rest was paid otherwise, at prices for everybody */
  part: number
  member_id: number | null
  /** 1 the store gives member prices to every member, and not only to those who pay with stored value */
  forAllMembers: number
  /** 1 member prices and coupons go together */
  combines: number
  /** Coupons may take so much off together before a manager is asked, and so much since one agreed */
  consent_sum: number
  coupons_agreed: number
  /** 1 checked out: what was granted is kept as a sum … */
  settled: number
  /** … which is worked out again once a dish has left */
  afresh: boolean
}

/** A line at the price that it is charged, and what discounts have left of that. */
export interface PricedLine extends ChargedLine, Portions {
  cost: number
  left: number
  /** At the price for members */
  cheaper: boolean
}

/** `rate`: what an earlier recharge left of prices, in hundredths of a percent; 0 where that doesn't count. */
export type PricedMeal = Meal & { rate: number; /** Coupons wait for a manager */ waits?: boolean }

/**
 * Members pay the menu's prices for them. What is still to be paid may have others as well, where the balance pays:
 * those that an earlier recharge left. Prices of the balance count for the part that it pays.
 */
export function pricesOf(meal: Meal, rate = 0): [PricedMeal, ...PricedMeal[]] {
  const { forAllMembers, payType, part } = meal
  const at = (rate: number, memberPrice: (line: ChargedLine) => number): PricedMeal => {
    const lines = meal.lines.map((line) => (line.vip === null ? atMemberPrice(line, memberPrice(line)) : line))
    return { ...meal, lines, rate }
  }
  const partly = (usual: number, price: number) => usual - Math.round((usual - price) * part)
  const menu =
    forAllMembers || part === 1 ? { ...meal, rate: 0 } : at(0, ({ price, vip_price }) => partly(price, vip_price))
  if (!rate || (forAllMembers && payType !== paymentType.balance)) return [menu]
  const left = (line: ChargedLine) => partly(forAllMembers ? line.vip_price : line.price, priceAt(line, rate))
  return [menu, at(rate, left)]
}

const atMemberPrice = (line: ChargedLine, vip_price: number): ChargedLine => ({
  ...line,
  vip_price,
  vip_amount: Math.round((vip_price * line.hundredths) / 100),
})

const priceAt = ({ discountable, price }: ChargedLine, rate: number) =>
  discountable ? Math.round((price * rate) / 10_000) : price

export function priced(line: ChargedLine, vip: boolean): PricedLine {
  const cheaper = line.vip === null ? vip : line.vip === 1
  const cost = cheaper ? line.vip_amount : line.amount
  const portions = line.by_weight ? 1 : line.quantity
  return { ...line, cheaper, cost, left: cost, portions, portion: Math.round(cost / Math.max(1, portions)) }
}

/** Paid at them, dishes keep the name of their prices too. */
export const priceName = (lines: PricedLine[], rate: number, current: number) =>
  rate &&
  lines.every((line) => (line.vip === null ? current : line.vip === 0 || line.vip_price === priceAt(line, rate)))
    ? `储值${rate / 1000}折`
    : '会员价'
