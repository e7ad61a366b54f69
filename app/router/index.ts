import type { Component } from 'vue'
import { confirm } from '../bridge/dialogs.ts'
import { entryPages } from '../bridge/layers.ts'
import { loginPage, splash } from './known-pages.ts'
import { useStore } from '../store/index.ts'
import { pause } from '../utils/pause.ts'
import { openFirst, top } from './stack.ts'

type Loader = () => Promise<{ default: Component }>

/** What only one page uses lies beside it, in a folder `parts`. */
const built = import.meta.glob(['../pages/**/*.vue', '!../pages/**/parts/**']) as Record<string, Loader>
const fetchPage = async (path: string) => (await built[`..${path}.vue`]!()).default

/** Pages open within a session; only the login page and the component gallery need none. */
const admits = (path: string) =>
  path === loginPage || path.includes('/pages/test/') || Boolean(useStore().userInfo.token)

const script = document.querySelector('script[src]')?.getAttribute('src') ?? ''
const newestDocument = () =>
  fetch(import.meta.env.BASE_URL, { cache: 'no-store' }).then(
    (reply) => (reply.ok ? reply.text() : ''),
    () => '',
  )

const askAgain = () => confirm('请检查网络后重试', { title: '页面加载失败', confirmText: '重试' })
const askToUpdate = () => confirm('重新加载后继续使用', { title: '应用已更新', confirmText: '重新加载' })

/** A page could not be fetched: the network is away, or the shop has a newer app by now. Waits until it answers. */
async function mayRestart() {
  let newest = await newestDocument()
  do {
    // Where there is no page to stay on, the app tries by itself.
    if (!top.value || top.value.path === splash) await pause(2000)
    else if (!(await (newest && !newest.includes(script) ? askToUpdate : askAgain)())) return false
    newest = await newestDocument()
  } while (!newest)
  return true
}

export function openApp() {
  return openFirst(
    { admits, fetch: fetchPage, mayRestart },
    entryPages().map((page) => (page.url === '/' ? { ...page, url: splash } : page)),
  )
}
