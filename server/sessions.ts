import { createHmac, timingSafeEqual } from 'node:crypto'
import { findStaff } from './shop/people/staff.ts'
import type { Shop, Staff } from './shop/shop.ts'

/** A path without its outer slashes: some callers write them, some double them. */
export const trimPath = (path: string) => path.replace(/^\/+|\/+$/g, '')

const decode = (part: string): Record<string, unknown> => {
  try {
    return Object(JSON.parse(Buffer.from(part, 'base64url').toString()))
  } catch {
    return {}
  }
}

export interface Signed {
  staff: Staff
  /** The session's token. */
  session: string
}

/**
 * Who signed this request for this path, or nobody. The signature is HS256 with the secret of the session
 * that the token names. Its time is not compared: a phone's clock may be wrong.
 */
export function signedBy(shop: Shop, authorization: string, path: string): Signed | undefined {
  const [header = '', claims = '', signature = ''] = authorization.split('.')
  const { token, method } = decode(claims)
  if (typeof token !== 'string' || typeof method !== 'string') return
  if (decode(header).alg !== 'HS256' || trimPath(method) !== path) return

  const session = shop.sql.get<{ secret: string; account_id: number; store_id: number }>`
    select secret, account_id, store_id from sessions where token = ${token}`
  if (!session) return

  const expected = createHmac('sha256', session.secret).update(`${header}.${claims}`).digest()
  const given = Buffer.from(signature, 'base64url')
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return
  const staff = findStaff(shop, session.account_id, session.store_id)
  return staff && { staff, session: token }
}
