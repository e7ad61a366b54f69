import { balanceType, type BalanceType } from '#contract/codes.ts'
import { refuse } from '../refusal.ts'
import { yuanText } from '../money.ts'
import type { ActingShop, Shop } from '../shop.ts'

interface Balance {
  /** Paid in by the member, and given on top */
  principal: number
  gift: number
  total: number
}

/** Now, or as it was at a moment */
export const balanceOf = ({ sql }: Shop, member_id: number, until = Number.MAX_SAFE_INTEGER) =>
  sql.get<Balance>`
    select coalesce(sum(principal), 0) as principal, coalesce(sum(gift), 0) as gift,
      coalesce(sum(principal + gift), 0) as total
    from balance_entries where member_id = ${member_id} and create_time <= ${until}`!

/**
 * What the best offer that wasn't taken back left of the prices that the member's balance pays, in hundredths of a percent;
 * 0 no less than the menu.
 */
export const priceLeft = ({ sql }: Shop, member_id: number) =>
  sql.get<{ rate: number | null }>`
    select min(discount) as rate from orders cross join recharges on order_id = orders.id
    where member_id = ${member_id} and settle_time is not null and discount > 0 and discount < 10000 and not refunded`!
    .rate ?? 0

interface Entry extends Omit<Balance, 'total'> {
  member_id: number
  order_id: number
  type: BalanceType
}

export function enter({ sql, now, staff }: ActingShop, { member_id, order_id, type, principal, gift }: Entry) {
  sql.run`
    insert into balance_entries (member_id, store_id, order_id, type, principal, gift, employee_id, create_time)
    values (${member_id}, ${staff.store_id}, ${order_id}, ${type}, ${principal}, ${gift}, ${staff.id}, ${now()})`
}

/**
 * Takes an amount from a member's balance: what was paid in goes first, what was given on top after it.
 * Tells how much of it that was.
 */
export function withdraw(shop: ActingShop, member_id: number, order_id: number, amount: number) {
  const balance = balanceOf(shop, member_id)
  if (balance.total < amount) refuse(`会员余额不足，当前余额${yuanText(balance.total)}`)
  const principal = Math.min(amount, Math.max(balance.principal, 0))
  const gift = amount - principal
  enter(shop, { member_id, order_id, type: balanceType.consumption, principal: -principal, gift: -gift })
  return gift
}
