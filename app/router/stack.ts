import { inject, ref, shallowRef, watch, type Component } from 'vue'
import {
  dropLayer,
  onTravel,
  openPages,
  openPanels,
  pageKey,
  setLayers,
  top,
  type Layer,
  type Page,
} from '../bridge/layers.ts'
import { wakings } from '../bridge/waking.ts'
import { today } from '../composables/today.ts'
import { loginPage, splash, tabPages, workbench } from './known-pages.ts'
import { newId } from '../utils/id.ts'

/**
 * The pages that are open, as on a phone: one under another keeps its state, its scroll position and its typed text.
 * Pages move only by the functions below. Each says which pages lie open afterwards, from the first to the one in
 * front, and `show` does the rest.
 */
export { top }

/** All that live: the open ones, and those of the bottom tabs once they have been. */
export const pages = shallowRef<Page[]>([])

/** Already there, and not to be seen yet */
export const ready = shallowRef<Page>()

/** One page slides over another, in or out. */
export const slide = shallowRef<{ way: 'in' | 'out'; over: Page; beneath: Page }>()

interface Source {
  /** Whether a page may open now. */
  admits(path: string): boolean
  fetch(path: string): Promise<Component>
  /** After a page could not be fetched: whether the app starts afresh for it. */
  mayRestart(): Promise<boolean>
}
let source: Source

/** Begins with what the browser's history says. Without a session the splash stands in for the page in front. */
export function openFirst(from: Source, first: Layer[]) {
  source = from
  void setLayers(first)
  let travelled: Layer[] | undefined
  onTravel((open, shown) => {
    // A page that is still on its way lies on top already: back calls it off. One that back led to is just passed.
    if (coming && coming !== travelled && open.length < openPages().length) return void show(openPages())
    travelled = open
    void show(open, { slides: !shown })
  })
  return show(first, { standIn: from.admits(pathOf(first.at(-1)!)) ? undefined : splash })
}

/** The address that the splash stands in for, if it is another than its own. */
export function interrupted() {
  const { url } = openPages().at(-1)!
  return top.value?.path === splash && url !== splash ? url : undefined
}

/** Opens the page that the splash stood in for. */
export const resume = () => show(openPages())

/** Fetches pages that are likely to be opened next. */
export function fetchAhead(...urls: string[]) {
  for (const url of urls) void source.fetch(pathOf({ url })).catch(() => {})
}

/** What a page is opened with; it finds it by `useQuery`. */
type Query = Record<string, string | number>

const layer = (url: string, query?: Query): Layer => ({
  id: newId(),
  url: query ? `${url}?${new URLSearchParams(query as Record<string, string>)}` : url,
})

const pathOf = ({ url }: { url: string }) => url.split('?')[0]!
/** Of several it is the last one; -1 where there is none. */
const placeOf = (open: Layer[], isWanted: (page: Layer) => boolean) => open.map(isWanted).lastIndexOf(true)
const queryOf = ({ url }: { url: string }) => Object.fromEntries(new URLSearchParams(url.split('?')[1]))

/** Opens a page on top of this one: `push('/pages/index/notifyDetail', { id })`. */
export const push = (url: string, query?: Query) =>
  pathOf({ url }) in tabPages ? switchTab(url) : show([...wantedPages(), layer(url, query)])

/** Opens a page in place of this one. */
export const redirect = (url: string, query?: Query) =>
  pathOf({ url }) in tabPages ? switchTab(url) : show([...wantedPages().slice(0, -1), layer(url, query)])

/**
 * Opens a list anew after a change, in place of the list as it was and of all that lies over it. Of several it is the one
 * that led here; if none did, the first takes the place of this page.
 */
export function reopen(lists: string[], query?: Query) {
  const open = wantedPages()
  const place = placeOf(open, (page) => lists.includes(pathOf(page)))
  return show([...open.slice(0, place), layer(place < 0 ? lists[0]! : pathOf(open[place]!), query)])
}

/** Goes to a page of the bottom tabs; whatever lay on top of them closes. Back leads to the workbench, then out. */
export function switchTab(url: string) {
  // A tab stays the same page, whatever it is asked for with.
  const path = pathOf({ url })
  const tab = (path: string) => [...pages.value, ...wantedPages()].find((page) => pathOf(page) === path) ?? layer(path)
  return show(path === workbench ? [tab(path)] : [tab(workbench), tab(path)])
}

/** Closes the page in front; `result` goes to whoever opened it for one. */
export const back = (result?: unknown) => closeFrom(wantedPages().length - 1, result)

/** Closes a page with all that lies over it. */
function closeFrom(place: number, result?: unknown) {
  const open = wantedPages()
  open[place]?.closed?.(result)
  return place > 0 ? show(open.slice(0, place)) : switchTab(workbench)
}

/** For work that takes its time: the user may have gone on to another page, or have closed this one. */
export function useThisPage() {
  const page = inject(pageKey, undefined)
  const place = () => wantedPages().findIndex(({ id }) => id === page?.id)

  /** Whoever has gone on to another page stays there, and doesn't come back to this one. */
  function close(result?: unknown) {
    const open = wantedPages()
    const here = place()
    if (here === open.length - 1) return closeFrom(here, result)
    open[here]?.closed?.(result)
    coming?.splice(here, 1)
    return dropLayer(page!.id)
  }
  return { isOpen: () => place() >= 0, close }
}

/** Grows with every move, and with every wait for an answer that leads on. */
let ways = 0

/**
 * Who has left is led nowhere. What leads on after an answer sets out with the question, `const lead = setOut()`, and goes
 * on by `await lead(() => push(…))`. Whoever has gone elsewhere meanwhile, opened something or asked for something else
 * stays there, and sees what may have changed.
 */
export function setOut() {
  const way = ++ways
  const page = top.value
  const panels = openPanels.value
  return async <Result>(goOn: () => Result) => {
    const isAwaited = way === ways && page === top.value && openPanels.value.every((id) => panels.includes(id))
    if (isAwaited) return goOn()
    lookAgain()
  }
}

/** Closes what lies over a page that is open, for this `query` or more; else that page takes the place of this one. */
export function returnTo(url: string, query?: Query) {
  const open = wantedPages()
  const isWanted = (page: Layer) => {
    const itsQuery = queryOf(page)
    return (
      pathOf(page) === url && Object.entries(query ?? {}).every(([name, value]) => itsQuery[name] === String(value))
    )
  }
  const place = placeOf(open, isWanted)
  return place < 0 ? redirect(url, query) : show(open.slice(0, place + 1))
}

/** Opens a page and waits for what it hands back: nothing when it was closed without a choice. */
export const openForResult = <Result>(url: string, query?: Query) =>
  new Promise<Result | undefined>((resolve) => {
    const closed = (result?: unknown) => resolve(result as Result | undefined)
    void show([...wantedPages(), { ...layer(url, query), asked: true, closed }])
  })

/**
 * Closes every page, the tabs included: what comes next belongs to somebody else. Until its time has come the new page
 * gets ready out of sight.
 */
export const restart = (url: string, time?: Promise<void>) => show([layer(url)], { afresh: true, time })

interface Showing {
  slides?: boolean
  /** Lets the tab pages go too. */
  afresh?: boolean
  /** Shown in place of the page in front. */
  standIn?: string
  /** When the page may be seen */
  time?: Promise<void>
}

/** What will be open once the page on its way is there. */
let coming: Layer[] | undefined
const wantedPages = () => coming ?? openPages()

/**
 * Leaves these pages open, and shows the last of them. One move, in order:
 * 1. What will lie open is `coming` from the first moment: whoever moves on meanwhile sets out from there, and calls this
 *    move off.
 * 2. The page is one of `pages`, those that live, or it is fetched. It may wait out of sight, `ready`, for its time.
 * 3. The layers change at once, and the browser's history follows.
 * 4. The page is in front: `top`. Those that have closed are gone, but for the one that `slide` still moves out.
 */
async function show(open: Layer[], { slides = true, afresh = false, standIn, time }: Showing = {}): Promise<void> {
  ways++
  const wanted = standIn ? layer(standIn) : open.at(-1)!
  if (!standIn && !source.admits(pathOf(wanted)))
    return top.value?.path === splash ? setLayers(open) : restart(loginPage)
  // Tapped twice
  if (coming && open.length > coming.length && wanted.url === coming.at(-1)!.url) return wanted.closed?.()

  coming = open
  const page = pages.value.find(({ id }) => id === wanted.id) ?? (await create(wanted))
  if (time && page) {
    ready.value = page
    await time
    ready.value = undefined
  }
  if (coming !== open) return isIn(wantedPages(), wanted) ? undefined : wanted.closed?.()
  coming = undefined
  return page ? bringToFront(page, open, { slides, afresh }) : startAfresh(open)
}

function bringToFront(page: Page, open: Layer[], { slides, afresh }: Showing) {
  if (page !== top.value && pages.value.includes(page)) page.seen.value++
  const moving = slides ? slideTo(page, open) : undefined
  const followed = setLayers(open)
  slide.value = moving
  const living = afresh ? [] : pages.value.filter((other) => lives(other) || other === moving?.over)
  pages.value = living.includes(page) ? living : [...living, page]
  top.value = page
  return followed
}

/**
 * What the page in front shows is asked for anew: the phone has slept, another day has begun, or what the page had offered
 * was refused.
 */
export const lookAgain = () => void (top.value && top.value.seen.value++)
watch([wakings, today], lookAgain, { flush: 'sync' })

const isIn = (layers: Layer[], { id }: Layer) => layers.some((layer) => layer.id === id)
const lives = (page: Page) => page.path in tabPages || isIn(openPages(), page)

async function create({ id, url }: Layer): Promise<Page | undefined> {
  const [path, query] = [pathOf({ url }), queryOf({ url })]
  const view = await source.fetch(path).catch(() => undefined)
  return view && { id, url, path, query, view, seen: ref(0), panels: document.createElement('div'), title: ref('') }
}

/** The browser may have kept half of what it could not fetch: only a new start gets the page. */
async function startAfresh(open: Layer[]) {
  const restarts = await source.mayRestart()
  await setLayers(restarts ? open : openPages())
  if (restarts) location.reload()
  else open.at(-1)!.closed?.()
}

/** As on a phone: a page slides in over the one that opens it, and out again. Tabs change at once. */
function slideTo(page: Page, open: Layer[]) {
  const from = top.value
  if (!from || from === page) return undefined
  if (isIn(open, from) && !(page.path in tabPages)) return { way: 'in', over: page, beneath: from } as const
  if (isIn(openPages(), page) && !(from.path in tabPages)) return { way: 'out', over: from, beneath: page } as const
}

/** The page that has slid out is gone. */
export function endSlide() {
  slide.value = undefined
  pages.value = pages.value.filter((page) => page === top.value || lives(page))
}

/** What this page was opened with. */
export const useQuery = (): Partial<Record<string, string>> => inject(pageKey, undefined)?.query ?? {}

/** Tells whether this page is in front, or about to be: after a wait, the user may have gone elsewhere. */
export function useInFront() {
  const page = inject(pageKey, undefined)
  return () => top.value === page || (page !== undefined && ready.value === page)
}

/** Grows whenever this page is seen again: what it shows may be old by then. Pages under others wait until they are. */
export const useSeen = () => inject(pageKey, undefined)?.seen ?? ref(0)

/** Runs whenever this page is seen, the first time included, and tells whether it has come to the front. */
export function onShow(work: (comes: boolean) => void) {
  watch([useInFront(), useSeen()], ([shown], [before]) => shown && work(!before), { immediate: true })
}
