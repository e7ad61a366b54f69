import type { Calls } from '#contract/index.ts'
import type { Handlers } from '../call.ts'
import { accessCalls } from './access.ts'
import { activityCalls } from './activities.ts'
import { authorizationCalls } from './authorizations.ts'
import { couponCalls } from './coupons.ts'
import { kitchenCalls } from './kitchen.ts'
import { memberCalls } from './members.ts'
import { orderCalls } from './orders.ts'
import { salaryCalls } from './salary.ts'
import { paymentCalls } from './payments.ts'
import { sessionCalls } from './session.ts'
import { staffCalls } from './staff.ts'
import { stockCalls } from './stock.ts'
import { tableCalls } from './tables.ts'

export const handlers: Handlers<Calls> = {
  ...sessionCalls,
  ...accessCalls,
  ...authorizationCalls,
  ...kitchenCalls,
  ...paymentCalls,
  ...memberCalls,
  ...couponCalls,
  ...activityCalls,
  ...tableCalls,
  ...orderCalls,
  ...staffCalls,
  ...stockCalls,
  ...salaryCalls,
}
