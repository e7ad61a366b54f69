/*
 * Mounts the button bar and checks which taps come out as `click` events, what such an event
 * carries, and how a debounce swallows repeated taps.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import QnBottomButtonGroup from './qn-bottom-button-group.vue'

test('taps reach the page with their button, unless the button is disabled', async () => {
  const buttons = [{ title: '编辑' }, { title: '删除', disabled: true }]
  const bar = mount(QnBottomButtonGroup, { props: { buttons } })
  for (const button of bar.findAll('button')) await button.trigger('click')
  expect(bar.emitted('click')).toEqual([[buttons[0], 0]])

  // With an empty list the bar falls back to one button made from `title`, whose event carries no
  // arguments.
  await bar.setProps({ buttons: [], title: '保存' })
  await bar.get('button').trigger('click')
  expect(bar.emitted('click')![1]).toEqual([])
})

test('one order for a burst of taps', async () => {
  vi.useFakeTimers()
  const bar = mount(QnBottomButtonGroup, { props: { title: '下单', debounce: 3000 } })
  // The taps fall at 0, 1000 and 3500 ms. The third counts although it comes only 2500 ms after
  // the swallowed second, so a swallowed tap must not prolong the wait.
  for (const wait of [0, 1000, 2500]) {
    vi.advanceTimersByTime(wait)
    await bar.get('button').trigger('click')
  }
  expect(bar.emitted('click')).toHaveLength(2)
  vi.useRealTimers()
})
