import type { ZodObject, ZodType } from 'zod'
import { nameOf } from './body.ts'
import { refuse } from './shop/refusal.ts'

/**
 * All that a form would send of a record, when it sent what was changed. `was` tells what the form had of these fields:
 * one that has another value by now was changed by somebody else, and is not overwritten unseen. Of choices, each counts
 * by itself: what both have ticked and taken away comes together.
 */
export function complete(schema: ZodObject, sent: object, record: object) {
  const { was = {} } = sent as { was?: object }
  const whole: Record<string, unknown> = { ...record, ...sent }
  for (const [name, field] of Object.entries(schema.shape as Record<string, ZodType>)) {
    if (!(name in was)) continue
    const [held, seen, wanted] = [record, was, sent].map((fields) => meaning(field, fields[name as never]))
    if (isChoices(held) && isChoices(seen) && isChoices(wanted))
      whole[name] = [...new Set([...held, ...wanted])].filter((one) =>
        (wanted.includes(one) === seen.includes(one) ? held : wanted).includes(one),
      )
    else if (![seen, wanted].map(text).includes(text(held))) refuse(`${nameOf(schema, [name])}刚被他人修改，请重新打开`)
  }
  return whole
}

/** Sums and codes come as numbers or as texts. */
function meaning(field: ZodType, value: unknown) {
  const { data = value } = field.safeParse(value)
  return data
}

const isChoices = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.every((one) => typeof one !== 'object')

/** What is not there comes in many ways. */
const text = (value: unknown) => JSON.stringify(!value || (Array.isArray(value) && !value.length) ? '' : value)
