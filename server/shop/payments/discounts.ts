import { balanceOf } from '../members/balance.ts'
import { takePortion, whyNot, type CouponTerms, type Portions } from '../members/coupon-rules.ts'
import type { Shop } from '../shop.ts'
import { paymentType, type PayType } from '#contract/codes.ts'

export const discountType = { memberPrices: 1, coupon: 4, recharge: 5 } as const

export interface Discount {
  id: number
  type: (typeof discountType)[keyof typeof discountType]
  held_coupon_id: number | null
  title: string
  /** What it takes off, or would take off if it were in force */
  sum: number
  inForce: boolean
  /** 1 waits for a manager, 2 was agreed to */
  consent: 0 | 1 | 2
  /** Something was paid with it: it holds, whatever comes after */
  final: boolean
  onlyWithBalance: boolean
  /** Why it no longer counts */
  lapsed?: string
  create_time: number
}

/** What an order is charged for one dish. */
export interface ChargedLine {
  dish_id: number
  class_id: number
  quantity: number
  by_weight: number
  amount: number
  vip_amount: number
}

interface Row extends CouponTerms {
  id: number
  type: Discount['type']
  held_coupon_id: number | null
  coupon_name: string
  consent: Discount['consent']
  final: number
  sum: number
  create_time: number
}

interface Bill {
  lines: ChargedLine[]
  gross: number
  payType: PayType
  member_id: number | null
  /** The store gives member prices to every member, or to those with stored value. */
  forAllMembers: boolean
}

/**
 * Each discount takes its part of what the ones before it left: member prices, the share of a recharge,
 * then dishes for free, then amounts. So their sums add up, and together never pass the bill.
 */
export function discountsOf(shop: Shop, order_id: number, bill: Bill): Discount[] {
  const { lines, gross, payType, member_id, forAllMembers } = bill
  const vipGross = lines.reduce((sum, { vip_amount }) => sum + vip_amount, 0)
  let portions = portionsOf(lines)
  let left = gross

  const sumOf = (row: Row, inForce: boolean) => {
    if (row.type === discountType.memberPrices) return gross - vipGross
    if (row.type === discountType.recharge) return row.sum
    if (row.coupon_type === 0) return row.face_amount
    return takePortion(row, inForce ? portions : structuredClone(portions))
  }

  const lapse = (row: Row) => {
    if (row.type === discountType.coupon) return whyNot(row, { gross, portions }, shop.now())
    if (row.type === discountType.memberPrices && !forAllMembers && balanceOf(shop, member_id!).total <= 0)
      return '会员没有储值余额'
  }

  return rowsOf(shop, order_id).map((row) => {
    const ofMembers = row.type === discountType.memberPrices
    const onlyWithBalance = ofMembers && !forAllMembers
    const final = row.final === 1
    const lapsed = final ? undefined : lapse(row)
    const may = !lapsed && row.consent !== 1 && (!onlyWithBalance || payType === paymentType.balance)
    const inForce = final || may
    const sum = lapsed ? 0 : Math.min(left, sumOf(row, inForce))
    if (inForce) left -= sum
    if (inForce && ofMembers) portions = portionsOf(lines, 'vip_amount')

    const { id, type, held_coupon_id, consent, create_time } = row
    const title = ofMembers ? '会员价' : (row.coupon_name ?? '充值减免餐费')
    return { id, type, held_coupon_id, consent, create_time, title, sum, inForce, final, onlyWithBalance, lapsed }
  })
}

const rowsOf = ({ sql }: Shop, order_id: number) =>
  sql.all<Row>`
    select discounts.id, discounts.type, held_coupon_id, consent, final, sum, discounts.create_time,
      coupon_name, coupon_type, face_amount, use_condition, superposition as stackable, dishes_id, class_id,
      held_coupons.start_time, held_coupons.end_time
    from discounts
    left join held_coupons on held_coupons.id = held_coupon_id
    left join coupons on coupons.id = coupon_id
    where discounts.order_id = ${order_id}
    order by discounts.type = ${discountType.coupon}, discounts.type, coupon_type desc, dishes_id is null, discounts.id`

/** What dish coupons can give of an order. */
export const portionsOf = (lines: ChargedLine[], price: 'amount' | 'vip_amount' = 'amount') =>
  lines.map((line): Portions => ({
    dish_id: line.dish_id,
    class_id: line.class_id,
    count: line.by_weight ? 1 : line.quantity,
    price: Math.round(line[price] / Math.max(1, line.quantity)),
  }))
