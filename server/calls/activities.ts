/*
 * Lists, shows, saves and takes off recharge activities: each call checks a right, then hands over
 * to the shop's functions.
 */
import type { activities } from '#contract/activities.ts'
import { allow, saves, type Handlers } from '../call.ts'
import { activityDetail, activityForm, saveActivity, takeOffActivity } from '../shop/marketing/activities.ts'
import { activitiesFor, activityPage } from '../shop/members/recharge-offers.ts'
import { sentence } from '../shop/said.ts'

export const activityCalls: Handlers<typeof activities> = {
  'activity/': allow('staff', ({ user_id, name }, shop) => activitiesFor(shop, user_id, name)),
  'admin/activity/index/': allow('edit activities', ({ name, ...paging }, shop) => activityPage(shop, name, paging)),
  // Whoever offers it to a member reads its terms.
  'admin/activity/view/': allow('staff', ({ id }, shop) => activityDetail(shop, id)),
  'admin/activity/handle/': saves(
    activityForm,
    allow('edit activities', (form, shop) => {
      // What saveActivity returns is spread into the answer, so whoever saved reads it after the
      // confirmation.
      const limits = saveActivity(shop, form)
      // A form without an id, or with 0, counts as a new activity.
      return sentence(form.id ? '保存成功' : '创建成功', ...limits)
    }),
  ),
  'admin/activity/status/': allow('edit activities', ({ id }, shop) => {
    // Only the id is read: whatever status is sent, this call takes the activity off.
    takeOffActivity(shop, id)
    return '下架成功'
  }),
}
