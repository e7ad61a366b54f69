import { couponType, paymentType, type CouponType } from '#contract/codes.ts'
import { balanceOf } from '../members/balance.ts'
import { takePortion, whyNot, type Portions } from '../members/coupon-rules.ts'
import type { Shop } from '../shop.ts'
import { priced, priceName, pricesOf, type Meal, type PricedLine, type PricedMeal } from './dish-prices.ts'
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
    const claim = holds ? { inForce: true, sum: row.sum } : take(row, most)
    // A coupon that comes later may have left less to take.
    const paid = row.final ? Math.min(row.sum, claim.sum) : 0
    return {
      ...claim,
      id,
      type,
      paid: type === discountType.memberPrices ? savedBefore : paid,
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

/** Why no dish gets cheaper for the member. */
function whyOrdinary(shop: Shop, { lines, member_id, forAllMembers }: Meal) {
  if (lines.length && lines.every(({ vip }) => vip !== null)) return '菜品已按原价付款'
  if (!forAllMembers && member_id && balanceOf(shop, member_id).total <= 0) return '会员没有储值余额'
}
