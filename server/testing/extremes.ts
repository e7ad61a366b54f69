import type { ZodType } from 'zod'

type Extremes = [smallest: unknown, largest: unknown]

interface Parts {
  type: string
  innerType: ZodType
  in: ZodType
  out: ZodType
  options: ZodType[]
  shape: Record<string, ZodType>
  element: ZodType
  keyType: ZodType
  valueType: ZodType
  values: unknown[]
  entries: Record<string, unknown>
  checks?: { _zod: { def: { maximum?: number } } }[]
}

/** Whether a field takes its largest value, by its place in the body. With these, any two fields meet in every way. */
const mixtures: ((place: number) => boolean)[] = [
  () => false,
  () => true,
  ...[1, 2, 4].flatMap((bit) => [(place: number) => !(place & bit), (place: number) => !!(place & bit)]),
]

/** Bodies of the smallest and largest values that a call's contract lets through. */
export const extremeBodies = (schema: ZodType) => mixtures.map((isLarge) => bodyOf(schema, isLarge, 1000))

function bodyOf(schema: ZodType, isLarge: (place: number) => boolean, items: number): object {
  const { shape } = schema.def as unknown as Parts
  const body = Object.fromEntries(
    Object.entries(shape).map(([name, field], place) => [name, extremesOf(field, name, items)[Number(isLarge(place))]]),
  )
  // The server takes a megabyte.
  return Buffer.byteLength(JSON.stringify(body)) > 1e6 ? bodyOf(schema, isLarge, items / 2) : body
}

/** A type without a limit, or one whose limits can't be told, has no place in the contract. */
function extremesOf(schema: ZodType, name: string, items: number): Extremes {
  const examples = schema.meta()?.examples
  if (examples) return examples as Extremes
  const { type, ...parts } = schema.def as unknown as Parts
  const of = (part: ZodType) => extremesOf(part, name, items)
  const limited = (least: unknown, most: unknown) => {
    if (least === null || most === null || Number(most) > 1e12) throw new Error(`“${name}” has no limit`)
    return [least, most] as Extremes
  }

  if (type === 'pipe') return of(parts.out.type === 'transform' ? parts.in : parts.out)
  if (type === 'union') return of(parts.options.at(-1)!)
  if (type === 'boolean') return [false, true]
  if (type === 'literal') return [parts.values[0], parts.values.at(-1)]
  if (type === 'enum') return [Object.values(parts.entries)[0], Object.values(parts.entries).at(-1)]
  if (type === 'number') {
    const { minValue, maxValue } = schema as unknown as Record<'minValue' | 'maxValue', number | null>
    return limited(minValue, maxValue)
  }
  if (type === 'string') {
    const [, most] = limited(0, (schema as unknown as { maxLength: number | null }).maxLength)
    return ['', '口'.repeat(most as number)]
  }
  if (type === 'object') {
    const fields = Object.entries(parts.shape).map(([name, field]) => [name, extremesOf(field, name, items)] as const)
    return [0, 1].map((which) => Object.fromEntries(fields.map(([name, pair]) => [name, pair[which]]))) as Extremes
  }
  if (type === 'array') {
    const [, most] = limited(0, parts.checks?.map((check) => check._zod.def.maximum).find(Boolean) ?? null)
    return [[], Array(Math.ceil(Math.min(most as number, items))).fill(extremesOf(parts.element, name, items / 50)[1])]
  }
  if (type === 'record') {
    const [, value] = of(parts.valueType)
    const keys = (most: number) => Array.from({ length: most }, (_, place) => String(place + 1))
    const all = (most: number) => Object.fromEntries(keys(most).map((key) => [key, value]))
    if (schema.safeParse(all(2000)).success) throw new Error(`“${name}” has no limit`)
    const most = all(Math.ceil(items))
    return [{}, schema.safeParse(most).success ? most : { [of(parts.keyType)[1] as string]: value }]
  }
  if (parts.innerType) return of(parts.innerType)
  throw new Error(`“${name}”: the limits of ${type} can't be told`)
}
