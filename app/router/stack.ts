import { inject, shallowRef, watch, type InjectionKey } from 'vue'
import { useRoute, type NavigationFailure, type RouteLocationNormalizedLoaded, type Router } from 'vue-router'
import { uncoverPage } from '../bridge/cover.ts'
import { tabPages, workbench } from '../pages.ts'

/**
 * The pages that are open, as on a phone: one under another keeps its state, its scroll position and its typed text.
 * Each entry of the browser's history names its page, so the phone's own back works too.
 */
export interface Page {
  id: string
  /** How many entries of the history lie under this one. */
  depth: number
  route: RouteLocationNormalizedLoaded
}

export const pages = shallowRef<Page[]>([])
export const top = shallowRef<Page>()
export const pageKey: InjectionKey<Page> = Symbol('page')

let router: Router
const results = new Map<string, (result: unknown) => void>()

export function stackPages(of: Router) {
  router = of
  router.afterEach(settle)
}

function settle(route: RouteLocationNormalizedLoaded, _from: unknown, failure?: NavigationFailure | void) {
  if (failure) return
  const { id = route.path, depth = 0 } = history.state as Partial<Page>
  const open = pages.value.filter((page) => page.id === id || page.depth < depth || page.id in tabPages)
  const page = open.find((page) => page.id === id) ?? { id, depth, route }
  for (const closed of pages.value) if (!open.includes(closed)) answer(closed.id, undefined)
  pages.value = open.includes(page) ? open : [...open, page]
  top.value = page
}

function answer(id: string, result: unknown) {
  results.get(id)?.(result)
  results.delete(id)
}

/** The router's own parser keeps the query apart from the path; `force` lets the same page open twice. */
const target = (url: string, id: string, depth: number) => {
  const { path, query } = router.resolve(url)
  return { path, query, force: true, state: { id, depth } }
}

const newId = () => Math.random().toString(36).slice(2)

const isTab = (url: string) => url.split('?')[0]! in tabPages

/** What a page is opened with; it finds it by `useQuery`. */
type Query = Record<string, string | number>

const withQuery = (url: string, query?: Query) =>
  query ? `${url}?${new URLSearchParams(query as Record<string, string>)}` : url

/** Opens a page on top of this one: `push('/pages/index/notifyDetail', { id })`. */
export async function push(url: string, query?: Query) {
  if (isTab(url)) return switchTab(url)
  await pushAs(withQuery(url, query), newId())
}

async function pushAs(url: string, id: string) {
  const covers = await uncoverPage()
  await rewind(covers - 1)
  const page = target(url, id, (top.value?.depth ?? 0) + 1)
  // Whatever lay over the page gives its entry to the new one.
  await (covers ? router.replace(page) : router.push(page))
}

/** Opens a page in place of this one. */
export async function redirect(url: string, query?: Query) {
  if (isTab(url)) return switchTab(url)
  await rewind(await uncoverPage())
  await router.replace(target(withQuery(url, query), newId(), top.value?.depth ?? 0))
}

/** Goes to a page of the bottom tabs; whatever lay on top of them closes. Back leads to the workbench, then out. */
export async function switchTab(url: string) {
  const covers = await uncoverPage()
  const depth = top.value?.depth ?? 0
  const path = url.split('?')[0]!
  const home = path === workbench
  await rewind(covers + (home ? depth : Math.max(depth - 1, 0)))
  // Whoever came by a link has no workbench beneath yet.
  if (!home && depth === 0 && top.value?.id !== workbench) await router.replace(target(workbench, workbench, 0))
  if (home || depth > 0) await router.replace(target(url, path, home ? 0 : 1))
  else await router.push(target(url, path, 1))
}

/** Steps back in the browser's history without showing the pages on the way. */
async function rewind(steps: number) {
  if (steps <= 0) return
  const arrived = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
  router.options.history.go(-steps, false)
  await arrived
}

/** Closes this page; `result` goes to whoever opened it for one. */
export async function back(result?: unknown) {
  const covers = await uncoverPage()
  const { id = '', depth = 0 } = top.value ?? {}
  answer(id, result)
  if (depth > 0) router.go(-1 - covers)
  else await switchTab(workbench)
}

/** Opens a page and waits for what it hands back: nothing when it was closed without a choice. */
export async function openForResult<Result>(url: string, query?: Query): Promise<Result | undefined> {
  const id = newId()
  const result = new Promise<unknown>((resolve) => results.set(id, resolve))
  await pushAs(withQuery(url, query), id)
  return result as Promise<Result | undefined>
}

/** Closes every page, the tabs included: what comes next belongs to somebody else. */
export async function restart(url: string) {
  await rewind((await uncoverPage()) + (top.value?.depth ?? 0))
  pages.value = []
  top.value = undefined
  await router.replace(target(url, isTab(url) ? url : newId(), 0))
}

/** What this page was opened with. */
export const useQuery = (): Partial<Record<string, string>> =>
  Object.fromEntries(Object.entries(useRoute().query).map(([name, value]) => [name, String(value ?? '')]))

/** Tells whether this page is in front: after a wait, the user may have gone elsewhere. */
export function useInFront() {
  const page = inject(pageKey, undefined)
  return () => top.value === page
}

/** Runs whenever this page comes to the front, the first time included. */
export function onShow(work: () => void) {
  watch(useInFront(), (shown) => shown && work(), { immediate: true })
}

/** Runs when another page covers this one, or this one closes. */
export function onHide(work: () => void) {
  watch(useInFront(), (shown) => shown || work())
}
