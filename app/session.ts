import { watch } from 'vue'
import type { Failure } from '#contract/reply.ts'
import type { LoginReply, StoreChoice, UserInfo } from '#contract/session.ts'
import { reqMyAccess } from './api/access.ts'
import { reqEnter, reqGetUser, reqLogin, reqLogout } from './api/session.ts'
import { listen } from './bridge/events.ts'
import { forgetSecret, keepSecret, readSecret } from './bridge/secrets.ts'
import { read, remove, restOfKeys, write } from './bridge/storage.ts'
import type { Stored } from './bridge/stored.ts'
import { wakings } from './bridge/waking.ts'
import { loginPage, workbench } from './router/known-pages.ts'
import { interrupted, restart, resume, top } from './router/stack.ts'
import { useStore } from './store/index.ts'
import { pause } from './utils/pause.ts'
import { toast } from './utils/toast.ts'

const quickEnter = 'quickEnter'

/** What the last successful login was made with. */
export const readCredentials = async () => (await readSecret<Stored['quickEnter']>(quickEnter)) ?? read(quickEnter)

async function keepCredentials(phone: string, password: string, id?: number) {
  if (await keepSecret(quickEnter, { phone, password, id })) remove(quickEnter)
  else write(quickEnter, { phone })
}

function forgetCredentials() {
  remove('quickStore', quickEnter)
  return forgetSecret(quickEnter)
}

/** Tells why something was refused: false. Without any answer it is undefined, and told only to whoever tapped. */
function refused({ data, unanswered }: Failure, { quiet = false } = {}) {
  if (!unanswered || !quiet) toast(data)
  return unanswered ? undefined : false
}

/** Nothing when no answer came */
type Accepted = LoginReply | false | undefined

/** Whoever was logged in with this may have another phone number by now, which their last session still knows. */
async function newNumber(phone: string, password: string) {
  const known = await readCredentials()
  if (known?.phone !== phone || known.password !== password || !read('token')) return undefined
  const reply = await reqGetUser()
  return reply.code === 0 && reply.data.phone !== phone ? reply.data.phone : undefined
}

interface LoginOptions {
  quiet?: boolean
  /** Whose login this phone has kept: a colleague may have their old number by now, and the same first password. */
  id?: number
}

/** Gives the stores to choose from. When the login was refused, or not answered, the login page is open. */
export async function login(phone: string, password: string, { quiet, id }: LoginOptions = {}): Promise<Accepted> {
  const reply = await reqLogin({ phone, password })
  const isAnother = reply.code === 0 && id !== undefined && reply.data.id !== id
  if (reply.code !== 0 || isAnother) {
    const number = reply.code !== 0 && reply.unanswered ? undefined : await newNumber(phone, password)
    if (number) return login(number, password, { quiet, id })
    if (reply.code === 0) {
      await forgetCredentials()
      toast('该手机号已换人使用，请重新登录')
      await restart(loginPage)
      return false
    }
    const outcome = refused(reply, { quiet })
    if (outcome === false) remove('quickLogin')
    // Nothing stays beneath it: going back from there leaves the app.
    if (top.value?.path !== loginPage) await restart(loginPage)
    return outcome
  }
  void keepCredentials(phone, password, reply.data.id)
  return reply.data
}

/**
 * Where somebody works without being asked: in the store that this phone was last in, if it is theirs,
 * or in their only one.
 */
export function usualStore(stores: StoreChoice[]) {
  const ids = stores.map(({ store_id }) => store_id)
  return ids.find((id) => id === read('quickStore')) ?? (ids.length === 1 ? ids[0] : undefined)
}

/** Starts the session in one store, and leads on to the workbench or to the page that a restart interrupted. */
export async function enter(token: string, store_id: number, { quiet = false } = {}) {
  const store = useStore()
  const reply = await reqEnter({ token, store_id, device: { ...store.systemInfo } })
  if (reply.code !== 0) return refused(reply, { quiet })
  // The session that this phone worked in before has no further use.
  if (read('token')) void reqLogout()
  write('quickLogin', true)
  write('token', reply.data.token)
  write('keys', reply.data.secret)
  write('userInfo', reply.data)
  write('quickStore', store_id)
  store.setUserInfo(reply.data)

  if (interrupted()) {
    // A page without its user's rights would open without their buttons.
    while (store.userInfo.token && !(await loadAccess())) await pause(2000)
    if (store.userInfo.token) void resume()
  } else {
    toast('登录成功', { icon: 'success' })
    // While the user reads that, the workbench gets ready. Pages that are still open show the store that was left.
    void restart(workbench, pause(1000))
    void loadAccess()
  }
  return true
}

type Job = Partial<Pick<UserInfo, 'id' | 'store_id'>>
const isSameJob = (one: Job, other: Job) => one.id === other.id && one.store_id === other.store_id

/**
 * Asks what this position may see and do, and leaves that in the store: bottom tabs and operation rights for every
 * page, and the tiles of the workbench. Stores and positions may have other names by now, too. False when there was no
 * answer.
 */
export async function loadAccess() {
  const store = useStore()
  const reply = await reqMyAccess()
  if (reply.code !== 0) return false
  // Another tab may have left, or gone to another store, meanwhile. One that only began a session anew has the same rights.
  const { user } = reply.data
  const stored = read('userInfo')
  if (!stored || !isSameJob(user, stored) || !isSameJob(user, store.userInfo)) return false
  store.setUserInfo({ ...store.userInfo, ...user })
  write('userInfo', { ...stored, ...user })
  const ofKind = (kind: number) => reply.data.access_list.filter(({ is_button }) => Number(is_button) === kind)
  const tabs = ofKind(2).sort((one, other) => Number(one.sort) - Number(other.sort))
  store.setCachedNavTabs(tabs.map((tab) => ({ ...tab, name: tab.uri })))
  store.setCachedOptPermission(ofKind(1))
  store.setCachedTiles(reply.data.access_list.filter(({ is_button }) => ![1, 2].includes(Number(is_button))))
  return true
}

/** The phone's own keys, the way back in, and what guests at open tables have chosen. */
const stays = /^(deviceId|phoneInfo|searchHistory|quick(Enter|Store)|__order_.*|old_unpay_list_.*)$/

/** Leaves nothing of the session on this phone, nor what its pages left for each other: a colleague may be the next. */
function clearSession() {
  remove(...(restOfKeys('').filter((key) => !stays.test(key)) as (keyof Stored)[]))
  useStore().setUserInfo({})
}

/** Signed before the session is forgotten; a server that is away keeps nobody here. */
function leaveSession() {
  void reqLogout()
  clearSession()
}

export async function logout() {
  // Other tabs follow as soon as the session is gone, and fill in what they still find.
  await forgetCredentials()
  leaveSession()
  await restart(loginPage)
}

/** Whoever has changed their own password isn't asked for it by their own phone. */
export async function keepPassword(password: string) {
  const known = await readCredentials()
  if (known) await keepCredentials(known.phone, password, known.id)
}

/** After a change of password the session in which it was asked for is the last one left. */
export async function loginAgain(password: string) {
  await keepPassword(password)
  leaveSession()
  await offerLogin()
}

/** The login page opens with what this phone knows, for the same store. */
const offerLogin = () => restart(`${loginPage}?relogin=${read('quickStore') ?? ''}`)

/** The server ended the session: once for all the calls that hear of it, and never for a session begun since. */
export function watchSessionEnd() {
  let ending = false
  listen('session-ended', ({ token, message, after }) => {
    if (ending || token !== read('token') || !useStore().userInfo.token) return
    ending = true
    remove('token', 'keys')
    toast(message, { icon: 'fail', duration: 3000 })
    setTimeout(() => {
      ending = false
      if (read('token')) return
      clearSession()
      void offerLogin()
    }, after)
  })
}

/** Tabs of one browser share what is stored, and with it the session: where another begins, all follow. */
export function watchOtherTabs() {
  function follow() {
    const store = useStore()
    const [here, there] = [store.userInfo, read('userInfo')]
    if (!here.token || (there && isSameJob(here, there))) return
    store.setUserInfo(there ?? {})
    void restart(there ? workbench : loginPage)
  }
  addEventListener('storage', follow)
  // A tab that slept has heard of nothing.
  watch(wakings, follow, { flush: 'sync' })
}
