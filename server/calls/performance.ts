/*
 * Connects the performance-rule calls to the pay modules, each behind the right it needs through
 * `allow`. The views return what the rule queries give, while saving, enabling and disabling act
 * first and then compose the sentence shown to staff. Enabling and disabling work out the moment
 * once, because the same value drives both the change and the wording of the reply.
 */
import { ruleMeasure, ruleState } from '#contract/codes.ts'
import type { performance } from '#contract/performance.ts'
import { allow, type Handlers } from '../call.ts'
import { momentOf, saveRule, startRule, stopRule } from '../shop/pay/rule-changes.ts'
import { ruleDetail, ruleForm, rulesByState, rulesFor, rulesInForceFor } from '../shop/pay/rule-view.ts'
import { sentence } from '../shop/said.ts'

export const performanceCalls: Handlers<typeof performance> = {
  'admin/performance/query/': allow('performance of others', (target, shop) => rulesFor(shop, target)),
  'admin/performance/recharge/': allow('performance rules', (_body, shop) =>
    rulesByState(shop, ruleState.running).filter(({ type }) => type === ruleMeasure.recharge),
  ),
  'admin/performance/handle/': {
    ...allow('performance rules', (rule, shop) => {
      saveRule(shop, rule)
      return rule.id ? '修改成功' : '保存成功，启用后生效'
    }),
    // For an existing rule, the last argument turns true once the request names an employee, a
    // department or a stall; `employee_id: []` alone counts as none. Without an id there is
    // nothing held.
    held: ({ id, employee_id, department_id, stall_id }, shop) =>
      id ? ruleForm(shop, id, Boolean(employee_id?.length || department_id || stall_id)) : undefined,
  },

  'admin/performance/index/': allow('performance rules', ({ period }, shop) => rulesByState(shop, period)),
  'admin/performance/view/': allow('performance rules', ({ id }, shop) => ruleDetail(shop, id)),
  'admin/performance/enable/': allow('performance rules', ({ id, start_time, content }, shop) => {
    const time = momentOf(shop, start_time, '启用')
    const ended = startRule(shop, id, time, content)
    // Only a moment strictly after the shop's clock counts as scheduled: with now at 1000, 1001 is
    // scheduled and 1000 is immediate.
    if (time > shop.now()) return ended ? `已设置定时启用，届时停用${ended}` : '已设置定时启用'
    return ended ? `启用成功，已停用${ended}` : '启用成功'
  }),
  'admin/performance/disable/': allow('performance rules', ({ id, end_time }, shop) => {
    const time = momentOf(shop, end_time, '停用')
    const without = stopRule(shop, id, time)
    return sentence(time > shop.now() ? '已设置定时停用' : '停用成功', without)
  }),

  'my/performance/': allow('staff', (_body, shop) => rulesInForceFor(shop, shop.staff.id)),
}
