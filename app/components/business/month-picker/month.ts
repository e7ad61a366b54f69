import { ref, watch } from 'vue'
import { today } from '#app/composables/today.ts'
import { momentOf, shopTime, yearMonth } from '#app/utils/date.ts'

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

/**
 * What a chip of the twelve months opens beside the month that is shown: one of the same year, but around New Year the one
 * that has just ended or begun.
 */
export function monthBeside(shown: number, chosen: number) {
  const first = shopTime(shown).startOf('month')
  const present = shopTime().startOf('month')
  const latest = [present, present.subtract(1, 'month')]
  const near = latest.some((month) => month.isSame(first)) && latest.find((month) => month.month() === chosen)
  return momentOf(near || first.month(chosen)) / 1000
}
