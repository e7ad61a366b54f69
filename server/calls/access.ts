/*
 * Serves the catalogue of rights, the signed-in person's own rights, and the reading and saving of
 * what one position is granted.
 */
import type { access } from '#contract/access.ts'
import { allow, type Handlers } from '../call.ts'
import { catalogue } from '../rights/index.ts'
import { accessOf, grant, grantsOf } from '../shop/people/access.ts'
import { sessionRecord } from '../shop/people/accounts.ts'
import { findPosition } from '../shop/people/positions.ts'
import type { StaffedShop } from '../shop/shop.ts'

/**
 * Sorting a copy makes the same grants read alike, in whatever order grantsOf yields them.
 */
const granted = (shop: StaffedShop, department_id: number) => ({
  department_id,
  access: [...grantsOf(shop, findPosition(shop, department_id).id)].sort(),
})

export const accessCalls: Handlers<typeof access> = {
  'super/access/index/': allow('staff', () => catalogue),
  'admin/access/index/': allow('permissions', () => catalogue),
  'user/access/': allow('staff', (_body, shop) => ({
    access_list: accessOf(shop, shop.staff.department_id),
    user: sessionRecord(shop, shop.staff.id, shop.staff.store_id),
  })),

  'admin/access/view/': allow('permissions', ({ department_id }, shop) => granted(shop, department_id)),
  'admin/access/handle/': {
    ...allow('permissions', ({ department_id, access }, shop) => {
      grant(shop, findPosition(shop, department_id), access)
      return '保存成功'
    }),
    // Gives the grants in the shape that the view call answers with; a department_id of 0 or none
    // has nothing held yet, hence undefined.
    held: ({ department_id }, shop) => (department_id ? granted(shop, department_id) : undefined),
  },
}
