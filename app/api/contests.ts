/*
 * Callers for incentives, their `pk` paths and sales bonuses. A path under `admin/` and a similar
 * one without it are separate calls, each with its own contract entry.
 */
import { request } from './post.ts'

export const reqIncentiveList = request('admin/incentive/index/')
export const reqIncentiveListMy = request('incentive/')
export const reqIncentiveHistory = request('admin/incentive/list/')
export const reqIncentiveHistoryEmployee = request('incentive/result/')
export const reqIncentiveRanking = request('admin/incentive/ranking/')
export const reqIncentiveDetail = request('admin/incentive/view/')
export const reqIncentiveBase = request('incentive/base/')
export const reqIncentiveRankDetail = request('incentive/view/')
export const reqIncentiveCreate = request('admin/incentive/handle/')
/**
 * Goes to `del/` of the incentive itself, despite the PK in its name; `delpk/` is reached through
 * `reqDeletePKItem`.
 */
export const reqIncentivePKDel = request('admin/incentive/del/')

export const reqIncentivePKList = request('incentive/pklist/')
export const reqIncentivePKDetail = request('incentive/pkview/')
export const reqIncentivePK = request('admin/incentive/pk/')
export const reqDeletePKItem = request('admin/incentive/delpk/')

export const reqSalesList = request('admin/sales/index/')
export const reqSalesAdd = request('admin/sales/bonus/')
export const reqSalesDisabled = request('admin/sales/disable/')
export const reqSalesDetail = request('admin/sales/list/')
