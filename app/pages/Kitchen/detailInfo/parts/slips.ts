import { reqDishesList } from '#app/api/kitchen.ts'
import { confirm } from '#app/bridge/dialogs.ts'

interface Priced {
  name: string
  selling_price?: number | string
  vip_price?: number | string
}

/** Asks about what may be a slip, before it is saved. What the item had `before` was meant. */
export async function isMeant(item: Priced, before?: Priced & { id: number }) {
  const name = item.name.trim()
  const [price, vip] = [Number(item.selling_price), Number(item.vip_price ?? 0)]
  const isPriced = before && price === before.selling_price && vip === before.vip_price
  if (vip > price && !isPriced && !(await confirm('会员价高于售价，确定要提交吗'))) return false
  if (!name || name === before?.name) return true
  const found = await reqDishesList({ key: name, nopage: 1 })
  const hasTwin = found.code === 0 && found.data.some((other) => other.name === name && other.id !== before?.id)
  return !hasTwin || confirm(`已有${name}，确定要再加一个吗`)
}
