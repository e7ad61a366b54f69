/*
 * Tests the drop-down list by itself and inside a small page. The first test follows one choice
 * from opening through search to the emitted option; the second tells taps on the opening button
 * from taps elsewhere.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import QnSelect from './qn-select.vue'

const columns = [
  { id: 1, title: '王小芳', short: 'wxf', pinyin: 'wangxiaofang' },
  { id: 2, title: '陈志强', short: 'czq', pinyin: 'chenzhiqiang' },
]
const anchor = { left: 20, top: 100, width: 300, height: 40 }

test('opens under its box, finds by name or spelling, hands back the option and closes', async () => {
  const select = mount(QnSelect, { props: { columns, filter: true } })
  const titles = () => select.findAll('[role=option]').map((option) => option.text())
  select.vm.toggle(anchor)
  await flushPromises()
  expect(select.get<HTMLElement>('.panel').element.style).toMatchObject({ left: '20px', width: '300px' })
  // "CZ" finds "czq" whatever the case, and "xiao" stands in the middle of "wangxiaofang". Each
  // keyword replaces the one before.
  for (const [keyword, found] of Object.entries({ 小芳: '王小芳', CZ: '陈志强', xiao: '王小芳' })) {
    await select.get('input').setValue(keyword)
    expect(titles(), keyword).toEqual([found])
  }
  await select.get('[role=option]').trigger('click')
  // Only `id` and `title` are handed back; the spellings used for the search stay behind.
  expect(select.emitted('click')).toEqual([[{ id: 1, title: '王小芳' }]])
  expect(titles()).toEqual([])
})

test('a tap elsewhere closes it, but not the tap that opened it', async () => {
  vi.useFakeTimers()
  const page = mount(
    {
      components: { QnSelect },
      data: () => ({ anchor, columns }),
      template:
        '<button @click="$refs.select.toggle(anchor)">请选择</button><p>别处</p><qn-select ref="select" :columns />',
    },
    { attachTo: document.body },
  )
  const shown = () => page.find('[role=listbox]').exists()
  const tap = async (element: string) => {
    await page.get(element).trigger('click')
    await vi.runAllTimersAsync()
  }
  await tap('button')
  expect(shown()).toBe(true)
  await tap('p')
  expect(shown()).toBe(false)
  // The first tap opens the list again, the second on the same button closes it.
  await tap('button')
  await tap('button')
  expect(shown()).toBe(false)
  vi.useRealTimers()
})
