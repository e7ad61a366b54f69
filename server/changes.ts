import type { ZodObject, ZodType } from 'zod'
import { nameOf } from './body.ts'
import { refuseOnce } from './shop/overwriting.ts'
import type { StaffedShop } from './shop/shop.ts'

/**
 * All that a form would send of a record, when it sent what was changed. `was` tells what the form had of these fields:
 * one that has another value by now was changed by somebody else, and is not overwritten unseen. Of choices, each counts
 * by itself: what both have ticked and taken away comes together.
 */
export function complete(schema: ZodObject, sent: object, record: object, shop: StaffedShop) {
  const { was = {} } = sent as { was?: object }
  const whole: Record<string, unknown> = { ...record, ...sent }
  const overtaken: { name: string; held: unknown }[] = []
  for (const [name, field] of Object.entries(schema.shape as Record<string, ZodType>)) {
    if (!(name in was)) continue
    const [held, seen, wanted] = [record, was, sent].map((fields) => meaning(field, fields[name as never]))
    if (isChoices(held) && isChoices(seen) && isChoices(wanted))
      whole[name] = [...new Set([...held, ...wanted])].filter((one) =>
        (wanted.includes(one) === seen.includes(one) ? held : wanted).includes(one),
      )
    else if (![seen, wanted].map(text).includes(text(held))) overtaken.push({ name: nameOf(schema, [name]), held })
  }
  if (overtaken.length) refuseOnce(shop, `${tell(overtaken)}，再次保存会覆盖`, [overtaken, record])
  return whole
}

function tell(overtaken: { name: string; held: unknown }[]) {
  const [{ name, held }] = overtaken as [(typeof overtaken)[0]]
  if (overtaken.length === 1 && typeof held === 'string' && /^[^/<]{2,20}$/.test(held)) return `${name}刚改为${held}`
  return `${overtaken.map(({ name }) => name).join('、')}刚被修改`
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
