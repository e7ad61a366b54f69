import type { Component } from 'vue'
import { mayRestart } from '../bridge/fetching.ts'
import { entryPages } from '../bridge/layers.ts'
import { loginPage, splash } from './known-pages.ts'
import { useStore } from '../store/index.ts'
import { openFirst } from './stack.ts'

type Loader = () => Promise<{ default: Component }>

/** What only one page uses lies beside it, in a folder `parts`. */
const built = import.meta.glob(['../pages/**/*.vue', '!../pages/**/parts/**']) as Record<string, Loader>
const fetchPage = async (path: string) => (await built[`..${path}.vue`]!()).default

/** Pages open within a session; only the login page and the component gallery need none. */
const admits = (path: string) =>
  path === loginPage || path.includes('/pages/test/') || Boolean(useStore().userInfo.token)

export function openApp() {
  return openFirst(
    { admits, fetch: fetchPage, mayRestart },
    entryPages().map((page) => (page.url === '/' ? { ...page, url: splash } : page)),
  )
}
