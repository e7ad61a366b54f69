/*
 * Runs the date arithmetic of periods through tables of cases, and then the chooser component with
 * its popup, chips and calendars stubbed. Kinds go by number: 0 day, 1 week, 2 month, 3 year, 4
 * range. The component tests share a helper that mounts the chooser, picks a kind and hands back
 * the header's button.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import PeriodChooser from './period-chooser.vue'
import { coverageOf, daysOf, dayWith, stepPeriod, type Period } from './period.ts'

test.each([
  [0, '2026-03-15', ['2026-03-15', '2026-03-15']],
  // A Sunday
  [1, '2026-03-15', ['2026-03-09', '2026-03-15']],
  [2, '2024-02-10', ['2024-02-01', '2024-02-29']],
  [3, '2024-02-10', ['2024-01-01', '2024-12-31']],
] as const)('a period of kind %i around %s', (type, day, days) => expect(daysOf({ type, day })).toEqual(days))

// The fixed 2026-12-26 plays today: the week of the 21st is cut off there, while the one from 30
// November is over and keeps its Sunday. A whole month bears its year only when that isn't the
// current one.
test.each([
  [0, '2026-12-26', '2026-12-26'],
  [1, '2026-12-26', '12月21日至26日'],
  [1, '2026-12-02', '11月30日至12月6日'],
  [1, '2026-01-01', '12月29日至1月4日'],
  [2, '2026-12-26', '12月1日至26日'],
  [2, '2026-11-26', '11月'],
  [2, '2025-12-26', '2025年12月'],
  [3, '2026-12-26', '1月1日至12月26日'],
  [3, '2025-12-26', '2025年'],
] as const)('on 26 December the period of kind %i around %s is %s', (type, day, name) =>
  expect(coverageOf({ type, day }, '2026-12-26').join('')).toBe(name),
)

test('a step keeps the day where the next month has it', () => {
  expect(stepPeriod({ type: 2, day: '2024-01-31' }, 1).day).toBe('2024-02-29')
  expect(stepPeriod({ type: 1, day: '2024-01-01' }, -1).day).toBe('2023-12-25')
})

// The smallest of three texts wins: 31 March turned to February gives 2026-02-31, 2026-02-28 and
// 2026-12-26, hence the 28th. A day before the first allowed one is raised to it.
test.each([
  [['2026', '02'], '2026-03-31', '2026-02-28'],
  [['2026', '12'], '2025-12-31', '2026-12-26'],
  [['2014'], '2026-03-31', '2015-01-01'],
  [['2026', '02', '03'], '2026-03-31', '2026-02-03'],
])('with %j turned, %s becomes %s', (turned, day, expected) =>
  expect(dayWith(turned, day, ['2015-01-01', '2026-12-26'])).toBe(expected),
)

const openChooser = (modelValue: Period) => {
  const chips = { name: 'ChoiceChips', template: '<i />', props: ['modelValue', 'names'] }
  const stubs = {
    QnPopup: { template: '<div><slot /></div>' },
    ChoiceChips: chips,
    VanDatePicker: true,
    DayCalendar: true,
  }
  const chooser = mount(PeriodChooser, { props: { modelValue }, global: { stubs } })
  const choose = async (type: number) => {
    ;(chooser.vm as unknown as { open(): void }).open()
    // The await lets Vue render the new kind before the button is looked up.
    await chooser.getComponent(chips).vm.$emit('update:modelValue', type)
    return chooser.get('header > button')
  }
  return { chooser, choose }
}

test('the month that is chosen after a week is that of the day, not of the week’s Monday', async () => {
  const { chooser, choose } = openChooser({ type: 0, day: '2026-12-02' })
  for (const type of [1, 2]) {
    await (await choose(type)).trigger('click')
    const period = chooser.emitted<[{ type: number; day: string }]>('update:modelValue')!.at(-1)![0]
    expect(period).toEqual({ type, day: '2026-12-02' })
    // Plays the parent's half of v-model, so that the month is chosen from the week just emitted.
    // Had that week carried its Monday, 30 November, the month would be November.
    await chooser.setProps({ modelValue: period as never })
  }
})

test('the days of a week are no range that somebody has chosen', async () => {
  const { choose } = openChooser({ type: 1, day: '2026-12-30', end: '2027-01-03' })
  expect((await choose(4)).attributes()).toHaveProperty('disabled')
})
