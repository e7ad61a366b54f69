import { expect, test } from 'vitest'
import type { HeldCoupon } from '#contract/coupons.ts'
import type { CheckoutDiscount, OrderCoupons } from '#contract/payments.ts'
import { chooseDiscounts, isBlocked } from './discounts.ts'

const coupon = (id: number, terms: Partial<HeldCoupon> = {}) =>
  ({ id, coupon_type: 0, stackable: 1, dishes_id: 0, class_id: 0, ...terms }) as HeldCoupon

const held = (usable: HeldCoupon[], used: HeldCoupon[] = []): OrderCoupons => ({
  usable,
  used,
  unusable: [],
  dishes: { dishes_num: { 7: 2 }, class_num: { 3: 1 } },
})

test('a discount is taken when it fits the way to pay and nobody has to agree to it', () => {
  const options: [Partial<CheckoutDiscount>, scan: boolean, balance: boolean][] = [
    [{}, true, true],
    [{ limiting: 1 }, true, false],
    [{ limiting: 2 }, false, true],
    [{ limiting: 2, authorized: '1' }, true, true],
    [{ limiting: 2, authorized: '1', requires_auth: true }, true, true],
    [{ requires_auth: true }, false, false],
    [{ discounted: '3', authorized: '1' }, false, false],
    [{ type: '4', coupon_id: 1 }, true, true],
    [{ type: '4', coupon_id: 2 }, true, true],
    [{ type: '4', coupon_id: 99 }, false, false],
  ]
  const given = options.map(
    ([option], id) => ({ id, type: '1', limiting: 0, authorized: '0', ...option }) as CheckoutDiscount,
  )
  for (const [index, kind] of ['2', '4'].entries()) {
    const { inForce } = chooseDiscounts(given, held([coupon(1)], [coupon(2)]), kind as '2' | '4')
    expect(inForce.map(({ id }) => id)).toEqual([...options.keys()].filter((id) => options[id]![index + 1]))
  }
})

test('a coupon that waits for a manager belongs to the order before it counts', () => {
  const option = { id: 5, type: '4', coupon_id: 1, requires_auth: true, authorized: '0' } as CheckoutDiscount
  expect(chooseDiscounts([option], held([coupon(1)]), '2')).toEqual({ inForce: [], waiting: [option], coupons: [1] })
})

const [alone, withSome, withAll] = [0, 1, 2].map((stackable) => ({ stackable }))
const dish = { coupon_type: 1, dishes_id: 7 }
const category = { coupon_type: 1, class_id: 3 }

test.for<[name: string, inForce: Partial<HeldCoupon>[], wanted: Partial<HeldCoupon>, blocked: boolean]>([
  ['nothing is in force', [], alone!, false],
  ['beside one that stands alone', [alone!], withSome!, true],
  ['two that stand alone', [alone!], alone!, true],
  ['forced beside one that stands alone', [alone!], withAll!, false],
  ['one that stands alone joins a stackable one', [withSome!], alone!, true],
  ['one that stands alone joins a forced one', [withAll!], alone!, false],
  ['two stackable ones', [withSome!], withSome!, false],
  ['the second of two portions', [dish], dish, false],
  ['no portion left', [dish, dish], dish, true],
  ['the dish was not ordered', [], { ...dish, dishes_id: 8 }, true],
  ['the category has no portion left', [category], category, true],
  ['a coupon for one dish leaves the category alone', [dish], category, false],
])('stacking: %s', ([, inForce, wanted, blocked]) => {
  const chosen = inForce.map((terms, index) => coupon(index + 1, terms))
  const other = coupon(50, wanted)
  const coupons = held([...chosen, other])
  const ids = chosen.map(({ id }) => id)
  expect(isBlocked(other, ids, coupons)).toBe(blocked)
  expect(isBlocked(other, [...ids, other.id], coupons)).toBe(false)
})
