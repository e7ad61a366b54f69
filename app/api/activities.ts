/*
 * Gives the activity paths as functions that hand back the whole reply, so callers look at `code`
 * instead of catching.
 */
import { request } from './post.ts'

export const reqMemberActivity = request('activity/')
export const reqActivity = request('admin/activity/index/')
export const reqActivityStatus = request('admin/activity/status/')
export const reqAddActivity = request('admin/activity/handle/')
/** Of an activity, whatever its name says */
export const reqCouponDetail = request('admin/activity/view/')
