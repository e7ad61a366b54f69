/*
 * Callers for statistics, under `finance/statistics/` and `manager/statistics/`. A call gets ten
 * seconds, a second attempt included, and then resolves as a failure with `unanswered` set, which
 * callers have to tell apart from figures that are empty.
 */
import { request } from './post.ts'

export const reqFinanceStatisticsIndex = request('finance/statistics/index/')
export const reqFinanceStatisticsIncome = request('finance/statistics/income/')
export const reqFinanceStatisticsMember = request('finance/statistics/member/')
export const reqFinanceStatisticsTable = request('finance/statistics/table/')
export const reqFinanceStatisticsSales = request('finance/statistics/sales/')
export const reqFinanceStatisticsStalls = request('finance/statistics/stalls/')
export const reqFinanceStatisticsRefund = request('finance/statistics/refund/')
export const reqManagerCustom = request('manager/statistics/filters/')
export const reqManager = request('manager/statistics/income/')
export const reqUsers = request('manager/statistics/users/')
export const reqStaticsProfit = request('manager/statistics/profit/')
