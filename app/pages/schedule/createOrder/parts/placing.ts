import { inject, ref, type Ref } from 'vue'
import type { Order } from '../../../../../contract/orders.ts'
import { reqOrder, reqOrderDraft } from '../../../../api/orders.ts'
import { reqPayble } from '../../../../api/payments.ts'
import { showToast } from '../../../../bridge/dialogs.ts'
import { read } from '../../../../bridge/storage.ts'
import { pageKey, push, switchTab, top } from '../../../../router/stack.ts'
import { useStore } from '../../../../store/index.ts'
import { useDebounceAsync } from '../../../../utils/hooks.ts'
import { toastReply } from '../../../../utils/toast.ts'
import { forgetLines, toBody, type Line } from './lines.ts'

/** Sends the lines to the kitchen; where guests pay first, `collect` takes their money before. */
export function usePlacing(order: Ref<Order | undefined>, lines: Ref<Line[]>, deposit: number, collect: () => void) {
  const store = useStore()
  const page = inject(pageKey)
  const placing = ref(false)

  async function place({ order_sn, payment_scheme }: Order) {
    const cart = { dishes: toBody(lines.value), room_id: read<number>('tableId') ?? 0 }
    if (payment_scheme) return draft(order_sn, cart)

    const reply = await reqOrder({ order_sn, ...cart })
    if (reply.code !== 0) return toastReply(reply)
    void showToast(reply.data, { icon: 'success' })
    store.cleanOrderCart(order_sn)
    forgetLines(order_sn)
    if (top.value === page) await leave(order_sn)
  }

  /** The order waits for its payment with these lines on it; sent again, they replace what was sent before. */
  async function draft(order_sn: string, cart: Omit<Parameters<typeof reqOrder>[0], 'order_sn'>) {
    const reply = await reqOrderDraft({ order_sn, ...cart, instead: store.getOrderDrafts(order_sn) })
    if (reply.code !== 0) return toastReply(reply)
    store.setOrderDrafts(order_sn, reply.data.lines)
    if (top.value === page) collect()
  }

  /** What is placed can't be placed again: menu and cart close, also under the collection of a deposit. */
  async function leave(order_sn: string) {
    const due = deposit > 0 ? await reqPayble({ order_sn }) : undefined
    await switchTab('/pages/schedule/reservation/table')
    if (due?.code === 0) await push(`/pages/member/codePayment/index?qrcode=${due.data.qrcode}`)
    else if (due) toastReply(due)
  }

  const { execAsync } = useDebounceAsync(async () => {
    if (!order.value) return
    placing.value = true
    await place(order.value).finally(() => (placing.value = false))
  })

  return { placing, submit: execAsync }
}
