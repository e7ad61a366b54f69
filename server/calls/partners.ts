import type { partners } from '#contract/partners.ts'
import { allow, type Handlers } from '../call.ts'
import { toYuan } from '../shop/money.ts'
import { changeTarget, setTargets, targetOf } from '../shop/partners/targets.ts'
import { partnerTree, placePartner, removePartner } from '../shop/partners/tree.ts'
import { payIn } from '../shop/pay/pay.ts'
import { monthOf } from '../shop/pay/summary.ts'
import { may } from '../shop/people/access.ts'
import { pointsOf } from '../shop/points/ledger.ts'
import { refuse } from '../shop/refusal.ts'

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

  // Everybody sees their own figures; those of others are for who may see them elsewhere, too.
  'manager/employee/overview/': allow('staff', ({ employee_id, month }, shop) => {
    const isMe = employee_id === shop.staff.id
    const { base, dividends, rewards } = payIn(shop, employee_id, monthOf(shop, month))
    return {
      ...((isMe || may(shop, 'edit points')) && { point: pointsOf(shop, employee_id).total }),
      ...((isMe || may(shop, 'manager')) && { target: targetOf(shop, employee_id, month)?.finished.sum_ratio ?? 0 }),
      ...((isMe || may(shop, 'wages')) && { salary: [toYuan(base), toYuan(dividends), toYuan(rewards)] }),
    }
  }),

  'manager/employee/viewtarget/': allow('staff', ({ employee_id, month }, shop) => {
    if (employee_id !== shop.staff.id && !may(shop, 'manager')) refuse('只能查看自己的目标')
    return targetOf(shop, employee_id, month) ?? refuse('该月还没有目标')
  }),
  'manager/employee/target/': allow('manager', ({ employee_id, target }, shop) => {
    setTargets(shop, employee_id, target)
    return '保存成功'
  }),
  'manager/employee/modifytarget/': allow('manager', ({ id, ...target }, shop) => {
    changeTarget(shop, id, target)
    return '修改成功'
  }),
}
