import type { session } from '#contract/session.ts'
import { allow, allowAnyone, type Handlers } from '../call.ts'
import { refuse } from '../shop/refusal.ts'
import { newToken } from '../sessions.ts'
import { ensureLong, hashPassword, tryPassword } from '../shop/passwords.ts'
import { endSessions, findAccount, passwordOf, sessionRecord, storesOf } from '../shop/people/accounts.ts'

/** A login is good for entering a store, for this many seconds. */
const loginLasts = 10 * 60

export const sessionCalls: Handlers<typeof session> = {
  'login/login/': allowAnyone(
    async ({ phone, password }, shop) => {
      // An unknown name takes as long as a wrong password and gets the same answer: nobody can list our people.
      const account = findAccount(shop, phone)
      const secret = account ? `login ${account.id}` : `login as ${phone}`
      const right = await tryPassword(shop, secret, password, account?.password ?? '')
      return account && right ? account.id : refuse('账号或密码错误')
    },
    (_body, shop, account) => {
      const { sql, now } = shop
      const store = storesOf(shop, account)
      if (!store.length) refuse('您的账号尚未加入任何门店')
      const token = newToken()
      sql.run`delete from logins where create_time < ${now() - loginLasts}`
      sql.run`insert into logins (token, account_id, create_time) values (${token}, ${account}, ${now()})`
      return { token, store }
    },
  ),

  'login/enter/': allowAnyone(({ token, store_id, device }, shop) => {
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
  }),

  'login/logout/': allow('staff', (_body, { sql, session }) => {
    sql.run`delete from sessions where token = ${session}`
    return '已退出登录'
  }),

  // The server hands out the app itself, so a phone is up to date as soon as it has loaded the page.
  'login/update/': allowAnyone(() => ({ update: false, url: '', force: false, full: 1, description: [] })),

  'user/getuser/': allow('staff', (_body, shop) => sessionRecord(shop, shop.staff.id, shop.staff.store_id)),

  'user/password/': allow(
    'staff',
    async ({ password, npassword, cpassword }, shop) => {
      const { id } = shop.staff
      if (npassword !== cpassword) refuse('两次输入的新密码不一致')
      ensureLong(npassword, '新密码')
      if (!(await tryPassword(shop, `login ${id}`, password, passwordOf(shop, id)))) refuse('原密码错误')
      return hashPassword(npassword)
    },
    (_body, shop, hash) => {
      const { sql, staff } = shop
      sql.run`update accounts set password = ${hash} where id = ${staff.id}`
      endSessions(shop, staff.id)
      return '密码已修改，请重新登录'
    },
  ),
}
