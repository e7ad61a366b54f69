import dayjs from 'dayjs'
import { nextDay } from '../days.ts'
import type { ActingShop, Shop } from '../shop.ts'

/**
 * When something counts that was earned at `time`, or changes since. Bills of a month's last evening may be closed on
 * the next day. What comes later finds wages that were paid out, and moves money in the month in which it happens.
 */
export function timeInPay({ now }: Shop, time: number, happened = now()) {
  const late = now() >= nextDay(dayjs.unix(time).startOf('month').add(1, 'month'))
  return { time: late ? happened : time, late: Number(late) }
}

interface Change {
  step: 'changed' | 'given' | 'followed'
  /** Fen; less than nothing takes something off the entry */
  sum: number
  /** Of what was given: to whom */
  receiver_id?: number
  /** What the work itself comes to more or less; and of a dividend what the whole month has counted since */
  amount?: number
  counted?: number
  total?: number
  /** When it happened, if that was with something else */
  time?: number
}

/** An entry of somebody's earnings is worth something else from now on: that is a new entry, and a part of it. */
export function changeEntry(shop: ActingShop, entry: number, change: Change) {
  const { sql, now } = shop
  const { step, sum, receiver_id = null, amount = 0, counted = 0, total = 0 } = change
  const earned = sql.get<{ time: number }>`select time from earnings where id = ${entry}`!
  const { time, late } = timeInPay(shop, earned.time, change.time)
  sql.run`
    insert into earnings (step, sum, time, late, create_time, part_of, receiver_id, amount, counted, total, tally,
      store_id, holder_id, earner_id, kind, order_id, line_id, rule_id, source_id)
    select ${step}, ${sum}, ${time}, ${late}, ${now()}, id, ${receiver_id}, ${amount}, ${counted}, ${total},
      iif(${step} = 'changed', tally, null),
      store_id, holder_id, earner_id, kind, order_id, line_id, rule_id, source_id
    from earnings where id = ${entry}`
}
