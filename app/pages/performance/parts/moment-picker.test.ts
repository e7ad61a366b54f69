/*
 * Drives the moment picker through stubbed wheels under a faked clock, confirming without turning
 * them, and checks the time it returns.
 */
import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import MomentPicker from './moment-picker.vue'

afterEach(() => vi.useRealTimers())

test('a rule that is started and later stopped with the minute that the picker opens on changes at once both times', async () => {
  const wheels = { name: 'VanPickerGroup', template: '<i />', emits: ['confirm'] }
  const stubs = { QnPopup: { template: '<div><slot /></div>' }, VanPickerGroup: wheels }
  // One picker serves all three calls, so the last can find the time chosen before it.
  const picker = mount(MomentPicker, { global: { stubs } })
  const choose = async (now: string) => {
    vi.useFakeTimers({ now: new Date(now) })
    // Not awaited here: the promise settles only after the confirm event below.
    const moment = picker.vm.choose('定时启用')
    picker.getComponent(wheels).vm.$emit('confirm')
    return moment
  }
  expect(await choose('2026-01-31T23:59:30')).toBe('2026-01-31 23:59:00')
  expect(await choose('2026-02-01T00:05:10')).toBe('2026-02-01 00:05:00')
  // One that is still to come stays.
  expect(await choose('2026-01-31T23:50:00')).toBe('2026-02-01 00:05:00')
})
