/*
 * Checks how chooseDiscounts sorts an order's options into those in force, waiting and idle, and
 * which coupons it reports as held. The options are partial objects cast to the contract's type.
 */
import { discountLimit } from '#contract/codes.ts'
import { expect, test } from 'vitest'
import type { HeldCoupon } from '#contract/coupons.ts'
import type { CheckoutDiscount, OrderCoupons } from '#contract/payments.ts'
import { chooseDiscounts, paymentKind } from './discounts.ts'

const coupon = (id: number) => ({ id }) as HeldCoupon
const held = (usable: HeldCoupon[], used: HeldCoupon[] = []): OrderCoupons => ({ usable, used, unusable: [] })

test('a discount is taken when it fits the way to pay and nobody has to agree to it', () => {
  // Each row is an option, then whether it counts under scan and under balance. Coupon 1 is usable
  // and 2 is used already, so both are known to the order; 99 is in neither list and drops out.
  const options: [Partial<CheckoutDiscount>, scan: boolean, balance: boolean][] = [
    [{}, true, true],
    [{ limiting: discountLimit.money }, true, false],
    [{ limiting: discountLimit.balance }, false, true],
    [{ limiting: discountLimit.balance, authorized: '1' }, true, true],
    [{ limiting: discountLimit.balance, authorized: '1', requires_auth: true }, true, true],
    [{ requires_auth: true }, false, false],
    [{ discounted: '3', authorized: '1' }, false, false],
    [{ type: '4', coupon_id: 1 }, true, true],
    [{ type: '4', coupon_id: 2 }, true, true],
    [{ type: '4', coupon_id: 99 }, false, false],
  ]
  const given = options.map(
    ([option], id) => ({ id, type: '1', limiting: discountLimit.none, authorized: '0', ...option }) as CheckoutDiscount,
  )
  for (const [index, kind] of [paymentKind.scan, paymentKind.balance].entries()) {
    const { inForce } = chooseDiscounts(given, held([coupon(1)], [coupon(2)]), kind)
    // A row's position is its option's id, and index + 1 skips the option itself: 1 reads the scan
    // column, 2 the balance column.
    expect(inForce.map(({ id }) => id)).toEqual([...options.keys()].filter((id) => options[id]![index + 1]))
  }
})

test('a coupon that waits for a manager belongs to the order before it counts', () => {
  const option = { id: 5, type: '4', coupon_id: 1, requires_auth: true, authorized: '0' } as CheckoutDiscount
  const chosen = chooseDiscounts([option], held([coupon(1)]), paymentKind.scan)
  expect(chosen).toEqual({ inForce: [], waiting: [option], idle: [], coupons: [1] })
})
