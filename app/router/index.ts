import type { Component } from 'vue'
import { createRouter, createWebHistory, START_LOCATION } from 'vue-router'
import { confirm } from '../bridge/dialogs.ts'
import { loginPage, pages, splash } from '../pages.ts'
import { useStore } from '../store/index.ts'
import { pause } from '../utils/pause.ts'
import { stackPages, top } from './stack.ts'

type Loader = () => Promise<Component>

/** What only one page uses lies beside it, in a folder `parts`. */
const built = import.meta.glob(['../pages/**/*.vue', '!../pages/**/parts/**']) as Record<string, Loader>
const notice: Loader = () => import('./not-built.vue')

const names: Record<string, string> = { [splash]: 'auto', [loginPage]: 'login' }

export const router = createRouter({
  history: createWebHistory(import.meta.env.BASE_URL),
  sensitive: true,
  routes: [
    { path: '/', redirect: splash },
    ...pages.map(({ path, title }) => ({
      path,
      name: names[path],
      meta: { title },
      component: built[`..${path}.vue`] ?? notice,
    })),
    { path: '/:unknown(.*)', redirect: splash },
  ],
})

/** Pages open within a session; only the login page and the component gallery need none. */
router.beforeEach((to, from) => {
  const launching = from === START_LOCATION
  if (to.name === 'login' || to.path.includes('/pages/test/') || useStore().userInfo.token) return true
  if (!launching) return { name: 'login', state: { id: loginPage, depth: 0 } }
  // After a restart the splash logs in again, and then opens the page that was asked for.
  if (to.name === 'auto') return true
  const { depth = 0 } = history.state ?? {}
  return { name: 'auto', replace: true, state: { id: splash, depth, asked: to.fullPath } }
})

/**
 * A page could not be fetched: the network is away, or the shop has a newer app by now. The browser may have kept
 * half of it, so the app starts afresh with that page, once the server answers.
 */
router.onError(async (_error, to, from) => {
  const { href } = router.resolve(to)
  const answers = () =>
    fetch(href, { cache: 'no-store' }).then(
      ({ ok }) => ok,
      () => false,
    )
  do {
    // Where there is no page to stay on, the app tries by itself.
    if (from.name === 'auto' || !top.value) await pause(2000)
    else if (!(await confirm('请检查网络后重试', { title: '页面加载失败', confirmText: '重试' }))) return
  } while (!(await answers()))
  location.assign(href)
})

stackPages(router)
