import { reqEnter, reqLogin, reqLogout } from './api/session.ts'
import { showToast } from './bridge/dialogs.ts'
import { listen } from './bridge/events.ts'
import { forgetSecret, keepSecret, readSecret } from './bridge/secrets.ts'
import { read, remove, write } from './bridge/storage.ts'
import { loginPage, workbench } from './pages.ts'
import { push, redirect, restart, switchTab, top } from './router/stack.ts'
import { useStore } from './store/index.ts'

/** What the last successful login was made with. The password is there only where it could be kept safely. */
export interface Credentials {
  phone: string
  password?: string
}

const quickEnter = 'quickEnter'

export async function readCredentials(): Promise<Credentials | undefined> {
  return (await readSecret<Credentials>(quickEnter)) ?? read<Credentials>(quickEnter)
}

async function keepCredentials(phone: string, password: string) {
  if (await keepSecret(quickEnter, { phone, password })) remove(quickEnter)
  else write(quickEnter, { phone })
}

/** Gives the stores to choose from; false when the login was refused, and then the login page is open. */
export async function login(phone: string, password: string) {
  const reply = await reqLogin({ phone, password })
  if (reply.code !== 0) {
    void showToast(reply.data)
    if (top.value?.route.path !== loginPage) await push(loginPage)
    return false
  }
  await keepCredentials(phone, password)
  return reply.data
}

/** Starts the session in one store, and leads on to the workbench or to the page that a restart interrupted. */
export async function enter(token: string, store_id: number) {
  const store = useStore()
  const reply = await reqEnter({ token, store_id, device: { ...store.systemInfo } })
  if (reply.code !== 0) {
    void showToast(reply.data)
    return false
  }
  write('quickLogin', true)
  write('token', reply.data.token)
  write('keys', reply.data.secret)
  write('userInfo', reply.data)
  write('quickStore', store_id)
  store.setUserInfo(reply.data)
  void showToast('登录成功', { icon: 'success' })
  const { asked } = history.state as { asked?: string }
  setTimeout(() => void (asked ? redirect(asked) : switchTab(workbench)), 1000)
  return true
}

/** Leaves nothing of the session on this phone. */
function clearSession() {
  remove('token', 'keys', 'userInfo', 'quickLogin')
  useStore().setUserInfo({})
}

export async function logout() {
  await reqLogout()
  clearSession()
  remove('quickStore', quickEnter)
  await forgetSecret(quickEnter)
  await restart(loginPage)
}

/** The server ended the session: once for all the calls that hear of it, and never for a session begun since. */
export function watchSessionEnd() {
  listen('session-ended', ({ token, message, after }) => {
    if (!token || token !== read('token')) return
    remove('token', 'keys')
    void showToast(message, { icon: 'fail', duration: 3000 })
    setTimeout(() => {
      if (read('token')) return
      clearSession()
      void restart(`${loginPage}?relogin=${read('quickStore') ?? ''}`)
    }, after)
  })
}
