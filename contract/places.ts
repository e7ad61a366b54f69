import { salaryModel } from './codes.ts'
import type { Stall } from './kitchen.ts'
import { body, codeOf, count, id, oneOf, open, record, text } from './schema.ts'
import type { Area } from './tables.ts'

/** A dining table as it is set up; the table map shows the same one in use. */
export interface SeatedTable {
  id: number
  name: string
  /** Seats */
  people: number
  /** Its area */
  dining_type: number
  store_id: number
  /** 2 in the banquet area */
  compartment: 0 | 2
}

/** The store that a call is about; without it, that of the session. */
const store_id = id.default(0)

// With `id` each `handle/` changes that record, without it adds one.
export const places = {
  'manager/area/index/': body({ store_id }).gives<{ data: Area[] }>(),
  'manager/area/handle/': record({ id: id.default(0), store_id, name: text.describe('区域名称') }).gives<string>(),
  'manager/area/del/': body({ id, store_id }).gives<''>(),

  /** By the id of their area. */
  'manager/table/index/': body({ store_id }).gives<Record<number, { data: SeatedTable[] }>>(),
  'manager/table/handle/': record({
    id: id.default(0),
    store_id,
    name: text.describe('桌位名称'),
    people: open(count).describe('桌位容纳人数'),
    dining_type: id.describe('区域'),
    /** 2 in the banquet area */
    compartment: oneOf(0, 2).default(0),
  }).gives<''>(),
  'manager/table/del/': body({ id, store_id }).gives<''>(),

  'manager/stalls/index/': body({ store_id }).gives<Stall[]>(),
  'manager/stalls/handle/': record({
    id: id.default(0),
    store_id,
    name: text.describe('档口名称'),
    salary_model: codeOf(salaryModel).default(1).describe('薪资构成'),
  }).gives<string>(),
  'manager/stalls/del/': body({ id, store_id }).gives<string>(),
}
