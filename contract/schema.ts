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
  held?: { [Field in keyof Required<Input>]: Input[Field] }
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

// No call may hold up the shop: every number, day, text and list has a limit here, far beyond what a shop reaches.

// Where something is wrong, the message follows the name of the field: `people: count.describe('人数')`. What every field
// of a type could be called is its `title`. `examples` are the smallest and largest value where zod can't tell them.

const outdated = '选项已变，请重新选择'

/** Pages send numbers as numbers or as typed text, whichever they hold. This takes both and gives one. */
const typed = (message: string) =>
  z.union([z.number(), z.string().regex(/^\s*-?\d+(\.\d+)?\s*$/, message)], message).transform(Number)

export const mostId = 999_999_999_999
/** The number of a record; 0 where a call has none to name. */
export const id = typed(outdated).pipe(z.int(outdated).min(0, outdated).max(mostId, outdated))

export const countUpTo = (most: number) =>
  typed('请填整数').pipe(z.int('请填整数').min(0, '不能小于0').max(most, `不能超过${most}`))
export const count = countUpTo(999_999)

/** A point in time, in Unix seconds, whose fractions don't count; 0 where none is chosen. */
export const time = typed('不正确，请重新选择')
  .transform(Math.trunc)
  .pipe(
    z
      .int('不正确，请重新选择')
      .min(0, '不正确，请重新选择')
      .max(Date.UTC(2100, 0) / 1000, '不能晚于2099年'),
  )
  .meta({ title: '时间' })

/** Up to two decimals, but whole hundredths for the handler: no sum has to do with fractions. */
const hundredths = (least: number, most: number, tooMuch: string) =>
  typed('请填数字')
    .pipe(
      z
        .number('请填数字')
        .min(least, least ? `不能小于${least}` : '不能小于0')
        .max(most, tooMuch)
        .refine((value) => Math.abs(value * 100 - Math.round(value * 100)) < 1e-4, '最多两位小数'),
    )
    .transform((value) => Math.round(value * 100))

/** Yuan in the body, whole fen for the handler. */
export const yuan = hundredths(0, 9_999_999.99, '应小于1000万').meta({ title: '金额' })

/** The most that is given away at once, in yuan: as prizes, as a subsidy, with a coupon or an offer. */
export const mostGift = 50_000
export const gift = hundredths(0, mostGift, `不能超过${mostGift}元`).meta({ title: '金额' })

/** Points of staff, which may be taken away. */
export const points = hundredths(-99_999, 99_999, '不能超过99999').meta({ title: '分值' })

/** A quantity that may be weighed: at most two decimals. */
export const quantity = typed('请填数字')
  .pipe(z.number('请填数字').min(0.01, '应大于0').max(99_999, '不能超过99999'))
  .transform((value) => Math.round(value * 100) / 100)
  .meta({ title: '数量' })

export const textUpTo = (most: number) =>
  z
    .union([z.string(), z.number()], '不能为空')
    .transform(String)
    .pipe(z.string().max(most, '过长，请删减'))
    .meta({ title: '内容' })
export const text = textUpTo(2000)

/** 1 and 0, as numbers, texts or true and false. */
export const flag = z
  .union([z.literal([0, 1, '0', '1']), z.boolean()], outdated)
  .transform((value) => Number(value) === 1)

/** One of a few numbers: `oneOf(0, 1, 2)`. */
export const oneOf = <const Code extends number>(...codes: Code[]) => typed(outdated).pipe(z.literal(codes, outdated))

/** Any of those that have names, also of those to come: `codeOf(dishKind)`. */
export const codeOf = <Code extends number>(codes: Record<string, Code>) => oneOf(...Object.values(codes))

/** An empty text, null as JSON writes what is no number, or what is asked for: then it is told what is wrong with it. */
const orEmpty = <Value, Empty>(schema: z.ZodType<Value, number | string>, empty: Empty) =>
  z
    .union([z.literal(['', null]).transform(() => empty), schema], {
      error: ({ errors }) => (errors as { message: string }[][]).at(-1)?.[0]?.message,
    })
    .optional()

/** What a form may leave open: an empty text, null, or nothing at all. */
export const open = <Value>(schema: z.ZodType<Value, number | string>) => orEmpty(schema, undefined)

/** What a form may leave as it is, or send empty to take it away. */
export const clearable = <Value>(schema: z.ZodType<Value, number | string>) => orEmpty(schema, null)

/** Whether the calendar has this day, "YYYY-MM-DD". The first ones are birthdays. */
export function isDay(value: string) {
  const [, year, month, day] = /^((?:19|20)\d\d)-(\d{1,2})-(\d{1,2})$/.exec(value)?.map(Number) ?? []
  return new Date(Date.UTC(year!, month! - 1, day)).getUTCDate() === day && month! > 0 && month! <= 12
}

/** A calendar day; an empty text where none is chosen. */
export const day = z
  .string('请重新选择')
  .refine((value) => !value || isDay(value), '不正确，请重新选择')
  .meta({ title: '日期', examples: ['1900-01-01', '2099-12-31'] })

/** "YYYYMM"; an empty text where none is chosen. */
export const month = text
  .refine((value) => !value || isDay(`${value.slice(0, 4)}-${value.slice(4)}-01`), '不正确，请重新选择')
  .meta({ title: '月份', examples: ['190001', '209912'] })

const mostItems = 1000
const tooMany = `最多${mostItems}项`

export const list = <Item extends z.ZodType>(item: Item) => z.array(item, outdated).max(mostItems, tooMany)

/** One value for each of some records, or for each of some days. */
export const listBy = <Key extends z.core.$ZodRecordKey, Value extends z.ZodType>(key: Key, value: Value) =>
  z
    .record(key, value, { error: (issue) => (issue.code === 'invalid_key' ? issue.issues[0]?.message : outdated) })
    .refine((values) => Object.keys(values).length <= mostItems, tooMany)

/** How many each record gets, by its number. */
export const counts = listBy(z.string().regex(/^\d{1,12}$/, outdated), count)

/** The fields of a paged list; spread them into its body. */
export const paging = {
  page: count.default(1),
  pagesize: count.default(10),
  nopage: flag.default(false),
}
