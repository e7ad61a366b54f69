import { computed } from 'vue'
import type { Dish } from '../../../../../contract/kitchen.ts'
import { reqOrderDetail } from '../../../../api/orders.ts'
import { useStore } from '../../../../store/index.ts'
import { setQuantity, type Cart } from '../../../../utils/cart.ts'

/** The cart of one order, kept after every tap. */
export function useOrderCart(order: string) {
  const store = useStore()
  const cart = computed(() => (store.cartmap[order] ?? {}) as Cart<Dish>)
  const keep = (data: Cart<Dish>) => store.setOrderCart({ key: order, data })

  function change(dish: Dish, quantity: number) {
    setQuantity(cart.value, dish, quantity)
    keep(cart.value)
  }

  /** Finds the cart as it was left, at the prices and with the stocks of the menu as it is now. */
  function restore() {
    const held = store.getCartmaps(order) as Cart<Dish> | undefined
    if (!held) return
    const menu = new Map(store.cachedDishes.map((dish) => [dish.id, dish]))
    for (const line of Object.values(held)) Object.assign(line, menu.get(line.id))
    keep(held)
  }

  /** Where guests pay first, the lines go to the kitchen with the payment, and the cart has had its day. */
  async function dropWhenPaid() {
    const drafts = store.getOrderDrafts(order)
    if (!drafts.length) return
    const reply = await reqOrderDetail({ order_sn: order })
    if (reply.code !== 0) return
    const lines = [...reply.data.dishes, ...reply.data.product].filter(({ id }) => drafts.includes(id))
    if (lines.some(({ draft }) => !draft)) return store.cleanOrderCart(order)
    const left = lines.map(({ id }) => id)
    store.setOrderDrafts(order, left)
  }

  return { cart, change, restore, dropWhenPaid }
}
