import type { AnyHandlers } from '../call.ts'
import { accessCalls } from './access.ts'
import { kitchenCalls } from './kitchen.ts'
import { sessionCalls } from './session.ts'

export const handlers: AnyHandlers = {
  ...sessionCalls,
  ...accessCalls,
  ...kitchenCalls,
}
