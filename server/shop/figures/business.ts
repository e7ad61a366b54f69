import dayjs from 'dayjs'
import { nextDay } from '../days.ts'
import { discountType } from '../payments/discount-rows.ts'
import { due } from '../payments/due.ts'
import type { Wallet } from '../payments/ledger.ts'
import type { ActingShop } from '../shop.ts'
import type { Period } from './periods.ts'

/**
 * What the meals of a period came to, in fen: `flow` = `receipts` + `discounts` + `owed`.
 * A meal counts whole, later returns included, when its guests sat down.
 */
export interface Business extends Record<Wallet, number> {
  orders: number
  guests: number
  /** All charged dishes at ordinary prices */
  flow: number
  /** What paid for the meals, deposits included, but never more than the bill: the sum of the four ways to pay */
  receipts: number
  /** The part of the receipts that had been paid before the guests came */
  ahead: number
  /** Taken off members' cards, what had been a gift included */
  card: number
  /** What was left off: member prices, coupons, a recharge's share, rounding, and balance that had been a gift */
  discounts: number
  /** Of the discounts, what coupons granted, and the fen that were let go at the checkout */
  coupons: number
  rounding: number
  /** What is still to come: open bills, and what customers have on account */
  owed: number
  account: number
}

interface Selection {
  /** By whose business it is, by table, or by member: 0 are the guests who are none */
  by?: 'person' | 'table' | 'member'
  /** Only these orders */
  among?: number[]
  /** Leaves out what was ordered, which takes longest to add up */
  receiptsOnly?: boolean
}

export function businessBy(shop: ActingShop, period: Period, selection: Selection) {
  const { served, paid, open } = meals(shop, period, selection)
  const business = new Map<number, Business>()
  const book = (key: number, part: Partial<Business>) => business.set(key, add(business.get(key) ?? nothing(), part))

  for (const [key, orders, guests, flow, coupons] of served) book(key, { orders, guests, flow, coupons })
  for (const [key, balance, wechat, alipay, saobei, ahead, card, account, rounding] of paid)
    book(key, { balance, wechat, alipay, saobei, ahead, card, account, owed: account, rounding })
  for (const [key, order_id] of open) {
    const bill = due(shop, order_id)
    book(key, { owed: bill.due })
    for (const part of unspent(shop, order_id, bill.excess)) book(key, part)
  }
  for (const sums of business.values()) {
    sums.receipts = sums.balance + sums.wechat + sums.alipay + sums.saobei
    // What neither was paid nor is owed was left off.
    sums.discounts = sums.flow - sums.receipts - sums.owed
  }
  return business
}

export const business = (shop: ActingShop, period: Period, among?: number[]) =>
  addUp(businessBy(shop, period, { among }).values())

/** What guests paid for their meals. */
export const receiptsIn = (shop: ActingShop, period: Period) =>
  addUp(businessBy(shop, period, { receiptsOnly: true }).values()).receipts

/** The number of orders alone. */
export const orderCount = ({ sql, staff }: ActingShop, { from, to }: Period) =>
  sql.get<{ num: number }>`
    select count(*) as num from meals
    where store_id = ${staff.store_id} and counted_time >= ${from} and counted_time < ${to}`!.num

/** Whether guests came that early, if only later on the day: a shop opens at noon. */
export const isOpenAt = ({ sql, staff }: ActingShop, time: number) =>
  sql.get`
    select 1 from meals
    where store_id = ${staff.store_id} and counted_time < ${nextDay(dayjs.unix(time))}` !== undefined

export const addUp = (parts: Iterable<Business>) => [...parts].reduce(add, nothing())

const nothing = (): Business => ({
  orders: 0,
  guests: 0,
  flow: 0,
  receipts: 0,
  balance: 0,
  wechat: 0,
  alipay: 0,
  saobei: 0,
  ahead: 0,
  card: 0,
  discounts: 0,
  coupons: 0,
  rounding: 0,
  owed: 0,
  account: 0,
})

function add(sums: Business, part: Partial<Business>) {
  for (const [name, amount] of Object.entries(part)) sums[name as keyof Business] += amount
  return sums
}

/** Of each group what was ordered and what was paid; and the orders whose bill is still open. */
function meals({ sql, staff }: ActingShop, { from, to }: Period, { by, among, receiptsOnly }: Selection) {
  const { served, paid, open } = sql.get<Record<'served' | 'paid' | 'open', string>>`
    with chosen as materialized (
      select id, people, settle_time, member_id,
        case ${by ?? ''} when 'person' then server_id when 'table' then table_id when 'member' then member_id else 0 end as key
      from meals
      where store_id = ${staff.store_id} and counted_time >= ${from} and counted_time < ${to}
        and (${among ? 0 : 1} or id in (select value from json_each(${JSON.stringify(among ?? [])})))
    )
    select
      iif(${Number(receiptsOnly ?? false)}, '[]', (select totals(key, 1, people, (select coalesce(sum(amount), 0) from order_lines where order_id = chosen.id),
          iif(member_id, (select coalesce(sum(sum), 0) from discounts
            where order_id = chosen.id and type = ${discountType.coupon} and final = 1), 0))
        from chosen)) as served,
      (select totals(key, iif(channel = 'balance', paid, 0), iif(channel = 'wechat', paid, 0),
          iif(channel = 'alipay', paid, 0), iif(channel = 'saobei', paid, 0), iif(ahead, paid, 0),
          iif(channel = 'balance', amount, 0), iif(channel = 'account', amount, 0),
          iif(channel = 'rounding', amount, 0))
        from chosen cross join received_and_rounded on order_id = chosen.id) as paid,
      (select json_group_array(json_array(key, id)) from chosen where settle_time is null) as open`!
  return {
    served: JSON.parse(served) as [key: number, orders: number, guests: number, flow: number, coupons: number][],
    paid: JSON.parse(paid) as [number, number, number, number, number, number, number, number, number][],
    open: JSON.parse(open) as [key: number, order_id: number][],
  }
}

/** What was paid beyond what the guests have ordered so far: it has paid for nothing yet. Of that, deposits come first. */
function unspent({ sql }: ActingShop, order_id: number, excess: number) {
  if (!excess) return []
  const payments = sql.all<{ channel: Wallet; ahead: number; paid: number }>`
    select channel, ahead, sum(paid) as paid from money_received where order_id = ${order_id}
    group by ahead, channel order by ahead desc`
  return payments.map(({ channel, ahead, paid }): Partial<Business> => {
    const amount = Math.min(excess, paid)
    excess -= amount
    return { [channel]: -amount, ahead: -amount * ahead }
  })
}
