import { randomBytes } from 'node:crypto'
import { tryPassword } from '../passwords.ts'
import { refuse } from '../refusal.ts'
import type { CalledShop, Shop, StaffedShop } from '../shop.ts'
import { endSessions, passwordOf, phoneOf, sessionRecord, storesOf } from './accounts.ts'

export const newToken = () => randomBytes(24).toString('base64url')

/**
 * One try at somebody's own password. Whoever guesses from many phones is stopped at none of them, and to lock the account
 * would be what they want: the log names it, for whoever runs the shop.
 */
export async function tryLogin(shop: CalledShop, account: number, password: string) {
  const right = await tryPassword(shop, `login ${account}`, password, passwordOf(shop, account))
  const addresses = !right && shop.limits.gather(`wrong passwords of ${account}`, shop.address ?? '', 100)
  if (addresses) console.log(`账号 ${phoneOf(shop, account)} 一天内有100次密码错误，来自 ${addresses.join('、')}`)
  return right
}

/** A login is good for entering a store, for this many seconds. */
const loginLasts = 10 * 60

/** Lets somebody whose password was right choose among their stores. */
export function beginLogin(shop: Shop, account: number) {
  const { sql, now } = shop
  const store = storesOf(shop, account)
  if (!store.length) refuse('您还未加入门店，请联系店长')
  const token = newToken()
  sql.run`delete from logins where create_time < ${now() - loginLasts}`
  sql.run`insert into logins (token, account_id, create_time) values (${token}, ${account}, ${now()})`
  return { token, id: account, store }
}

/** Begins a session in one store; the phone signs its calls with the secret. */
export function enterStore(
  shop: Shop,
  { token, store_id, device }: { token: string; store_id: number; device: object },
) {
  const { sql, now } = shop
  const login = sql.get<{ account_id: number }>`
    select account_id from logins join staff using (account_id) join accounts on accounts.id = account_id
    where token = ${token} and store_id = ${store_id} and locked = 0 and logins.create_time >= ${now() - loginLasts}`
  if (!login) return refuse('登录已过期，请重新登录')
  const session = { token: newToken(), secret: newToken() }
  sql.run`
    insert into sessions (token, secret, account_id, store_id, device, create_time)
    values (${session.token}, ${session.secret}, ${login.account_id}, ${store_id}, ${JSON.stringify(device)}, ${now()})`
  return { ...session, ...sessionRecord(shop, login.account_id, store_id) }
}

export const leave = ({ sql }: Shop, session: string) => void sql.run`delete from sessions where token = ${session}`

/**
 * Whoever knew the old password is logged out everywhere. The session that asked has to hear it, also if the answer gets
 * lost on its way: the phone then leaves it by itself.
 */
export function changePassword(shop: StaffedShop, hash: string) {
  shop.sql.run`update accounts set password = ${hash} where id = ${shop.staff.id}`
  endSessions(shop, shop.staff.id, shop.session)
}
