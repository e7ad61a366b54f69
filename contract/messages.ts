import { smsType, type SmsType } from './codes.ts'
import type { PagedList } from './reply.ts'
import { body, codeOf, open, paging } from './schema.ts'

/** A text message that the store sent. */
export interface Message {
  id: number
  phone: string
  /** Of the member with that phone, if there is one */
  avatar: string
  create_time: number
  type: SmsType
  content: string
}

export const messages = {
  'manager/sms/index/': body({ ...paging, type: open(codeOf(smsType)) }).gives<PagedList<Message>>(),
}
