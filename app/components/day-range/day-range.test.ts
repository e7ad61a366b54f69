/*
 * Drives the day range under a fake clock, once with named periods and a search button and once
 * with ends that may stay open. The date wheel is a stub, so a choice is made by emitting its
 * confirm event with a timestamp.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, watch } from 'vue'
import { setTimeZone } from '#app/utils/date.ts'

// Half a minute before midnight at the end of a month, so that one minute more changes both day
// and month.
beforeEach(() => vi.useFakeTimers({ now: new Date('2026-01-31T23:59:30') }))
afterEach(() => vi.useRealTimers())

const wheel = { name: 'QnDateSelect', template: '<i />', methods: { open: () => {} }, emits: ['confirm'] }

test('a known period moves on at midnight; days chosen by hand stay, and count when they are asked for', async () => {
  // Imported after the fake clock is set, so that whatever these modules read of the time while
  // loading comes from it.
  const { default: DayRange } = await import('./day-range.vue')
  const { thisDay, thisMonth, useDays } = await import('./days.ts')
  const days = useDays(thisDay())
  const asked: string[] = []
  // With a sync flush every change is noted at once, not merged with others of the same tick.
  watch(days, ({ start, end }) => asked.push(`${start} ${end}`), { flush: 'sync' })
  const chips = { name: 'ChoiceChips', template: '<i />', props: ['modelValue', 'names'] }
  const page = mount(
    {
      components: { DayRange },
      setup: () => ({ days, periods: { 今日: thisDay, 本月: thisMonth } }),
      template: '<day-range v-model="days" :periods search />',
    },
    {
      global: {
        stubs: { QnDateSelect: wheel, ChoiceChips: chips, QnButton: { template: '<button class="search" />' } },
      },
    },
  )
  const chip = page.getComponent({ name: 'ChoiceChips' })
  const fields = () => page.findAll('.well').map((field) => field.text())

  await chip.vm.$emit('update:modelValue', 0)
  // Today is already what the page is about, so choosing it asks for nothing.
  expect(asked).toEqual([])
  await chip.vm.$emit('update:modelValue', 1)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(fields()).toEqual(['2026-02-01', '2026-02-28'])

  await page.get('.well').trigger('click')
  page.getComponent({ name: 'QnDateSelect' }).vm.$emit('confirm', { value: Date.parse('2026-01-05T00:00+08:00') })
  await nextTick()
  // The two requests are January, chosen by chip, and February, which came at midnight. The day
  // from the wheel shows in its field but adds none until the search is tapped.
  expect([fields(), asked.length]).toEqual([['2026-01-05', '2026-02-28'], 2])
  await page.get('.search').trigger('click')
  expect([asked.at(-1), chip.props('modelValue')]).toEqual(['2026-01-05 2026-02-28', -1])
  await vi.advanceTimersByTimeAsync(86_400_000)
  // Days chosen by hand carry no known period, so another midnight leaves them alone.
  expect(asked).toHaveLength(3)

  // The shop says at login where it is.
  expect(thisDay().start).toBe('2026-02-02')
  setTimeZone('America/New_York')
  // The clock stands just past midnight on 2 February, when it is still the 1st in New York.
  expect(thisDay().start).toBe('2026-02-01')
})

test('where either end may stay open, one day counts at once, and can be taken away again', async () => {
  const { default: DayRange } = await import('./day-range.vue')
  const global = { stubs: { QnDateSelect: wheel } }
  const page = mount(DayRange, { props: { modelValue: { start: '', end: '' }, clearable: true }, global })
  await page.findAll('.well')[1]!.trigger('click')
  page.getComponent({ name: 'QnDateSelect' }).vm.$emit('confirm', { value: Date.parse('2026-01-05T12:00Z') })
  await nextTick()
  await page.get('.more').trigger('click')
  // The prop is never updated here, so both events are built by the component itself, without a
  // search button.
  expect(page.emitted('update:modelValue')).toEqual([[{ start: '', end: '2026-01-05' }], [{ start: '', end: '' }]])
})
