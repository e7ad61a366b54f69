import type { Table } from '#contract/tables.ts'
import { reqSearchOrder } from '#app/api/orders.ts'
import { write } from '#app/bridge/storage.ts'
import { push } from '#app/router/stack.ts'
import { toastReply } from '#app/utils/toast.ts'

/** From here on the menu, the order view and the checkout work for this order and its table. */
export function takeUp(table: Table, order_sn: string) {
  write('orderSn', order_sn)
  write('tableId', table.id)
  write('tableInfo', table)
}

export const openMenu = ({ area_name, name }: Table, order_sn: string, more: { pre_deposit?: number } = {}) =>
  push('/pages/schedule/ordering/index', { _: order_sn, area: area_name, table_name: name, ...more })

export const openOrderView = ({ area_name, name }: Table, order_sn: string) =>
  push('/pages/schedule/createOrder/indexView', { _: order_sn, area_name, name })

/** Opens the order of a table: the menu as long as guests have ordered nothing, else what they ordered. */
export async function openOrder(table: Table) {
  const reply = await reqSearchOrder({ room_id: table.id })
  const order_sn = reply.code === 0 ? reply.data.order_sn : table.merge_sn
  if (!order_sn) return toastReply(reply)
  takeUp(table, order_sn)
  const isNew = table.status < 2 && reply.code === 0 && !reply.data.dishes.length
  await (isNew ? openMenu : openOrderView)(table, order_sn)
}
