import type { partners } from '#contract/partners.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { partnerOverview, targetView } from '../shop/partners/overview.ts'
import { changeTarget, findTarget, setTargets } from '../shop/partners/targets.ts'
import { partnerTree, placePartner, removePartner } from '../shop/partners/tree.ts'

export const partnerCalls: Handlers<typeof partners> = {
  'manager/employee/list/': allow('staff', (_body, shop) => partnerTree(shop)),
  'manager/employee/title/': allow('manager', (place, shop) => {
    placePartner(shop, place)
    return '保存成功'
  }),
  'manager/employee/deltitle/': allow('manager', ({ id }, shop) => {
    removePartner(shop, id)
    return '删除成功'
  }),

  'manager/employee/overview/': allow('staff', ({ employee_id, month }, shop) =>
    partnerOverview(shop, employee_id, month),
  ),
  'manager/employee/viewtarget/': allow('staff', ({ employee_id, month }, shop) =>
    targetView(shop, employee_id, month),
  ),
  'manager/employee/target/': allow('manager', ({ employee_id, target }, shop) => {
    setTargets(shop, employee_id, target)
    return '保存成功'
  }),
  'manager/employee/modifytarget/': saves(
    findTarget,
    allow('manager', ({ id, ...target }, shop) => {
      changeTarget(shop, id, target)
      return '修改成功'
    }),
  ),
}
