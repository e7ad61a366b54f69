import { ref, watch } from 'vue'
import type { ApiReply } from '#contract/reply.ts'
import type { Period } from '#app/components/business/period-picker/period.ts'
import { adapt, useRecord } from '#app/composables/record.ts'

/**
 * Figures of a period, and which of them the chart is to show. The answer keeps which one it was asked for: the next may
 * take its time, or fail.
 */
export function useCharted<Figures>(period: () => Period, ask: (card: number) => Promise<ApiReply<Figures>>) {
  const card = ref(0)
  const figures = useRecord(
    () => {
      const drawn = card.value
      return adapt(ask(drawn), (answer) => ({ ...answer, drawn }))
    },
    { of: period },
  )
  watch(card, figures.reload)
  return { card, figures }
}
