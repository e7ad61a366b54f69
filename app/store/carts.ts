import { reactive } from 'vue'
import { read, remove, write } from '../bridge/storage.ts'

/** The cart of an open order: dish id to the dish with its chosen count `list_num`. */
export type OrderCart = Record<string, { list_num: number }>

const storageKey = (order: string) => `__order_cartmap_${order}`
const draftsKey = (order: string) => `__order_drafts_${order}`

/** Carts live by order number, so no other store or order ever sees them, and survive a dead battery. */
export function cartState() {
  const cartmap = reactive<Record<string, OrderCart | undefined>>({})
  return {
    cartmap,
    getCartmaps: (order: string) => cartmap[order] ?? read<OrderCart>(storageKey(order)),
    setOrderCart({ key, data }: { key: string; data: OrderCart }) {
      cartmap[key] = data
      write(storageKey(key), data)
    },
    cleanOrderCart(key: string) {
      delete cartmap[key]
      remove(storageKey(key), draftsKey(key))
    },
    /** Where guests pay first: the order's lines that came of this cart and wait for their payment. */
    getOrderDrafts: (order: string) => read<number[]>(draftsKey(order)) ?? [],
    setOrderDrafts: (order: string, lines: number[]) => write(draftsKey(order), lines),
  }
}
