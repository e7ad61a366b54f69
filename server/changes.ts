import type { ZodObject, ZodType } from 'zod'
import { nameOf } from './body.ts'
import { refuse } from './shop/refusal.ts'

/**
 * All that a form would send of a record, when it sent what was changed. `was` tells what the form had of these fields:
 * one that has another value by now was changed by somebody else, and is not overwritten unseen.
 */
export function complete(schema: ZodObject, sent: object, record: object) {
  const { was = {} } = sent as { was?: object }
  for (const [name, field] of Object.entries(schema.shape as Record<string, ZodType>)) {
    if (!(name in was)) continue
    const [held, seen, wanted] = [record, was, sent].map((fields) => meaning(field, fields[name as never]))
    if (held !== seen && held !== wanted) refuse(`${nameOf(schema, [name])}刚被他人修改，请重新打开`)
  }
  return { ...record, ...sent }
}

/** Sums and codes come as numbers or as texts, choices in any order, and what is not there in many ways. */
function meaning(field: ZodType, value: unknown) {
  const { data = value } = field.safeParse(value)
  const isList = Array.isArray(data)
  if (!data || (isList && !data.length)) return ''
  return JSON.stringify(isList && typeof data[0] !== 'object' ? data.toSorted() : data)
}
