import { activityType, memberKind, memberKindLabels, type ActivityType, type MemberKind } from '#contract/codes.ts'
import type { ActivityDetail } from '#contract/activities.ts'
import { openForResult } from '#app/router/stack.ts'
import type { SelectedDish } from '#app/components/business/dish-picker/selection.ts'
import { listed, type GiftCoupon } from '#app/components/business/recharge-activity/gifts.ts'
import { sentence } from '#app/utils/sentence.ts'

/** What a recharge gives, as both forms hold it. Each way to pay has fields of its own: only what is seen is sent. */
export const blankOffer = () => ({
  pay_sum: '',
  gift_sum: '',
  discount: '',
  /** Fixed sums, or “1” so many times the meal's bill */
  double_recharge: '' as '0' | '1' | '',
  offset_sum: '',
  times: '',
  offset_ratio: '',
  cash: [] as GiftCoupon[],
  dishes: [] as GiftCoupon[],
  excluded: [] as SelectedDish[],
})
export type Offer = ReturnType<typeof blankOffer>

export function offerFrom(activity: ActivityDetail): Partial<Offer> {
  const { pay_sum, gift_sum, discount, offset_sum, double_recharge, coupons, exclude_dishes } = activity
  const [cash, dishes] = coupons.map((list) =>
    list.map(({ coupon_id: id, coupon_name: name, num }) => ({ id, name, num })),
  )
  const typed = (sum: number) => (sum ? String(sum) : '')
  const terms = double_recharge
    ? { times: typed(pay_sum), offset_ratio: typed(offset_sum) }
    : { pay_sum: typed(pay_sum), offset_sum: typed(offset_sum) }
  return {
    ...terms,
    gift_sum: typed(gift_sum),
    discount: typed(discount),
    double_recharge: double_recharge ? '1' : '0',
    cash,
    dishes,
    excluded: exclude_dishes.map((dish) => ({ ...dish, num: 1 })),
  }
}

interface Deal {
  takes: number
  gives: number
  words: string
  /** What later meals cost, in percent */
  later?: number
}

/** What each kind of offer gives for what it takes */
const deals: Record<ActivityType, (offer: Offer) => Deal> = {
  [activityType.gift]: ({ pay_sum, gift_sum, discount }) => ({
    takes: Number(pay_sum),
    gives: Number(gift_sum),
    words: `充${pay_sum}送${gift_sum}`,
    later: Number(discount),
  }),
  [activityType.meal]: ({ double_recharge, pay_sum, offset_sum, times, offset_ratio }) =>
    double_recharge === '1'
      ? { takes: Number(times) * 100, gives: Number(offset_ratio), words: `充${times}倍餐费减${offset_ratio}%` }
      : { takes: Number(pay_sum), gives: Number(offset_sum), words: `充${pay_sum}当餐立减${offset_sum}` },
}

/**
 * An offer that gives away more than half of what it takes, or sells all later meals at less than half, in a word;
 * nothing of any other. It may be a slip: 12 for “12 % off”.
 */
export function generosity(type: ActivityType, offer: Offer) {
  const { takes, gives, words, later = 0 } = deals[type](offer)
  const isGenerous = takes > 0 && gives > takes / 2
  return sentence(isGenerous && words, later > 0 && later < 50 && `此后余额用餐${Math.round(later * 10) / 100}折`)
}

/** The coupons that come with it, of each kind a row that opens their list. */
export const couponRows = (offer: Offer) =>
  (
    [
      ['赠送满减劵', 'cash', 'couponList'],
      ['赠送菜品劵', 'dishes', 'dishesList'],
    ] as const
  ).map(([label, field, page]) => ({
    type: 'method' as const,
    label,
    placeholder: '选择',
    value: listed(offer[field]),
    async callback() {
      const chosen = JSON.stringify(offer[field])
      offer[field] = (await openForResult<GiftCoupon[]>(`/pages/member_activity/${page}`, { chosen })) ?? offer[field]
    },
  }))

export const rangeText = (range: MemberKind[]) =>
  range.length === Object.keys(memberKind).length ? '全部' : range.map((kind) => memberKindLabels[kind]).join(' ')
