import { read } from '../bridge/storage.ts'
import { useQuery } from '../router/stack.ts'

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
