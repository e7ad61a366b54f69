/*
 * Tells staff their base pay in yuan, up to a given day or up to now.
 */
import dayjs from 'dayjs'
import type { pay } from '../../contract/pay.ts'
import { allow, type Handlers } from '../call.ts'
import { toYuan } from '../shop/money.ts'
import { basePay } from '../shop/pay.ts'

export const payCalls: Handlers<typeof pay> = {
  'my/salary/': allow('staff', ({ day }, shop) => {
    // The day asked for counts whole, up to its last second.
    const time = day ? dayjs(day).endOf('day').unix() : shop.now()
    return { stats: { base: toYuan(basePay(shop, time)) } }
  }),
}
