/*
 * Callers for bills and their categories. Body and reply types are looked up by path, so a path
 * unknown to the contract does not compile.
 */
import { request } from './post.ts'

export const reqBillsCategoryList = request('finance/billscategory/index/')
export const reqAddBillsCategory = request('finance/billscategory/handle/')
export const reqDelBillsCategory = request('finance/billscategory/del/')
export const reqBillsList = request('finance/bills/index/')
export const reqBills = request('finance/bills/handle/')
export const reqBillStatistics = request('finance/bills/list/')
export const reqBillsIncentive = request('finance/bills/incentive/')
