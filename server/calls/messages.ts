/*
 * Answers the call that lists sent messages, with the body as the filter.
 */
import type { messages } from '#contract/messages.ts'
import { allow, type Handlers } from '../call.ts'
import { sentMessages } from '../shop/sms.ts'

export const messageCalls: Handlers<typeof messages> = {
  'manager/sms/index/': allow('sent messages', (filter, shop) => sentMessages(shop, filter)),
}
