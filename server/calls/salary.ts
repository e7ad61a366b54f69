import dayjs from 'dayjs'
import type { salary } from '#contract/salary.ts'
import { allow, type Handlers } from '../call.ts'
import { toYuan } from '../shop/money.ts'
import { basePay } from '../shop/people/salary.ts'

export const salaryCalls: Handlers<typeof salary> = {
  'my/salary/': allow('staff', ({ day }, shop) => {
    const time = day ? dayjs(day).endOf('day').unix() : shop.now()
    return { stats: { base: toYuan(basePay(shop, shop.staff.id, time)) } }
  }),
}
