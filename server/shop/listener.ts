import type { ActingShop, StaffedShop } from './shop.ts'

/**
 * What an area wants to hear of the money that others move, and of people who leave, within the same transaction. So
 * pay can keep a ledger of what an order earned, without payments knowing that there is such a thing.
 */
export interface Listener {
  /** Dishes were put on an order. */
  ordered?(shop: StaffedShop, order_id: number): void
  /** Its bill has changed in any way: what is placed by now is to be made. */
  changed?(shop: ActingShop, order_id: number): void
  /** An order is paid and closed; where guests pay first, after each round. */
  settled?(shop: ActingShop, order_id: number): void
  /** Its checkout was undone. */
  reversed?(shop: ActingShop, order_id: number): void
  /** Dishes of an order were taken off or given away, or a recharge was paid back. */
  returned?(shop: ActingShop, order_id: number): void
  recharged?(shop: ActingShop, order_id: number): void
  /** Somebody's work in this store has ended: what they still hold here goes back, or ends. */
  left?(shop: ActingShop, account_id: number): void
}

/** Of an order, or of a person. */
export function tell<Event extends keyof Listener>(
  shop: Parameters<Required<Listener>[Event]>[0],
  event: Event,
  id: number,
) {
  for (const listener of shop.listeners) listener[event]?.(shop as StaffedShop, id)
}
