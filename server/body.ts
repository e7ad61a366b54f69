import { config, type ZodError, type ZodType } from 'zod'
import { refuse } from './shop/refusal.ts'

const malformed = '提交有误，请重新打开本页'
// What the contract has no words for is no fault of the person who reads this.
config({ customError: () => malformed })

/** What a phone sent, as the contract wants it. */
export function check<Checked>(schema: ZodType<Checked>, sent: unknown) {
  const result = schema.safeParse(sent)
  return result.success ? result.data : refuse(explain(schema, result.error))
}

export function parse(sent: string): unknown {
  try {
    const value: unknown = JSON.parse(sent)
    return isShallow(value) ? value : refuse(malformed)
  } catch {
    return refuse(malformed)
  }
}

/** No call asks for more levels than a few. Whatever walks through a hundred thousand of them runs out of stack. */
function isShallow(value: unknown) {
  let level = [value]
  for (let depth = 0; depth < 20 && level.length; depth++)
    level = level.flatMap((part) => (part && typeof part === 'object' ? Object.values(part) : []))
  return !level.length
}

/** What is wrong, under the name that the form gives the field. */
function explain(schema: ZodType, { issues: [issue] }: ZodError) {
  const { message, path } = issue!
  return message === malformed ? message : `${nameOf(schema, path)}${message}`
}

interface Parts {
  /** What optional fields, defaults and the like are wrapped around */
  innerType?: ZodType
  in?: ZodType
  /** Of a union: the last one is what is asked for, where others stand for nothing */
  options?: ZodType[]
  shape?: Record<PropertyKey, ZodType>
  element?: ZodType
  valueType?: ZodType
}

/** The name nearest to the fault; without any, what all fields of its type are called. */
export function nameOf(schema: ZodType, path: PropertyKey[]) {
  let [name, title] = ['', '']
  const steps = [...path]
  for (let part: ZodType | undefined = schema; part;) {
    const about = part.meta()
    name = about?.description ?? name
    title = about?.title ?? title
    const { innerType, in: input, options, shape, element, valueType } = part.def as Parts
    part = innerType ?? input ?? options?.at(-1)
    if (!part && steps.length) {
      const step = steps.shift()!
      part = shape?.[step] ?? element ?? valueType
    }
  }
  return name || title
}
