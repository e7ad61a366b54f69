import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import type { ApiReply } from '#contract/reply.ts'
import LoadedView from '../components/loaded-view/loaded-view.vue'
import { useRecord } from './record.ts'

vi.mock('../bridge/dialogs.ts', () => ({ showToast: vi.fn() }))

test('a page shows the answer to its latest question, and a failure as one', async () => {
  const day = ref(1)
  const waiting: ((reply: ApiReply<string[]>) => void)[] = []
  const ask = () => new Promise<ApiReply<string[]>>((resolve) => waiting.push(resolve))
  const page = mount(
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
    return page.text()
  }
  expect(page.text()).toBe('加载中')
  expect(await answer({ code: 1, data: '网络异常' })).toContain('网络异常')
  await page.get('button').trigger('click')
  expect(await answer({ code: 0, data: [] })).toBe('暂无订单')

  // Another day: what was asked for the one before no longer counts.
  await page.get('i').trigger('click')
  day.value = 2
  await nextTick()
  expect(page.text()).toBe('加载中')
  expect(await answer({ code: 0, data: ['第二天'] }, 1)).toBe('第二天')
  expect(await answer({ code: 0, data: ['第一天'] })).toBe('第二天')

  // What is there stays, whatever becomes of a look at it anew.
  await page.get('i').trigger('click')
  expect(await answer({ code: 1, data: '网络异常' })).toBe('第二天')
})
