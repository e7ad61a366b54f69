import { couponType, paymentType, type PayType } from '#contract/codes.ts'
import { shareable } from '#contract/rules/prices.ts'
import { balanceOf } from '../members/balance.ts'
import { takePortion, whyNot, type CouponTerms, type Portions } from '../members/coupon-rules.ts'
import type { Shop } from '../shop.ts'

export const discountType = { memberPrices: 1, coupon: 4, recharge: 5 } as const
type DiscountType = (typeof discountType)[keyof typeof discountType]

export interface Discount {
  id: number
  type: DiscountType
  held_coupon_id: number | null
  title: string
  /** What it takes off, or would take off if it were in force */
  sum: number
  inForce: boolean
  /** 1 waits for a manager, 2 was agreed to */
  consent: 0 | 1 | 2
  /** The order was closed with it: it holds, whatever comes after */
  final: boolean
  onlyWithBalance: boolean
  /** Why it doesn't count */
  lapsed?: string
  create_time: number
}

/** A dish of a meal, at its ordinary price and at that for members. */
export interface ChargedLine {
  dish_id: number
  class_id: number
  quantity: number
  by_weight: number
  /** 0 no coupon and no percentage takes anything off it */
  discountable: 0 | 1
  amount: number
  vip_amount: number
  /** Of one, and how many there are, in hundredths */
  price: number
  hundredths: number
  /** Once it is paid: 1 at the member price, 0 at the ordinary one */
  vip: 0 | 1 | null
}

export interface Meal {
  lines: ChargedLine[]
  /** All of them at ordinary prices */
  gross: number
  payType: PayType
  member_id: number | null
  /** 1 the store gives member prices to every member, and not only to those who pay with stored value */
  forAllMembers: number
  /** 1 member prices and coupons go together */
  combines: number
}

export interface Reckoning {
  discounts: Discount[]
  /** What they take off together */
  off: number
  /** Dishes that are paid now are paid at member prices. */
  vip: boolean
  /** They are so because of an earlier recharge: what that left of the ordinary ones (8800 = 88 %); 0 there was none */
  rate: number
  /** What coupons and percentages count: dishes that are never cheaper are not in it */
  spent: number
  /** Dishes that one more coupon could give */
  free: Portions[]
}

export const nothingOff: Reckoning = { discounts: [], off: 0, vip: false, rate: 0, spent: 0, free: [] }

/** What is taken off a meal. Where member prices and coupons don't go together, it is whichever takes more off. */
export function reckon(shop: Shop, order_id: number, ordinary: Meal): Reckoning {
  const rows = rowsOf(shop, order_id)
  const meal = atBestPrices(ordinary, rows.find(({ type }) => type === discountType.memberPrices)?.rate)
  if (meal.combines) return takeOff(shop, rows, meal)
  const forMembers = takeOff(shop, rows, meal, discountType.coupon)
  const withCoupons = takeOff(shop, rows, meal, discountType.memberPrices)
  return withCoupons.off > forMembers.off ? withCoupons : forMembers
}

/**
 * A recharge may have made later meals cheaper that the balance pays. Where that comes to less than the menu's member
 * prices, it takes their place on what is still to be paid.
 */
function atBestPrices(meal: Meal, rate = 0): PricedMeal {
  const { payType, forAllMembers } = meal
  if (!rate || (forAllMembers && payType !== paymentType.balance)) return { ...meal, rate: 0 }
  const lines = meal.lines.map((line) => {
    const { vip, discountable, price, hundredths, amount } = line
    if (vip !== null) return line
    const vip_amount = discountable ? Math.round((Math.round((price * rate) / 10_000) * hundredths) / 100) : amount
    return { ...line, vip_amount }
  })
  const sumOf = (lines: ChargedLine[]) => lines.reduce((sum, { vip_amount }) => sum + vip_amount, 0)
  return sumOf(lines) < sumOf(meal.lines) ? { ...meal, lines, rate } : { ...meal, rate: 0 }
}

/** With what an earlier recharge left of prices, in hundredths of a percent; 0 where that doesn't count. */
type PricedMeal = Meal & { rate: number }

/** What is told of a discount that another one beats. */
const beaten: Partial<Record<DiscountType, string>> = {
  [discountType.coupon]: '会员价更优惠，不能同享',
  [discountType.memberPrices]: '优惠券更优惠，不能同享',
}

/**
 * Each discount takes its part of what the ones before it left: member prices, the share of a recharge,
 * then dishes for free, then amounts. So their sums add up, and together never pass the bill.
 */
function takeOff(shop: Shop, rows: Row[], meal: PricedMeal, without?: DiscountType): Reckoning {
  const { lines, gross } = meal
  const members = memberPrices(shop, rows, meal)
  const forMembers = without !== discountType.memberPrices
  const costOf = (line: ChargedLine) => (forMembers && (line.vip ?? members.open) ? line.vip_amount : line.amount)
  const open = lines.filter(({ discountable }) => discountable)
  const spent = open.reduce((sum, { amount }) => sum + amount, 0)
  const fixed = lines.reduce((sum, line) => (line.discountable ? sum : sum + costOf(line)), 0)
  const free = portionsOf(open, costOf)

  const claims: Record<DiscountType, (row: Row) => Claim> = {
    [discountType.memberPrices]: () => members,
    [discountType.recharge]: (row) => ({ counts: true, sum: shareOf(row, lines) }),
    [discountType.coupon](row) {
      const lapsed = row.final ? undefined : whyNot(row, { spent, free }, shop.now())
      const counts = !lapsed && row.consent !== 1
      if (row.coupon_type === couponType.amount) return { counts, lapsed, sum: row.face_amount }
      return { counts, lapsed, sum: takePortion(row, counts ? free : structuredClone(free)) }
    },
  }

  let left = gross
  const discounts = rows.map((row): Discount => {
    const { id, type, held_coupon_id, consent, create_time } = row
    const claim = claims[type](row)
    const inForce = claim.counts && type !== without
    const isBound = type === discountType.coupon || row.meal_share > 0
    const sum = Math.min(isBound ? Math.max(left - fixed, 0) : left, claim.sum)
    if (inForce) left -= sum
    return {
      id,
      type,
      held_coupon_id,
      consent,
      create_time,
      sum,
      inForce,
      title: type === discountType.memberPrices ? priceName(meal) : (row.coupon_name ?? '充值减免餐费'),
      final: row.final === 1,
      onlyWithBalance: type === discountType.memberPrices && !meal.forAllMembers,
      lapsed: claim.counts && !inForce ? beaten[type] : claim.lapsed,
    }
  })
  return { discounts, off: gross - left, vip: forMembers && members.open, rate: meal.rate, spent, free }
}

const priceName = ({ rate }: PricedMeal) => (rate ? `储值${rate / 1000}折` : '会员价')

/** What a discount asks for. */
interface Claim {
  counts: boolean
  sum: number
  /** Why it doesn't count, if that can change */
  lapsed?: string
}

/**
 * Dishes that were paid at member prices stay so. Those still to be paid get them if the store gives them to all members,
 * or if the balance pays.
 */
function memberPrices(shop: Shop, rows: Row[], meal: Meal): Claim & { open: boolean } {
  if (!rows.some(({ type }) => type === discountType.memberPrices)) return { open: false, counts: false, sum: 0 }
  const saved = (vip: ChargedLine['vip']) =>
    meal.lines.reduce((sum, line) => (line.vip === vip ? sum + line.amount - line.vip_amount : sum), 0)
  const lapsed = whyOrdinary(shop, meal)
  const open = !lapsed && (meal.forAllMembers === 1 || meal.payType === paymentType.balance)
  const paid = saved(1)
  if (open || paid) return { open, counts: true, sum: open ? paid + saved(null) : paid }
  return { open, counts: false, sum: saved(null), lapsed }
}

/** Why no dish gets cheaper for the member. */
function whyOrdinary(shop: Shop, { lines, member_id, forAllMembers }: Meal) {
  if (lines.length && lines.every(({ vip }) => vip !== null)) return '菜品已按原价付款'
  if (!forAllMembers && balanceOf(shop, member_id!).total <= 0) return '会员没有储值余额'
}

/** A share in percent follows what is eaten, never above what was granted; a fixed sum stays. */
function shareOf({ meal_offset, meal_share, exclude_dishes }: Row, lines: ChargedLine[]) {
  if (!meal_share) return meal_offset
  const dishes = lines.map((line) => ({ ...line, id: line.dish_id }))
  const eaten = shareable(dishes, JSON.parse(exclude_dishes) as number[])
  return Math.min(meal_offset, Math.round((eaten * meal_share) / 10_000))
}

interface Row extends CouponTerms {
  id: number
  type: DiscountType
  held_coupon_id: number | null
  coupon_name: string
  consent: Discount['consent']
  final: number
  create_time: number
  /** Of member prices: what an earlier recharge left of the ordinary ones */
  rate: number
  /** Of a recharge: the most that it takes off, and its part of the meal in hundredths of a percent */
  meal_offset: number
  meal_share: number
  /** The dishes that had no part in it */
  exclude_dishes: string
}

const rowsOf = ({ sql }: Shop, order_id: number) =>
  sql.all<Row>`
    select discounts.id, discounts.type, held_coupon_id, consent, final, discounts.create_time, rate, meal_offset, meal_share,
      exclude_dishes, coupon_name, coupon_type, face_amount, use_condition, superposition as stackable, dishes_id, class_id,
      held_coupons.start_time, held_coupons.end_time
    from discounts
    left join recharges on recharges.order_id = discounts.recharge_id
    left join held_coupons on held_coupons.id = held_coupon_id
    left join coupons on coupons.id = coupon_id
    where discounts.order_id = ${order_id}
    order by discounts.type = ${discountType.coupon}, discounts.type, coupon_type desc, dishes_id is null, discounts.id`

const portionsOf = (lines: ChargedLine[], costOf: (line: ChargedLine) => number) =>
  lines.map((line): Portions => ({
    dish_id: line.dish_id,
    class_id: line.class_id,
    count: line.by_weight ? 1 : line.quantity,
    price: Math.round(costOf(line) / Math.max(1, line.quantity)),
  }))
