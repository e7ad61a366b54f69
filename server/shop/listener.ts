import type { ActingShop } from './shop.ts'

/**
 * What an area wants to hear of the money that others move, within the same transaction. So pay can keep a ledger of
 * what an order earned, without payments knowing that there is such a thing.
 */
export interface Listener {
  /** An order is paid and closed; where guests pay first, after each round. */
  settled?(shop: ActingShop, order_id: number): void
  /** Its checkout was undone. */
  reversed?(shop: ActingShop, order_id: number): void
  /** Dishes of an order were taken off or given away, or a recharge was paid back. */
  returned?(shop: ActingShop, order_id: number): void
  recharged?(shop: ActingShop, order_id: number): void
}

export function tell(shop: ActingShop, event: keyof Listener, order_id: number) {
  for (const listener of shop.listeners) listener[event]?.(shop, order_id)
}
