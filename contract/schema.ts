import { z } from 'zod'

/** One server call: what its body must look like, and (as a type only) what it answers. */
export interface Call<Input = unknown, Checked = unknown, Reply = unknown> {
  body: z.ZodType<Checked, Input>
  reply?: Reply
}

/** `body({ id, number: count }).gives<{ order_sn: string }>()` */
export function body<Shape extends z.ZodRawShape>(shape: Shape) {
  const schema = z.object(shape)
  type Schema = typeof schema
  return {
    gives: <Reply>(): Call<z.input<Schema>, z.output<Schema>, Reply> => ({ body: schema }),
  }
}

/** What a form sends of a record: the fields that were changed, and in `was` what each of them had before. */
export type Changes<Body> = Partial<Body> & { was: Partial<Body> }

/** A call that takes changes too: `held` is the record as a form would send all of it. A type only. */
export interface RecordCall<Input = unknown, Checked = unknown, Reply = unknown> extends Call<
  Input | Changes<Input>,
  Checked,
  Reply
> {
  held?: Required<Input>
}

/**
 * For calls that save a record: all of it, or of one that is there what was changed. What is left out stays as it is,
 * and nobody undoes what somebody else has changed meanwhile.
 */
export function record<Shape extends z.ZodRawShape>(shape: Shape) {
  const { gives } = body(shape)
  type Schema = z.ZodObject<Shape>
  return { gives: <Reply>() => gives<Reply>() as RecordCall<z.input<Schema>, z.output<Schema>, Reply> }
}

// What people type has a name, for the message that refuses it: `people: count.describe('人数')`.

// Pages send numbers as numbers or as typed text, whichever they hold. These take both and give one.

const number = (message: string) =>
  z
    .union([z.number(), z.string().regex(/^\s*-?\d+(\.\d+)?\s*$/, message)], message)
    .transform(Number)
    .refine((value) => Math.abs(value) < 1e12, message)

const whole = (message: string) => number(message).refine((value) => Number.isInteger(value) && value >= 0, message)

/** The number of a record; 0 where a call has none to name. */
export const id = whole('应为编号')

export const count = whole('应为整数')

/**
 * Yuan in the body, whole fen for the handler: money never travels through the shop as a fraction. One sum that nobody
 * means, and those of the whole shop could no longer be added up.
 */
export const yuan = number('应为数字')
  .refine((value) => value >= 0 && Math.abs(value * 100 - Math.round(value * 100)) < 1e-4, '应为数字，最多两位小数')
  .refine((value) => value < 10_000_000, '应小于1000万')
  .transform((value) => Math.round(value * 100))
  .describe('金额')

/** Points of staff, which may be taken away, in hundredths for the handler. */
export const points = number('应为数字')
  .refine((value) => Math.abs(value * 100 - Math.round(value * 100)) < 1e-4, '应为数字，最多两位小数')
  .transform((value) => Math.round(value * 100))
  .describe('分值')

/** A quantity that may be weighed: at most two decimals. */
export const quantity = number('应为数量')
  .refine((value) => value > 0, '应大于0')
  .transform((value) => Math.round(value * 100) / 100)

export const textUpTo = (most: number) =>
  z
    .union([z.string(), z.number()], '应为文字')
    .transform(String)
    .refine((value) => value.length <= most, '内容过长')
export const text = textUpTo(2000)

/** 1 and 0, as numbers, texts or true and false. */
export const flag = z
  .union([z.literal([0, 1, '0', '1']), z.boolean()], '应为0或1')
  .transform((value) => Number(value) === 1)

/** One of a few numbers: `oneOf(0, 1, 2)`. */
export const oneOf = <const Code extends number>(...codes: Code[]) =>
  number('取值不正确').refine((value): value is Code => codes.includes(value as Code), '取值不正确')

/** An empty text, or what is asked for: then it is told what is wrong with that. */
const orEmpty = <Value, Empty>(schema: z.ZodType<Value, number | string>, empty: Empty) =>
  z
    .union([z.literal('').transform(() => empty), schema], {
      error: ({ errors }) => (errors as { message: string }[][]).at(-1)?.[0]?.message,
    })
    .optional()

/** What a form may leave open: an empty text, or nothing at all. */
export const open = <Value>(schema: z.ZodType<Value, number | string>) => orEmpty(schema, undefined)

/** What a form may leave as it is, or send empty to take it away. */
export const clearable = <Value>(schema: z.ZodType<Value, number | string>) => orEmpty(schema, null)

/** A calendar day, "YYYY-MM-DD"; an empty text where none is chosen. */
export const day = z.string('应为日期').regex(/^(\d{4}-\d{1,2}-\d{1,2})?$/, '应为日期')

export const list = <Item extends z.ZodType>(item: Item) => z.array(item, '应为列表').max(1000, '条目过多')

/** How many each record gets, by its number. */
export const counts = z.record(z.string().regex(/^\d+$/, '应为编号'), count)

/** The fields of a paged list; spread them into its body. */
export const paging = {
  page: count.default(1),
  pagesize: count.default(10),
  nopage: flag.default(false),
}
