/*
 * Turns what the model holds for a row into the text that the row shows. The type of the row picks
 * the wording; types without a case of their own look their values up among the choices.
 */
import { datetimes, yearMonth } from '#app/utils/date.ts'
import { choicesOf, isSame, type Held } from './choices.ts'
import type { Row } from './form.ts'

type Day = string | number | undefined

/** The model holds days as texts or in Unix seconds. */
const dayOf = (day: Day) => (typeof day === 'number' ? datetimes(day) : (day ?? ''))

/** What a row shows of its value; nothing where there is none yet. */
export function textOf(row: Row, value: Held): string {
  // One value and several take the same path: 7 becomes [7], a list stays as it is, and null or
  // undefined gives an empty list.
  const values = [value ?? []].flat()
  switch (row.type) {
    case 'date':
      return dayOf(value) || yearMonth(row.value)
    case 'date-range': {
      const [start, end] = values.some(Boolean) ? values.map(dayOf) : [row.startTime, row.endTime].map(yearMonth)
      return `${start}${row.intervals ?? '~'}${end}`
    }
    case 'method':
      return String(row.value ?? '')
    case 'switch':
      return value ? '是' : '否'
    case 'time':
      return value
    case 'dish':
      return values.map(({ name, num }) => (row.withoutCount ? name : `${name} * ${num}`)).join('、')
    case 'employee':
      return values.map(({ name }) => name).join('、')
    default: {
      const choices = choicesOf(row.range ?? row.list ?? row.columns)
      // A value that is not among the choices is left out, so while a list has no data yet the row
      // shows nothing.
      const chosen = values.map((one) => choices.find((choice) => isSame(choice.value, one))?.name)
      return chosen.filter(Boolean).join('、')
    }
  }
}
