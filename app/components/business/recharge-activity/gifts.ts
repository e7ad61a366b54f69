/** A coupon that comes with a recharge, and how many of it; 0 without limit. */
export interface GiftCoupon {
  id: number
  name: string
  num: number
}

export const countOf = (num: number) => (num ? `${num}张` : '不限量')

export const listed = (coupons: GiftCoupon[]) =>
  coupons.map(({ name, num }) => (num ? `${name} x ${num}张` : `${name} 不限量`)).join('、')
