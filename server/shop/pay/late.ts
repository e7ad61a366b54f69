import dayjs from 'dayjs'
import type { ActingShop } from '../shop.ts'

/**
 * When a change counts of what was earned at `time`. Pay of a month that is over stays as it was: what is returned or handed
 * on later moves the money in the month in which that happens.
 */
export function timeOfChange({ now }: ActingShop, time: number, changed = now()) {
  const late = time < dayjs.unix(now()).startOf('month').unix()
  return { time: late ? changed : time, late: Number(late) }
}
