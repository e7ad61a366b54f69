import type { staff } from '#contract/staff.ts'
import { allow, type Handlers } from '../call.ts'
import { pageOf } from '../shop/paging.ts'
import { staffOf } from '../shop/people/staff.ts'

export const staffCalls: Handlers<typeof staff> = {
  'account/index/': allow('staff', (body, shop) => {
    const people = staffOf(shop, body)
    return body.nopage ? people : pageOf(people, body)
  }),
}
