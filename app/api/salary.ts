/*
 * Callers for salary. Prefixes such as `my/`, `admin/` and `finance/` are part of the signed path,
 * so similar names are not interchangeable.
 */
import { request } from './post.ts'

export const reqMySalary = request('my/salary/')
export const reqSalary = request('salary/')
export const reqGetCurrentMonthSalaryInfo = request('my/list/')
export const reqSalaryList = request('salary/list/')
export const reqSalaryAll = request('admin/salary/index/')
export const reqFinanceSalaryList = request('finance/salary/performance/')
