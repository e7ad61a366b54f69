/*
 * Answers the calls about partners: their tree, the overview of one of them in a month, and the
 * targets set for them. Reading needs the right 'partners', while changes go through
 * allowManagers, which asks for a second one.
 */
import type { partners } from '#contract/partners.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { ensureMay } from '../shop/people/access.ts'
import { partnerOverview, targetView } from '../shop/partners/overview.ts'
import { changeTarget, findTarget, setTargets } from '../shop/partners/targets.ts'
import { partnerTree, placePartner, removePartner } from '../shop/partners/tree.ts'
import type { StaffedShop } from '../shop/shop.ts'

/** Who sees the partners and manages people, too. */
const allowManagers = <Body>(answer: (body: Body, shop: StaffedShop) => string) =>
  allow('partners', (body: Body, shop) => {
    // allow has checked 'partners' by now. This has to come before the answer, or someone without
    // 'manager' would have changed the data already.
    ensureMay(shop, 'manager')
    return answer(body, shop)
  })

export const partnerCalls: Handlers<typeof partners> = {
  'manager/employee/list/': allow('partners', (_body, shop) => partnerTree(shop)),
  'manager/employee/title/': allowManagers((place, shop) => {
    placePartner(shop, place)
    return '保存成功'
  }),
  'manager/employee/deltitle/': allowManagers((place, shop) => {
    removePartner(shop, place)
    return '删除成功'
  }),

  'manager/employee/overview/': allow('partners', ({ employee_id, month }, shop) =>
    partnerOverview(shop, employee_id, month),
  ),
  'manager/employee/viewtarget/': allow('partners', ({ employee_id, month }, shop) =>
    targetView(shop, employee_id, month),
  ),
  'manager/employee/target/': allowManagers(({ employee_id, target }, shop) => {
    setTargets(shop, employee_id, target)
    return '保存成功'
  }),
  'manager/employee/modifytarget/': saves(
    findTarget,
    allowManagers(({ id, ...target }, shop) => {
      // The id is split off, so changeTarget gets the new values apart from the target they belong
      // to.
      changeTarget(shop, id, target)
      return '修改成功'
    }),
  ),
}
