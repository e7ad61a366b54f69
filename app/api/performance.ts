/*
 * Callers for performance figures and the rules behind them. Enabling and disabling are two paths,
 * so each keeps its own number after a lost reply.
 */
import { request } from './post.ts'

export const reqLobbyPerformance = request('admin/performance/query/')
export const reqLobbyPerformanceRecharge = request('admin/performance/recharge/')
export const reqSetLobbyPerformance = request('admin/performance/handle/')
export const reqPerformance = request('admin/performance/index/')
export const reqPerformanceDetail = request('admin/performance/view/')
export const reqRulesStart = request('admin/performance/enable/')
export const reqRulesStop = request('admin/performance/disable/')
export const reqMyPerformance = request('my/performance/')
