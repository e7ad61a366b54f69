import type { staff } from '../../contract/staff.ts'
import { allow, type Handlers } from '../call.ts'
import { paged } from '../shop/paging.ts'
import { staffOf } from '../shop/staff.ts'

export const staffCalls: Handlers<typeof staff> = {
  'account/index/': allow('staff', (body, shop) => {
    const people = staffOf(shop, body)
    return body.nopage ? people : paged(body, people.length, (size, from) => people.slice(from, from + size))
  }),
}
