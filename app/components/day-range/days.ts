import dayjs from 'dayjs'
import { computed, shallowRef } from 'vue'
import { today } from '#app/composables/today.ts'

export interface Days {
  /** YYYY-MM-DD; an empty text leaves that end open */
  start: string
  end: string
  /** The period that they are, if they weren't chosen by hand: it moves on with the calendar. */
  known?: () => Days
}

const format = 'YYYY-MM-DD'
const month = (ago: number) => dayjs(today.value).subtract(ago, 'month')

export const thisDay = (): Days => ({ start: today.value, end: today.value, known: thisDay })
export const thisMonth = (): Days => ({ ...wholeMonth(0), known: thisMonth })
export const lastMonth = (): Days => ({ ...wholeMonth(1), known: lastMonth })
export const monthSoFar = (): Days => ({ ...wholeMonth(0), end: today.value, known: monthSoFar })
export const yearSoFar = (): Days => ({ start: `${today.value.slice(0, 4)}-01-01`, end: today.value, known: yearSoFar })

const wholeMonth = (ago: number) => ({
  start: month(ago).startOf('month').format(format),
  end: month(ago).endOf('month').format(format),
})

/** The days that a page is about, for `<day-range v-model>`: `const days = useDays(thisMonth())`. */
export function useDays(first: Days) {
  const chosen = shallowRef(first)
  return computed({
    get: () => chosen.value.known?.() ?? chosen.value,
    set: (days) => (chosen.value = days),
  })
}
