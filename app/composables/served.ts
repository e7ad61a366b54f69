import { reqOrderDetail } from '../api/orders.ts'
import { read } from '../bridge/storage.ts'
import { setOut, switchTab, useQuery } from '../router/stack.ts'
import { useStore } from '../store/index.ts'
import { toast } from '../utils/toast.ts'

/** What every page gets that is opened from an order: `push('/pages/…', ofOrder(order_sn, room_id))`. */
export const ofOrder = (order_sn: string, room_id?: number | string) => ({ _: order_sn, ...(room_id && { room_id }) })

/**
 * The order that this page is about, and the table that it was opened from. They came with the page, which keeps to them
 * whatever is opened after it. A page that was opened from no order takes the one last opened on the table map.
 */
export function useServed() {
  const { _: order_sn, room_id } = useQuery()
  return order_sn ? { order_sn, room_id } : { order_sn: read('orderSn') ?? '', room_id: read('tableId') }
}

/** The table of each order, as this phone has last told it. */
const tableOf = new Map<string, string>()

/**
 * For pages on which dishes are chosen: `const look = useGuests(served, table_name)` asks who sits there
 * now. Colleagues may have moved the guests, which is told once. An order that takes no more dishes
 * leads to the table map, with the reason.
 */
export function useGuests({ order_sn, room_id }: ReturnType<typeof useServed>, table_name?: string) {
  if (table_name) tableOf.set(order_sn, table_name)

  return async (lead = setOut()) => {
    const reply = await reqOrderDetail({ order_sn, room_id })
    if (reply.code !== 0) return reply
    const { closed, cleared, table } = reply.data
    if (closed) {
      // What was chosen for guests who have left is for nobody else.
      if (cleared) useStore().cleanOrderCart(order_sn)
      return void lead(() => {
        toast(closed)
        return switchTab('/pages/schedule/reservation/table')
      })
    }
    const before = tableOf.get(order_sn)
    if (before && table.name && table.name !== before) toast(`客人已换到${table.name}`)
    tableOf.set(order_sn, table.name)
    return reply
  }
}
