import type { Table } from '#contract/tables.ts'
import { reqSearchOrder } from '#app/api/orders.ts'
import { write } from '#app/bridge/storage.ts'
import { ofOrder } from '#app/composables/served.ts'
import { lookAgain, push, setOut } from '#app/router/stack.ts'
import { toastReply } from '#app/utils/toast.ts'

/** For pages that are opened without an order: they take this one. */
function takeUp(table: Table, order_sn: string) {
  write('orderSn', order_sn)
  write('tableId', table.id)
  write('tableInfo', table)
}

/** `later`: the guests come on another day. */
export function openMenu(table: Table, order_sn: string, more: { pre_deposit?: number; later?: 1 } = {}) {
  takeUp(table, order_sn)
  const { id, area_name: area, name: table_name } = table
  return push('/pages/schedule/ordering/index', { ...ofOrder(order_sn, id), area, table_name, ...more })
}

function openOrderView(table: Table, order_sn: string) {
  takeUp(table, order_sn)
  const { id, area_name, name } = table
  return push('/pages/schedule/createOrder/indexView', { ...ofOrder(order_sn, id), area_name, name })
}

/** Opens the order of a table: the menu as long as guests have ordered nothing, else what they ordered. */
export async function openOrder(table: Table) {
  const lead = setOut()
  const reply = await reqSearchOrder({ room_id: table.id })
  const order_sn = reply.code === 0 ? reply.data.order_sn : table.merge_sn
  if (!order_sn) {
    toastReply(reply)
    // The table is another one than the map shows.
    if (reply.code !== 0 && !reply.unanswered) lookAgain()
    return
  }
  const isNew = table.status < 2 && reply.code === 0 && !reply.data.dishes.length
  await lead(() => (isNew ? openMenu : openOrderView)(table, order_sn))
}
