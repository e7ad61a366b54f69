import { ref, watch } from 'vue'
import { today } from '#app/composables/today.ts'
import { yearMonth } from '#app/utils/date.ts'

/** Unix seconds of a moment in this month */
export const thisMonth = () => Math.floor(Date.now() / 1000)

/** The month that a page is about. As long as it is this one, it moves on with the calendar. */
export function useMonth(first = thisMonth()) {
  const month = ref(first)
  watch(today, (_, before) => {
    if (yearMonth(month.value) === before.slice(0, 7)) month.value = thisMonth()
  })
  return month
}
