/*
 * Checks `useRecord` twice: through a mounted `<loaded-view>`, by the text it shows, and in a bare
 * scope, by how often it asks. The router stack is replaced by two refs: raising `seen` stands for
 * the page being seen again, `isInFront` for whether it lies on top.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import type { ApiReply } from '#contract/reply.ts'
import LoadedView from '../components/loaded-view/loaded-view.vue'
import { useRecord } from './record.ts'

vi.mock('../bridge/dialogs.ts', () => ({ showToast: vi.fn() }))
const page = { isInFront: ref(true), seen: ref(0) }
vi.mock('../router/stack.ts', () => ({ useInFront: () => () => page.isInFront.value, useSeen: () => page.seen }))

test('a page shows the answer to its latest question, and a failure as one', async () => {
  const day = ref(1)
  const waiting: ((reply: ApiReply<string[]>) => void)[] = []
  // Stays open until `answer` resolves it, so that answers can come in the wrong order.
  const ask = () => new Promise<ApiReply<string[]>>((resolve) => waiting.push(resolve))
  const view = mount(
    {
      components: { LoadedView },
      setup: () => ({ orders: useRecord(ask, { of: () => day.value }) }),
      template:
        '<i @click="orders.reload" /><loaded-view v-slot="{ data }" :of="orders" empty="暂无订单">{{ data[0] }}</loaded-view>',
    },
    { global: { mocks: { CDN_URL: '' } } },
  )
  const answer = async (reply: ApiReply<string[]>, which = 0) => {
    waiting.splice(which, 1)[0]!(reply)
    await flushPromises()
    return view.text()
  }
  expect(view.text()).toBe('加载中')
  expect(await answer({ code: 1, data: '网络异常' })).toContain('网络异常')
  await view.get('button').trigger('click')
  // An empty array is an answer too: the state is "empty", not "failed" or "loading".
  expect(await answer({ code: 0, data: [] })).toBe('暂无订单')

  // Another day: what was asked for the one before no longer counts.
  await view.get('i').trigger('click')
  day.value = 2
  await nextTick()
  expect(view.text()).toBe('加载中')
  // The reload for day 1 is still first in the queue, so index 1 is the question for day 2.
  expect(await answer({ code: 0, data: ['第二天'] }, 1)).toBe('第二天')
  expect(await answer({ code: 0, data: ['第一天'] })).toBe('第二天')

  // What is there stays, whatever becomes of a look at it anew.
  await view.get('i').trigger('click')
  // With data there the failure goes to a toast, and the state stays "there".
  expect(await answer({ code: 1, data: '网络异常' })).toBe('第二天')
})

test('what is seen again is asked again, once it is seen, and stays on the screen meanwhile', async () => {
  const { seen, isInFront } = page
  const [day, open] = [ref(1), ref(false)]
  const ask = vi.fn(async () => ({ code: 0, data: day.value }) as const)
  const records = effectScope().run(() => ({
    figures: useRecord(ask, { of: () => [day.value] }),
    sheet: useRecord(ask, { panel: open }),
    code: useRecord(ask, { once: true }),
  }))!
  // Clears the count, so each number below is of the questions since the last look.
  const asked = async () => {
    await flushPromises()
    const { length } = ask.mock.calls
    ask.mockClear()
    return length
  }
  // The figures and the code; the sheet is closed and waits.
  expect(await asked()).toBe(2)
  seen.value++
  await nextTick()
  expect(records.figures.state.value).toBe('there')
  // The figures alone: the code is asked for once, and the sheet is still closed.
  expect(await asked()).toBe(1)

  // Another day begins while the page lies under others: its figures go, also those on their way, and are asked for when
  // they are wanted.
  let arrive = () => {}
  // Holds back this one answer until `arrive` is called.
  ask.mockImplementationOnce(() => new Promise((resolve) => (arrive = () => resolve({ code: 0, data: 1 }))))
  void records.figures.reload()
  isInFront.value = false
  day.value = 2
  // This is the reload itself; the change of day adds none while the page is covered.
  expect(await asked()).toBe(1)
  arrive()
  // The late answer for day 1 is dropped, so no figures of the wrong day appear.
  expect([await asked(), records.figures.data.value]).toEqual([0, undefined])
  isInFront.value = true
  seen.value++
  expect([await asked(), records.figures.data.value]).toEqual([1, 2])

  open.value = true
  expect(await asked()).toBe(1)
  seen.value++
  // The figures and the sheet, now that it is open; the code still isn't asked for again.
  expect(await asked()).toBe(2)
})
