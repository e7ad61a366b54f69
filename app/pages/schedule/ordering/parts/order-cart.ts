import { computed } from 'vue'
import type { Dish } from '#contract/kitchen.ts'
import { reqOrderDetail } from '#app/api/orders.ts'
import { useStore } from '#app/store/index.ts'
import { setQuantity, type Cart } from '#app/utils/cart.ts'
import { toast } from '#app/utils/toast.ts'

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

  /** What the kitchen has leaves the cart: its payment came later, or the reply to the order was lost. */
  async function dropPlaced() {
    const sent = store.sentCart(order)
    if (!sent) return
    const reply = await reqOrderDetail({ order_sn: order })
    if (reply.code !== 0 || store.sentCart(order) !== sent) return
    const lines = [...reply.data.dishes, ...reply.data.product].filter((line) => line.cart === sent && !line.draft)
    if (!lines.length) return

    const left = { ...(store.getCartmaps(order) as Cart<Dish>) }
    for (const line of lines) {
      const dish = left[line.dish_id]
      const placed = 'num' in line ? line.num : line.dishes_number
      if (dish) setQuantity(left, dish, Math.round((dish.list_num - placed) * 100) / 100)
    }
    store.cleanOrderCart(order)
    if (Object.keys(left).length) keep(left)
    if (!reply.data.payment_scheme) toast('上次提交的菜品已下单')
  }

  return { cart, change, restore, dropPlaced }
}
