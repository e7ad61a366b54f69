/*
 * Callers for departments: listing, saving and deleting, typed by the contract.
 */
import { request } from './post.ts'

export const reqDepartmentList = request('manager/department/index/')
export const reqAddDepartment = request('manager/department/handle/')
export const reqDelDepartment = request('manager/department/del/')
