import type { session } from '#contract/session.ts'
import { allow, allowAnyone, type Handlers } from '../call.ts'
import { refuse } from '../shop/refusal.ts'
import { ensureLong, hashPassword, tryPassword } from '../shop/passwords.ts'
import { findAccount, phoneOf, sessionRecord } from '../shop/people/accounts.ts'
import { beginLogin, changePassword, enterStore, leave, tryLogin } from '../shop/people/logins.ts'

export const sessionCalls: Handlers<typeof session> = {
  'login/login/': allowAnyone(
    async ({ phone, password }, shop) => {
      // An unknown name takes as long as a wrong password and gets the same answer: nobody can list our people.
      const account = findAccount(shop, phone)
      const right = await (account
        ? tryLogin(shop, account.id, password)
        : tryPassword(shop, `login as ${phone}`, password, ''))
      return account && right ? account.id : refuse('账号或密码错误')
    },
    (_body, shop, account) => beginLogin(shop, account),
  ),

  'login/enter/': allowAnyone((body, shop) => enterStore(shop, body)),

  'login/logout/': allow('staff', (_body, shop) => {
    leave(shop, shop.session)
    return '已退出登录'
  }),

  // The server hands out the app itself, so a phone is up to date as soon as it has loaded the page.
  'login/update/': allowAnyone(() => ({ update: false, url: '', force: false, full: 1, description: [] })),

  'user/getuser/': allow('staff', (_body, shop) => ({
    ...sessionRecord(shop, shop.staff.id, shop.staff.store_id),
    phone: phoneOf(shop, shop.staff.id),
  })),

  'user/password/': allow(
    'staff',
    async ({ password, npassword, cpassword }, shop) => {
      const { id } = shop.staff
      if (npassword !== cpassword) refuse('两次输入的新密码不一致')
      ensureLong(npassword, '新密码')
      if (!(await tryLogin(shop, id, password))) refuse('原密码错误')
      return hashPassword(npassword)
    },
    (_body, shop, hash) => {
      changePassword(shop, hash)
      return '密码已修改，请重新登录'
    },
  ),
}
