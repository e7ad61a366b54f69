/*
 * Gives the restaurant three customers who eat on account, each saved through the shop's own
 * function in the name of caiwu, one of them disabled.
 */
import { creditStatus } from '#contract/codes.ts'
import { saveCustomer } from '../../shop/books/credit.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

const { enabled, disabled } = creditStatus

/** Neighbours who eat on account; the year has their orders. */
export function seedCredit(shop: Shop, { restaurant }: Demo) {
  const accountant = personOf(shop, 'caiwu', restaurant)
  // Limits stand here in yuan and are saved times 100: 5000 becomes 500,000.
  for (const [name, mobile, limits, discount, status] of [
    ['湖滨物业', '10000000301', 50_000, 95, enabled],
    ['晨光印刷', '10000000302', 30_000, 100, enabled],
    ['顺达车行', '10000000303', 5000, 90, disabled],
  ] as const)
    saveCustomer(accountant, { name, mobile, limits: limits * 100, discount, status })
}
