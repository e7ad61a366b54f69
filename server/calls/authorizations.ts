/*
 * Lets staff list, view, approve and reject requests for authorization, passing each answer on
 * unchanged from the deciding functions.
 */
import type { authorizations } from '#contract/authorizations.ts'
import { authorizationType } from '#contract/codes.ts'
import { allow, type Handlers } from '../call.ts'
import { approve, authorizationDetail, authorizationPage, reject } from '../shop/authorizations/deciding.ts'

/**
 * The right to decide on discounts opens all of these calls, also for requests of other types.
 * Narrowing them to what this person may answer therefore rests with the functions called, which
 * get the shop for it.
 */
export const authorizationCalls: Handlers<typeof authorizations> = {
  'manager/authorization/index/': allow('discount authorizations', ({ type, ...paging }, shop) =>
    authorizationPage(shop, type, paging),
  ),
  'manager/authorization/discount/': allow('discount authorizations', (paging, shop) =>
    authorizationPage(shop, String(authorizationType.discount), paging),
  ),
  'manager/authorization/view/': allow('discount authorizations', ({ id }, shop) => authorizationDetail(shop, id)),
  'manager/authorization/approve/': allow('discount authorizations', ({ id, sum }, shop) => approve(shop, id, sum)),
  'manager/authorization/reject/': allow('discount authorizations', ({ id, remark }, shop) => reject(shop, id, remark)),
}
