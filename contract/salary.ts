import { body, day, oneOf, text } from './schema.ts'

/** What the signed-in employee earns in a period. */
export interface PaySummary {
  stats: { /** Base pay of the month, in yuan */ base: number }
}

export const salary = {
  /** 0 today, 1 this week, 2 this month, 3 this year */
  'my/salary/': body({
    type: oneOf(0, 1, 2, 3).default(2),
    day: day.default(''),
    step: text.default('0'),
  }).gives<PaySummary>(),
}
