import { reactive } from 'vue'
import { reqOrderDetail } from '../api/orders.ts'
import { read, remove, restOfKeys, write } from '../bridge/storage.ts'
import type { OrderCart } from '../bridge/stored.ts'

const storageKey = (order: string) => `__order_cartmap_${order}` as const
const sentKey = (order: string) => `__order_sent_${order}` as const
const draftedKey = (order: string) => `__order_drafted_${order}` as const
export const notesKey = (order: string) => `old_unpay_list_${order}` as const

/** Carts live by order number, so no other store or order ever sees them, and survive a dead battery. */
export function cartState() {
  const cartmap = reactive<Record<string, OrderCart | undefined>>({})
  const sending: Record<string, Promise<unknown>> = {}

  function cleanOrderCart(order: string) {
    delete cartmap[order]
    // A phone that goes forward again must not find it on its way to the kitchen.
    if (read('currentOrder')?.order_sn === order) remove('currentOrder')
    remove(storageKey(order), sentKey(order), draftedKey(order), notesKey(order))
  }

  return {
    cartmap,
    getCartmaps: (order: string) => cartmap[order] ?? read(storageKey(order)),
    setOrderCart({ key, data }: { key: string; data: OrderCart }) {
      cartmap[key] = data
      if (Object.keys(data).length) write(storageKey(key), data)
      else remove(storageKey(key))
    },
    cleanOrderCart,
    /** Lets go of what was chosen, and never ordered, for guests who have left since. */
    async dropOldCarts() {
      const orders = new Set([storageKey(''), sentKey(''), draftedKey(''), notesKey('')].flatMap(restOfKeys))
      for (const order_sn of orders) {
        const reply = await reqOrderDetail({ order_sn })
        if (reply.code === 0 && reply.data.cleared) cleanOrderCart(order_sn)
      }
    },
    /** The name under which the cart of this order was sent to the server, which may have its dishes already. */
    sentCart: (order: string) => read(sentKey(order)),
    /** What of that cart waits on the order for its payment: dish id to quantity */
    drafted: (order: string) => read(draftedKey(order)) ?? {},
    setDrafted: (order: string, quantities: Record<string, number>) => write(draftedKey(order), quantities),
    /**
     * Sends the carts of an order one after the other: the last tap counts, however slow the network is. `isLast`: none has
     * come after it that sends the cart as it is by now.
     */
    inTurn<Reply>(order: string, send: (isLast: boolean) => Promise<Reply>) {
      const next = () => send(sending[order] === turn)
      const turn: Promise<Reply> = Promise.resolve(sending[order]).then(next, next)
      sending[order] = turn
      return turn
    },
    /** Names a cart that is about to be sent. It keeps its name until its dishes are placed. */
    nameCart(order: string) {
      const name = read(sentKey(order)) ?? Math.random().toString(36).slice(2)
      write(sentKey(order), name)
      return name
    },
  }
}
