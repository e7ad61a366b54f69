import { couponType, paymentType, type CouponType, type PayType } from '#contract/codes.ts'
import { balanceOf } from '../members/balance.ts'
import { takePortion, whyNot, type Portions } from '../members/coupon-rules.ts'
import type { Shop } from '../shop.ts'
import { discountType, isChosen, type DiscountType, type Row } from './discount-rows.ts'

export interface Discount {
  id: number
  type: DiscountType
  held_coupon_id: number | null
  title: string
  /** What it takes off, or would take off if it were in force */
  sum: number
  /** How much of that earlier payments were made with: the rest is taken off the next one */
  paid: number
  inForce: boolean
  /** 1 waits for a manager, 2 was agreed to */
  authorization: 0 | 1 | 2
  /** It was paid with: it holds, whatever comes after */
  final: boolean
  onlyWithBalance: boolean
  /** Why it doesn't count */
  lapsed?: string
  /** Who chose it, and when */
  employee_id: number
  create_time: number
}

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

export interface Reckoning {
  discounts: Discount[]
  /** What they take off together */
  off: number
  /** What is paid for next, and whether at member prices */
  unpaid: PricedLine[]
  vip: boolean
  /** What its coupons take off together, once a manager has agreed */
  worth: number
  /** Dishes that one more coupon could give */
  free: Portions[]
}

export const nothingOff: Reckoning = { discounts: [], off: 0, unpaid: [], vip: false, worth: 0, free: [] }

/**
 * What is taken off a meal. A manager's authorization is about all of its coupons together: until then those that were
 * not paid with take nothing off, and the others no more than they did.
 */
export function reckon(shop: Shop, rows: Row[], ordinary: Meal): Reckoning {
  const meals = pricesOf(ordinary, rows.find(({ type }) => type === discountType.memberPrices)?.rate)
  const all = atBest(shop, rows, meals)
  if (all.worth <= ordinary.consent_sum) return all
  const waits = all.worth > ordinary.coupons_agreed
  const reckoning = waits ? atBest(shop, rows, meals, waits) : all
  const wanted = new Map(all.discounts.map(({ id, inForce, sum }) => [id, inForce ? sum : 0]))
  const discounts = reckoning.discounts.map((discount) =>
    discount.held_coupon_id && (!discount.final || wanted.get(discount.id)! > discount.sum)
      ? { ...discount, authorization: waits ? (1 as const) : (2 as const) }
      : discount,
  )
  return { ...reckoning, discounts, worth: all.worth }
}

/** `rate`: what an earlier recharge left of prices, in hundredths of a percent; 0 where that doesn't count. */
type PricedMeal = Meal & { rate: number; /** Coupons wait for a manager */ waits?: boolean }

/**
 * Members pay the menu's prices for them. What is still to be paid may have others as well, where the balance pays:
 * those that an earlier recharge left. Prices of the balance count for the part that it pays.
 */
function pricesOf(meal: Meal, rate = 0): [PricedMeal, ...PricedMeal[]] {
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

/**
 * What is still to be paid has those prices that leave the least to pay. The ordinary ones are among them where
 * member prices don't go together with coupons.
 */
function atBest(shop: Shop, rows: Row[], meals: [PricedMeal, ...PricedMeal[]], waits = false) {
  const forMembers = meals.map((meal) => takeOff(shop, rows, { ...meal, waits }, true))
  const [menu] = meals
  const isOneWay = menu.combines || !rows.length
  const ways = isOneWay ? forMembers : [...forMembers, takeOff(shop, rows, { ...menu, waits }, false)]
  return ways.reduce((best, way) => (way.off > best.off ? way : best))
}

/** What a discount comes to. */
type Claim = Pick<Discount, 'sum' | 'inForce' | 'lapsed'>

/**
 * Each discount takes its part of what the ones before it left: member prices, then dishes for free, the share of a
 * recharge, and amounts. So their sums add up, and together never pass the bill.
 */
function takeOff(shop: Shop, rows: Row[], meal: PricedMeal, forMembers: boolean): Reckoning {
  const why = whyOrdinary(shop, meal)
  const mayBeCheaper =
    rows.some(({ type }) => type === discountType.memberPrices) &&
    !why &&
    (meal.forAllMembers === 1 || meal.payType === paymentType.balance)
  const vip = mayBeCheaper && forMembers
  const lines = meal.lines.map((line) => priced(line, vip)).sort(byReach)

  const saved = (of: PricedLine[]) => of.reduce((sum, { amount, vip_amount }) => sum + amount - vip_amount, 0)
  const savedBefore = saved(lines.filter((line) => line.vip === 1))

  function memberPrices(): Claim {
    const sum = saved(lines.filter(({ cheaper }) => cheaper))
    if (vip || sum) return { inForce: true, sum }
    const lapsed = mayBeCheaper ? '优惠券更优惠，不能同享' : why
    return { inForce: false, sum: saved(lines.filter(({ vip }) => vip === null)), lapsed }
  }

  /** A share in percent follows what is eaten and not free anyway, never above what was granted; a fixed sum stays. */
  function recharge({ round, meal_offset, meal_share, exclude_dishes }: Row, most: number): Claim {
    const excluded = JSON.parse(exclude_dishes) as number[]
    const eaten = lines.filter(
      (line) => line.round === round && !excluded.includes(line.dish_id) && (line.discountable || !meal_share),
    )
    const share = Math.round((eaten.reduce((sum, { left }) => sum + left, 0) * meal_share) / 10_000)
    return { inForce: true, sum: takeFrom(eaten, Math.min(meal_offset, meal_share ? share : meal_offset, most)) }
  }

  function coupon(row: Row, most: number): Claim {
    const own = lines.filter(({ round }) => round === row.round)
    const reached = own.filter(({ cheaper }) => meal.combines || row.combined || !cheaper)
    // What was chosen in time counts for this bill, also past midnight.
    const lapsed = row.final ? undefined : whyNot(row, { gross: meal.gross, free: own }, row.create_time)
    const sum = !lapsed && !(meal.waits && !row.final) && takeCoupon(row, reached, most)
    if (sum) return { inForce: true, sum }
    const would = takeCoupon(row, structuredClone(own), most)
    return {
      inForce: false,
      sum: would,
      lapsed: lapsed ?? (would && !meal.waits ? '会员价更优惠，不能同享' : undefined),
    }
  }

  const kinds: Record<DiscountType, { take: (row: Row, most: number) => Claim; titleOf: (row: Row) => string }> = {
    [discountType.memberPrices]: { take: memberPrices, titleOf: ({ rate }) => priceName(lines, rate, meal.rate) },
    [discountType.coupon]: { take: coupon, titleOf: ({ coupon_name }) => coupon_name! },
    [discountType.recharge]: { take: recharge, titleOf: () => '充值减免餐费' },
  }

  const discounts = rows.map((row): Discount => {
    const { id, type, held_coupon_id, employee_id, create_time } = row
    const { take, titleOf } = kinds[type]
    const isKept = row.final === 1 && (meal.settled === 1 || row.round > 0)
    // It may take more off now than it was paid with, unless a manager has to agree to that, or did not.
    const takesMore = !isChosen[type] || !row.final || !(meal.waits || row.refused)
    const most = isKept || !takesMore ? row.sum : Infinity
    // Member prices are kept by the dishes.
    const holds = isKept && !meal.afresh && type !== discountType.memberPrices
    return {
      ...(holds ? { inForce: true, sum: row.sum } : take(row, most)),
      id,
      type,
      paid: type === discountType.memberPrices ? savedBefore : row.final ? row.sum : 0,
      held_coupon_id,
      employee_id,
      create_time,
      authorization: 0,
      title: titleOf(row),
      final: row.final === 1,
      onlyWithBalance: type === discountType.memberPrices && !meal.forAllMembers,
    }
  })
  const inForce = discounts.filter((discount) => discount.inForce)
  const unpaid = lines.filter((line) => line.vip === null)
  const sumOf = (discounts: Discount[]) => discounts.reduce((all, { sum }) => all + sum, 0)
  return {
    discounts,
    off: sumOf(inForce),
    unpaid,
    // Where they save nothing, a coupon that comes later isn't kept from these dishes.
    vip: unpaid.some(({ cost, amount }) => cost < amount),
    worth: sumOf(inForce.filter(({ held_coupon_id }) => held_coupon_id)),
    free: meal.settled ? [] : lines.filter(({ round }) => !round),
  }
}

function priced(line: ChargedLine, vip: boolean): PricedLine {
  const cheaper = line.vip === null ? vip : line.vip === 1
  const cost = cheaper ? line.vip_amount : line.amount
  const portions = line.by_weight ? 1 : line.quantity
  return { ...line, cheaper, cost, left: cost, portions, portion: Math.round(cost / Math.max(1, portions)) }
}

/** What few discounts reach is taken from first, so that the others find what they can reach. */
const byReach = (one: PricedLine, other: PricedLine) =>
  one.discountable - other.discountable || Number(other.cheaper) - Number(one.cheaper)

/** Takes an amount off these lines, or as much as is left of them. */
function takeFrom(lines: PricedLine[], amount: number) {
  let open = amount
  for (const line of lines) {
    const part = Math.min(line.left, open)
    line.left -= part
    open -= part
  }
  return amount - open
}

/** What each kind of coupon takes off these lines */
const takes: Record<CouponType, (coupon: Row, lines: PricedLine[], most: number) => number> = {
  [couponType.amount]: ({ face_amount }, lines, most) =>
    takeFrom(
      lines.filter(({ discountable }) => discountable),
      Math.min(face_amount, most),
    ),
  [couponType.dish](coupon, lines, most) {
    const given = takePortion(coupon, lines)
    return given ? takeFrom([given], Math.min(given.portion, most)) : 0
  },
}

const takeCoupon = (coupon: Row, lines: PricedLine[], most: number) => takes[coupon.coupon_type](coupon, lines, most)

/** Paid at them, dishes keep the name of their prices too. */
const priceName = (lines: PricedLine[], rate: number, current: number) =>
  rate &&
  lines.every((line) => (line.vip === null ? current : line.vip === 0 || line.vip_price === priceAt(line, rate)))
    ? `储值${rate / 1000}折`
    : '会员价'

/** Why no dish gets cheaper for the member. */
function whyOrdinary(shop: Shop, { lines, member_id, forAllMembers }: Meal) {
  if (lines.length && lines.every(({ vip }) => vip !== null)) return '菜品已按原价付款'
  if (!forAllMembers && member_id && balanceOf(shop, member_id).total <= 0) return '会员没有储值余额'
}
