import { ref, type Ref } from 'vue'
import type { Order } from '#contract/orders.ts'
import { reqOrder, reqOrderDraft } from '#app/api/orders.ts'
import { reqPayble } from '#app/api/payments.ts'
import { read } from '#app/bridge/storage.ts'
import { back, push, switchTab, useInFront } from '#app/router/stack.ts'
import { useStore } from '#app/store/index.ts'
import { isOffered } from '#app/utils/cart.ts'
import { useDebounceAsync } from '#app/utils/hooks.ts'
import { toast, toastReply } from '#app/utils/toast.ts'
import { toBody, type Line } from './lines.ts'

/** Sends the lines to the kitchen; where guests pay first, `collect` takes their money before. */
export function usePlacing(order: Ref<Order | undefined>, lines: Ref<Line[]>, deposit: number, collect: () => void) {
  const store = useStore()
  const isInFront = useInFront()
  const placing = ref(false)

  async function place({ order_sn, payment_scheme }: Order) {
    const cart = {
      order_sn,
      cart: store.nameCart(order_sn),
      dishes: toBody(lines.value),
      room_id: read('tableId') ?? 0,
    }
    const reply = await (payment_scheme ? reqOrderDraft : reqOrder)(cart)
    if (reply.code !== 0) {
      void lookAtMenu()
      return toastReply(reply)
    }
    // The order waits for its payment with these dishes on it; sent again, the cart takes their place.
    if (payment_scheme) {
      store.setDrafted(order_sn, Object.fromEntries(lines.value.map(({ id, list_num }) => [id, Number(list_num)])))
      return void (isInFront() && collect())
    }
    toast(reply.data, { icon: 'success' })
    store.cleanOrderCart(order_sn)
    if (isInFront()) await leave(order_sn)
  }

  /** A dish may have run out, or cost more by now: the menu says so, and there the guests choose again. */
  async function lookAtMenu() {
    const isLoaded = await store.saveDishes()
    const isChanged = () => lines.value.some((line) => !isOffered(line, store.cachedDishes))
    if (isLoaded && isInFront() && isChanged()) void back()
  }

  /** What is placed can't be placed again: menu and cart close, also under the collection of a deposit. */
  async function leave(order_sn: string) {
    const due = deposit > 0 ? await reqPayble({ order_sn }) : undefined
    await switchTab('/pages/schedule/reservation/table')
    if (due?.code === 0) await push('/pages/member/codePayment/index', { qrcode: due.data.qrcode })
    else if (due) toastReply(due)
  }

  const { execAsync } = useDebounceAsync(async () => {
    if (!order.value) return
    placing.value = true
    await place(order.value).finally(() => (placing.value = false))
  })

  return { placing, submit: execAsync }
}
