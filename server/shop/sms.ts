import { createHash, randomInt } from 'node:crypto'
import { smsType, type SmsType } from '#contract/codes.ts'
import type { Message } from '#contract/messages.ts'
import { isDemo } from './beginning.ts'
import { paged, type Paging } from './paging.ts'
import { refuse } from './refusal.ts'
import { answerOf } from './services.ts'
import type { ActingShop, Shop, StaffedShop } from './shop.ts'

export interface SmsService {
  send(phone: string, content: string): Promise<void>
  /** Its messages can be read at the server alone. */
  staysHere?: boolean
}

/** Stands in for a service: the messages go to the server's console. */
export const consoleSms: SmsService = {
  staysHere: true,
  send: async (phone, content) => console.log(`短信 ${phone}：${content}`),
}

/** Phones give up after ten seconds. */
const service = { name: '短信服务', patience: 8 }

/** Tells whether the message is known to be sent. `keep` is called once it is, also if that takes longer. */
export const sendMessage = (shop: Shop, phone: string, content: string, keep: () => void) =>
  answerOf(
    shop,
    service,
    () => shop.sms.send(phone, content),
    () => {
      keep()
      return true
    },
  )

/** Whether anybody reads them: whoever tries the demo looks at the server. */
export const reachesPhones = (shop: Shop) => !shop.sms.staysHere || isDemo(shop)
const onServer = '未接入短信服务，验证码在服务器上查看'

const lifetime = 5 * 60

const digest = (phone: string, code: string) => createHash('sha256').update(`${phone} ${code}`).digest('base64url')

/**
 * Sends a code that proves, once and for a few minutes, that somebody holds this phone. Only the latest counts, so a
 * request that comes again sends no other. Tells where to find it, if not there.
 */
export function sendCode(shop: StaffedShop, phone: string) {
  const { limits, session, request } = shop
  const asked = `code to ${phone} for ${session} ${request}`
  return limits.inTurn(`code to ${phone}`, async () => {
    if (!request || limits.allows(asked, 1, lifetime)) await sendNewCode(shop, phone)
    limits.count(asked)
    return reachesPhones(shop) ? '' : onServer
  })
}

async function sendNewCode(shop: ActingShop, phone: string) {
  const { sql, now, limits, staff } = shop
  const sent = `codes to ${phone}`
  if (!limits.allows(sent, 5, 10 * 60) || !limits.allows(sent, 30, 24 * 3600)) refuse('验证码发送太频繁，请稍后重试')
  limits.count(sent)
  const code = String(randomInt(1e6)).padStart(6, '0')
  sql.run`
    insert or replace into sms_codes (phone, digest, end_time)
    values (${phone}, ${digest(phone, code)}, ${now() + lifetime})`
  const { store } = sql.get<{ store: string }>`select store_name as store from stores where id = ${staff.store_id}`!
  const messageWith = (code: string) =>
    `验证码${code}，用于在${store}使用您的会员余额和优惠券，5分钟内有效，请只告诉为您结账的店员。`
  const { store_id } = staff
  const kept = { store_id, phone, type: smsType.code, content: messageWith('******'), create_time: now() }
  const isSent = await sendMessage(shop, phone, messageWith(code), () => {
    // Who may read what was sent is not who may pay from a member's balance.
    if (reachesPhones(shop)) keepMessage(shop, kept)
  })
  if (!isSent) refuse('短信服务没有回应，请稍后重试')
}

/** Every message that was sent can be looked up later. */
export function keepMessage({ sql }: Shop, message: Omit<Message, 'id' | 'avatar'> & { store_id: number }) {
  const { store_id, phone, type, content, create_time } = message
  sql.run`
    insert into sms_records (store_id, phone, type, content, create_time)
    values (${store_id}, ${phone}, ${type}, ${content}, ${create_time})`
}

/** What the store sent, of one type or all, the latest first. */
export function sentMessages({ sql, staff }: ActingShop, { type, ...paging }: Paging & { type?: SmsType }) {
  const types = JSON.stringify(type === undefined ? Object.values(smsType) : [type])
  const wanted = sql.part`sms_records.store_id = ${staff.store_id} and type in (select value from json_each(${types}))`
  const { total } = sql.get<{ total: number }>`select count(*) as total from sms_records where ${wanted}`!
  return paged(
    paging,
    total,
    (limit, offset) =>
      sql.all<Message>`
        select sms_records.id, sms_records.phone, coalesce(portrait, '') as avatar, sms_records.create_time, type, content
        from sms_records left join members on members.phone = sms_records.phone
        where ${wanted}
        order by sms_records.create_time desc, sms_records.id desc limit ${limit} offset ${offset}`,
  )
}

export function checkCode({ sql, now, limits }: Shop, phone: string, code: string) {
  const secret = `sms ${phone}`
  if (!limits.allows(secret, 5, lifetime)) refuse('验证码多次错误，请5分钟后重试')
  const { changes } = sql.run`
    delete from sms_codes where phone = ${phone} and digest = ${digest(phone, code.trim())} and end_time >= ${now()}`
  if (!changes) {
    limits.count(secret)
    refuse('验证码错误或已过期')
  }
  limits.forget(secret)
}
