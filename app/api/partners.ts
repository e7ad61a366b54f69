/*
 * Callers for the employee tree and its goals. Goals are read at `viewtarget/`, set at `target/`
 * and modified at `modifytarget/`, separate calls with separate types.
 */
import { request } from './post.ts'

export const reqPartnerTreeData = request('manager/employee/list/')
export const reqAddPartnerData = request('manager/employee/title/')
export const reqDelPartnerData = request('manager/employee/deltitle/')
export const reqViewDetail = request('manager/employee/overview/')

export const reqViewGoals = request('manager/employee/viewtarget/')
export const reqSetGoals = request('manager/employee/target/')
export const reqSaveGoal = request('manager/employee/modifytarget/')
