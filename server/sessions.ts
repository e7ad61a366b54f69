import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import type { Shop, Staff } from './shop/shop.ts'

export const newToken = () => randomBytes(24).toString('base64url')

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
export function findStaff(authorization: string, path: string, { sql }: Shop): Signed | undefined {
  const [header = '', claims = '', signature = ''] = authorization.split('.')
  const { token, method } = decode(claims)
  if (typeof token !== 'string' || typeof method !== 'string') return
  if (decode(header).alg !== 'HS256' || trimPath(method) !== path) return

  const session = sql.get<Staff & { secret: string }>`
    select accounts.id, accounts.name, sessions.store_id, sessions.secret,
      staff.department_id, staff.stall_id, coalesce(departments.type, 0) as department_type,
      coalesce(departments.level, 0) as level
    from sessions
    join accounts on accounts.id = sessions.account_id and accounts.locked = 0
    join staff on staff.account_id = accounts.id and staff.store_id = sessions.store_id
    left join departments on departments.id = staff.department_id
    where sessions.token = ${token}`
  if (!session) return

  const { secret, ...staff } = session
  const expected = createHmac('sha256', secret).update(`${header}.${claims}`).digest()
  const given = Buffer.from(signature, 'base64url')
  return given.length === expected.length && timingSafeEqual(given, expected) ? { staff, session: token } : undefined
}
