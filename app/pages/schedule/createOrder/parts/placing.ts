import { ref, type Ref } from 'vue'
import type { Order } from '#contract/orders.ts'
import { reqOrder, reqOrderDraft } from '#app/api/orders.ts'
import { reqPayble } from '#app/api/payments.ts'
import { ofOrder } from '#app/composables/served.ts'
import { back, push, setOut, switchTab, useThisPage } from '#app/router/stack.ts'
import { useStore } from '#app/store/index.ts'
import { isOffered } from '#app/utils/cart.ts'
import { toBody, type Line } from '#app/utils/cart-lines.ts'
import { useDebounceAsync } from '#app/utils/hooks.ts'
import { toast, toastReply } from '#app/utils/toast.ts'

interface Placed {
  order: Ref<Order | undefined>
  lines: Ref<Line[]>
  room_id?: string | number
  deposit: number
}

/** Sends the lines to the kitchen; where guests pay first, `collect` takes their money before. */
export function usePlacing({ order, lines, room_id = 0, deposit }: Placed, collect: () => void) {
  const store = useStore()
  const page = useThisPage()
  const placing = ref(false)

  async function place({ order_sn, payment_scheme }: Order) {
    const lead = setOut()
    const cart = { order_sn, cart: store.nameCart(order_sn), dishes: toBody(lines.value), room_id }
    const reply = await store.inTurn(order_sn, () => (payment_scheme ? reqOrderDraft : reqOrder)(cart))
    if (reply.code !== 0) {
      void lookAtMenu(lead)
      return toastReply(reply)
    }
    // The order waits for its payment with these dishes on it; sent again, the cart takes their place.
    if (payment_scheme && !reply.data) {
      store.setDrafted(order_sn, Object.fromEntries(lines.value.map(({ id, list_num }) => [id, Number(list_num)])))
      return lead(collect)
    }
    toast(reply.data, { icon: 'success' })
    store.cleanOrderCart(order_sn)
    await lead(() => leave(order_sn))
    // What is placed can't be placed again, also by who has left.
    if (page.isOpen()) page.close()
  }

  /** A dish may have run out, or cost more by now: the menu says so, and there the guests choose again. */
  async function lookAtMenu(lead: ReturnType<typeof setOut>) {
    const isLoaded = await store.saveDishes()
    if (isLoaded && lines.value.some((line) => !isOffered(line, store.cachedDishes))) await lead(() => back())
  }

  /** Menu and cart close, also under the collection of a deposit. */
  async function leave(order_sn: string) {
    const lead = setOut()
    const due = deposit > 0 ? await reqPayble({ order_sn }) : undefined
    if (due && due.code !== 0) toastReply(due)
    await lead(() => {
      const moved = switchTab('/pages/schedule/reservation/table')
      if (due?.code !== 0) return moved
      return push('/pages/member/codePayment/index', { ...ofOrder(order_sn), qrcode: due.data.qrcode })
    })
  }

  const { execAsync } = useDebounceAsync(async () => {
    if (!order.value) return
    placing.value = true
    await place(order.value).finally(() => (placing.value = false))
  })

  return { placing, submit: execAsync }
}
