import type { activities } from '#contract/activities.ts'
import { allow, type Handlers } from '../call.ts'
import { activitiesFor, activityPage } from '../shop/members/activities.ts'

export const activityCalls: Handlers<typeof activities> = {
  'activity/': allow('staff', ({ user_id, name }, shop) => activitiesFor(shop, user_id, name)),
  'admin/activity/index/': allow('edit activities', ({ name, ...paging }, shop) => activityPage(shop, name, paging)),
}
