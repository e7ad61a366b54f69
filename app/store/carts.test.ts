/*
 * Runs the clean-up of old carts against a mocked order call: three orders have a cart, a fourth
 * has only notes, and those reported as cleared must lose them.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { reqOrderDetail } from '../api/orders.ts'
import { read, write } from '../bridge/storage.ts'
import { notesKey } from './carts.ts'
import { useStore } from './index.ts'

vi.mock('../api/orders.ts', () => ({ reqOrderDetail: vi.fn() }))
vi.mock('../router/stack.ts')

test('what was chosen for guests who have left goes; all else stays, also when the shop does not answer', async () => {
  setActivePinia(createPinia())
  const store = useStore()
  for (const key of ['left', 'eating', 'unknown']) store.setOrderCart({ key, data: { 1: { list_num: 2 } } })
  // No cart is set for this order, so the clean-up can find it by its notes key alone.
  write(notesKey('left too'), [{ id: 1, remark: '少辣' }])
  vi.mocked(reqOrderDetail).mockImplementation(async ({ order_sn }) =>
    order_sn === 'unknown'
      ? { code: 1, data: '请求错误，请稍后重试', unanswered: true }
      : ({ code: 0, data: { cleared: String(order_sn).startsWith('left') } } as never),
  )
  await store.dropOldCarts()
  // getCartmaps falls back to storage, so an order missing here is gone from memory and storage
  // alike.
  expect(['left', 'eating', 'unknown'].filter(store.getCartmaps)).toEqual(['eating', 'unknown'])
  expect(read(notesKey('left too'))).toBeUndefined()
})
