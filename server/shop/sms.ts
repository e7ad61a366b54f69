import { createHash, randomInt } from 'node:crypto'
import { refuse } from './refusal.ts'
import type { Shop } from './shop.ts'

export interface SmsService {
  send(phone: string, content: string): Promise<void>
}

/** The demo shop sends its messages to the server's console. */
export const consoleSms: SmsService = {
  send: async (phone, content) => console.log(`短信 ${phone}：${content}`),
}

const lifetime = 5 * 60

const digest = (phone: string, code: string) => createHash('sha256').update(`${phone} ${code}`).digest('base64url')

/** Sends a code that proves, once and for a few minutes, that somebody holds this phone. */
export async function sendCode({ sql, now, sms, limits }: Shop, phone: string) {
  const sent = `codes to ${phone}`
  if (!limits.allows(sent, 5, 10 * 60) || !limits.allows(sent, 30, 24 * 3600)) refuse('验证码发送过于频繁，请稍后再试')
  limits.count(sent)
  const code = String(randomInt(1e6)).padStart(6, '0')
  sql.run`
    insert or replace into sms_codes (phone, digest, end_time)
    values (${phone}, ${digest(phone, code)}, ${now() + lifetime})`
  await sms.send(phone, `您的验证码是${code}，5分钟内有效，请勿告诉他人。`)
}

export function checkCode({ sql, now, limits }: Shop, phone: string, code: string) {
  const secret = `sms ${phone}`
  if (!limits.allows(secret, 5, lifetime)) refuse('验证码错误次数过多，请5分钟后再试')
  const { changes } = sql.run`
    delete from sms_codes where phone = ${phone} and digest = ${digest(phone, code.trim())} and end_time >= ${now()}`
  if (!changes) {
    limits.count(secret)
    refuse('验证码错误或已过期')
  }
  limits.forget(secret)
}
