/*
 * Runs a form on a record outside any component, with a mocked request, and checks both the values
 * it takes over and the types of its rows.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import type { FormRow } from '../components/qn-form/form.ts'
import { useForm } from './form.ts'
import { useRecord } from './record.ts'

// The page counts as in front and is never seen anew, so the record is asked for again only by
// `reload`.
vi.mock('../router/stack.ts', () => ({ useInFront: () => () => true, useSeen: () => ref(0) }))

test('a form takes what the record has, in the types it starts with, and keeps what was typed since', async () => {
  const ask = vi.fn().mockResolvedValue({ code: 0, data: { id: 7, name: null, price: 12.5, vip: 1 } })
  // Gives watchers and `onScopeDispose` the scope that a component would otherwise provide.
  await effectScope().run(async () => {
    const dish = useRecord<{ id: number; name: string | null; price: number; vip: 0 | 1 }>(ask)
    const form = useForm({ name: '无名', price: '', vip: false }, dish)
    await flushPromises()
    // null leaves the starting "无名", 12.5 becomes text because `price` starts as text, and 1
    // becomes true.
    expect(form).toEqual({ name: '无名', price: '12.5', vip: true })
    form.price = '13'
    await dish.reload()
    expect(form.price).toBe('13')

    const rows: FormRow<typeof form>[] = [
      { type: 'amount', name: 'price' },
      // @ts-expect-error: the form has no such field
      { type: 'amount', name: 'prize' },
      // @ts-expect-error: a switch writes no text
      { type: 'switch', name: 'price' },
      // @ts-expect-error: the field takes texts
      { type: 'action', name: 'name', list: [{ name: '男', value: 1 }] },
    ]
    expect(rows).toHaveLength(4)
  })
})
