/*
 * Sends global loading events to the bar under fake timers and checks when its mask shows, and
 * with which text.
 */
import { mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { emit } from '#app/bridge/events.ts'
import QnNavBar from './qn-nav-bar.vue'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('the mask of a new request outlives the end of the last one', async () => {
  const bar = mount(QnNavBar, { global: { plugins: [createPinia()] } })
  const mask = async (ms = 0) => {
    await vi.advanceTimersByTimeAsync(ms)
    return bar.find('[role=status]').exists() && bar.get('[role=status]').text()
  }
  const start = (title?: string) => emit('global-loading-start', { title })
  const end = () => emit('global-loading-end', { status: 'success' })

  start('保存中')
  // A second start leaves the text of the running mask alone.
  start('另一个')
  expect(await mask()).toBe('保存中')
  end()
  expect(await mask(400)).toBe('保存中')
  start('查询中')
  // By now 800 ms have passed since the first end, which must not take away the mask of the newer
  // request.
  expect(await mask(400)).toBe('查询中')
  end()
  expect(await mask(500)).toBe(false)
  start()
  expect(await mask()).toBe('查询中')
})
