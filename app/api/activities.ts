import { request } from './post.ts'

export const reqMemberActivity = request('activity/')
export const reqActivity = request('admin/activity/index/')
