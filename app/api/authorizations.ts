/*
 * Callers for refund and discount authorizations. Request numbers are kept by path, so a lost
 * approval never lends its number to a rejection.
 */
import { request } from './post.ts'

export const reqManagerRefund = request('manager/authorization/index/')
export const reqManagerDiscount = request('manager/authorization/discount/')
export const reqManagerRefundView = request('manager/authorization/view/')
export const reqManagerRefundApprove = request('manager/authorization/approve/')
export const reqManagerRefundReject = request('manager/authorization/reject/')
