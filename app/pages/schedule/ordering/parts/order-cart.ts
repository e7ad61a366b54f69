import { computed, type Ref } from 'vue'
import type { Dish } from '#contract/kitchen.ts'
import type { Order, OrderDish, OrderProduct } from '#contract/orders.ts'
import { reqOrderDraft } from '#app/api/orders.ts'
import type { useServed } from '#app/composables/served.ts'
import { lookAgain } from '#app/router/stack.ts'
import { useStore } from '#app/store/index.ts'
import { isOffered, setQuantity, type Cart } from '#app/utils/cart.ts'
import { toBody, withNotes } from '#app/utils/cart-lines.ts'
import { toast, toastReply } from '#app/utils/toast.ts'

const quantities = (lines: (OrderDish | OrderProduct)[]) => {
  const sums: Record<string, number> = {}
  for (const line of lines)
    sums[line.dish_id] = (sums[line.dish_id] ?? 0) + ('num' in line ? line.num : line.dishes_number)
  return sums
}

/** The cart of one order, kept after every tap, and the menu that it is filled from. */
export function useOrderCart({ order_sn: order, room_id }: ReturnType<typeof useServed>, menu: Ref<Dish[]>) {
  const store = useStore()
  const cart = computed(() => (store.cartmap[order] ?? {}) as Cart<Dish>)
  const keep = (data: Cart<Dish>) => store.setOrderCart({ key: order, data })

  function change(dish: Dish, quantity: number) {
    setQuantity(cart.value, dish, quantity)
    keep(cart.value)
    void withdraw()
  }

  /**
   * Guests are asked to pay for nothing that they have thought better of: of what waits for its payment stays what the cart
   * still has. What was added since is yet to be ordered.
   */
  const withdraw = () =>
    store.inTurn(order, async (isLast) => {
      if (!isLast) return
      const sent = store.sentCart(order)
      const waiting = Object.entries(store.drafted(order))
      const stays = (id: string, quantity: number) => Math.min(cart.value[id]?.list_num ?? 0, quantity)
      if (!sent || waiting.every(([id, quantity]) => stays(id, quantity) === quantity)) return
      const left = waiting
        .map(([id, quantity]) => ({ ...cart.value[id]!, list_num: stays(id, quantity) }))
        .filter(({ list_num }) => list_num)
      const dishes = toBody(withNotes(order, left))
      const reply = await reqOrderDraft({ order_sn: order, cart: sent, dishes, room_id })
      if (reply.code !== 0) return toastReply(reply)
      if (!Object.keys(cart.value).length) return store.cleanOrderCart(order)
      store.setDrafted(order, Object.fromEntries(left.map(({ id, list_num }) => [id, list_num])))
      // What they have paid so far covers the rest: the kitchen makes it.
      if (left.length && reply.data) {
        toastReply(reply)
        lookAgain()
      }
    })

  /** Finds the cart as it was left, with the stocks of the menu as it is now, and without what that no longer has. */
  function restore() {
    const held = store.getCartmaps(order) as Cart<Dish> | undefined
    if (!held || !menu.value.length) return
    const chosen = Object.values(held)
    const offered = chosen.filter((line) => isOffered(line, menu.value))
    for (const line of offered)
      Object.assign(
        line,
        menu.value.find(({ id }) => id === line.id),
      )
    keep(Object.fromEntries(offered.map((line) => [line.id, line])))
    void withdraw()
    // Whoever took the order may have to ask the guests again.
    const gone = chosen.filter((line) => !offered.includes(line))
    if (gone.length) toast(`菜单已更新，已移出：${gone.map(({ name }) => name).join('、')}`)
  }

  /**
   * What the kitchen has leaves the cart: its payment came later, or the reply to the order was lost.
   * So does what was taken back before it was paid, or it would be ordered again with the next dish. `sent` is the cart
   * that was on its way when the shop was asked for its order.
   */
  function dropPlaced({ dishes, product, payment_scheme }: Order, sent?: string) {
    if (!sent || store.sentCart(order) !== sent) return
    const lines = [...dishes, ...product].filter((line) => line.cart === sent)
    const drafted = store.drafted(order)
    if (!lines.length && !Object.keys(drafted).length) return

    const placed = quantities(lines.filter(({ draft }) => !draft))
    const waiting = quantities(lines.filter(({ draft }) => draft))
    const left = { ...(store.getCartmaps(order) as Cart<Dish>) }
    for (const dish of Object.values(left)) {
      const { id, list_num } = dish
      const waits = waiting[id] ?? 0
      const gone = Math.max(placed[id] ?? 0, (drafted[id] ?? 0) - waits)
      // Guests may have dropped it here, and the answer to that was lost: then it has left the cart already.
      const stays = Math.max(list_num - gone, Math.min(list_num, waits))
      if (gone > 0) setQuantity(left, dish, Math.round(stays * 100) / 100)
    }
    // What still waits for its payment keeps its name: sent again, the cart takes its place.
    if (Object.keys(waiting).length) store.setDrafted(order, waiting)
    else store.cleanOrderCart(order)
    keep(left)
    void withdraw()
    if (!payment_scheme) toast('已下单的菜已移出，不会重复下单')
  }

  return { cart, change, restore, dropPlaced }
}
