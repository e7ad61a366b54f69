import { reservationType, type ReservationType, type TableStatus } from './codes.ts'
import { z } from 'zod'
import { body, codeOf, count, countUpTo, day, flag, id, open, text, yuan } from './schema.ts'

export interface Area {
  id: number
  name: string
  store_id: number
}

/** A dining table as the table map shows it. */
export interface Table {
  id: number
  name: string
  /** Seats */
  people: number
  area_name: string
  status: TableStatus
  /** Ordered so far, in yuan */
  amount: number
  /** How many dishes that is, those for free too */
  dishes: number
  /** Its guests have neither ordered nor paid anything but a deposit: they may just leave. */
  closable: boolean
  /** What they then get back of it */
  deposit: number
  /**
   * Where all that the kitchen has is paid, how many dishes its guests still wait for, unpaid ones too:
   * they may leave without them.
   */
  unserved: number
  /** The order being served; empty on an empty table */
  order_sn: string
  /** The order, when several tables share it */
  merge_sn: string
  /** The reservation that keeps the table: nobody else could finish a meal before its guests come. */
  booked: Booked | null
  /** When others have reserved it later that day, in Unix seconds; 0 if nobody has */
  next_guests: number
}

/** A reservation that waits for its guests. */
export interface Booked {
  order_sn: string
  type: ReservationType
  /** Unix seconds */
  appoint_time: number
  /** With the form of address */
  name: string
  phone: string
  /** "YYYY-MM-DD" */
  date: string
  /** "HH:mm" */
  time: string
  /** Guests; of a banquet, tables */
  people: number
  desc: string
  /**
   * Agreed, what came in of it, and what is still to be collected: nothing once the guests have paid
   * what they ordered ahead
   */
  deposit: number
  deposit_paid: number
  deposit_due: number
  /** 0 "普通预定", 1 "生日宴预定" */
  book_type: 0 | 1
  /** Banquet only: the chosen meal standard, and what is charged per table */
  standard_id: number
  standard_name: string
  standard: number
  /** Banquet only: spare tables */
  prepare_number: number
}

/** A set meal that banquets reserve per table. */
export interface MealStandard {
  id: number
  name: string
  price: number
  unit: string
}

export interface OrderNumber {
  order_sn: string
}

/** "HH:mm", also with seconds or a one-digit hour; empty where none is chosen. */
const hour = text
  .refine((value) => /^(([01]?\d|2[0-3]):[0-5]\d(:[0-5]\d)?)?$/.test(value), '不正确，请重新选择')
  .meta({ title: '时间', examples: ['00:00', '23:59:59'] })

/** A number that may be left blank in the form. */
const optional = (schema: z.ZodType<number, number | string>) => open(schema).transform((value = 0) => value)

/** Guests or tables: a phone number that slipped into the field is neither. */
const few = optional(countUpTo(999))

const reservation = {
  room_id: id,
  phone: text.default('').describe('联系方式'),
  name: text.default('').describe('姓名'),
  date: day.default('').describe('预约日期'),
  time: hour.default('').describe('预约时间'),
  people: few.describe('人数'),
  book_type: codeOf(reservationType).default(0),
  preorder: flag.default(false),
  guarantee_deposit: optional(yuan).describe('押金'),
  desc: text.default('').describe('备注'),
}

export const tables = {
  'area/index/': body({}).gives<Area[]>(),

  /** All tables of the store; with `booking` as they will be on that day at that hour. */
  'table/': body({
    status: count.optional(),
    booking: flag.default(false),
    date: day.default(''),
    time: hour.default(''),
  }).gives<Table[]>(),

  'table/open/': body({
    id,
    number: few.describe('用餐人数'),
    desc: text.default(''),
  }).gives<OrderNumber>(),
  /** Opens the table of a reservation; a banquet opens `num` tables and orders its meal standard for each. */
  'table/start/': body({
    order_sn: text,
    num: few.describe('开台桌数'),
    is_wait: flag.default(false),
    remark: text.default('').describe('菜品备注'),
    /** The guests are here days before the one that they reserved, and eat their deposit now. */
    agreed: flag.default(false),
  }).gives<OrderNumber>(),
  // With `order_sn` only if that order still sits there: others may have sat down since the phone asked.
  'table/change/': body({ id, to: id.default(0), order_sn: text.default('') }).gives<string>(),
  /** `unserved`: the guests leave without so many dishes. */
  'table/clear/': body({ id, order_sn: text.default(''), unserved: count.default(0) }).gives<''>(),
  'table/close': body({ id, order_sn: text.default('') }).gives<''>(),
  /** Lifts the lock of a table, for who knows its password. */
  'table/unlock/': body({ id, password: text }).gives<''>(),

  'front/dinner/index/': body({ all: flag.default(true) }).gives<MealStandard[]>(),
  'appointment/view/': body({ order_sn: text }).gives<Booked>(),
  'appointment/scattered/': body(reservation).gives<OrderNumber>(),
  'appointment/epulary/': body({
    ...reservation,
    standard_id: optional(id),
    people: few.describe('预定桌数'),
    standard: optional(yuan).describe('实收餐标'),
    prepare_number: few.describe('备桌数'),
  }).gives<OrderNumber>(),
}
