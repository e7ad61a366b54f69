import { nextTick, shallowRef, type Component, type InjectionKey, type Ref } from 'vue'
import { newId } from '../utils/id.ts'

/**
 * What lies open, from the first page to the panel on top. Each layer has an entry in the browser's history, so the
 * phone's own back closes what lies on top.
 *
 * The layers change at once, and the history follows: browsers take their time to step back. Every entry names all
 * layers up to its own, so wherever the phone goes, and whatever it reloads, the entry says what has to be open there.
 */
export interface Layer {
  id: string
  /** The page's address; a panel has that of the page under it. */
  url: string
  /** Lies over a page, and is forgotten by a reload. */
  panel?: boolean
  /** Is to hand something back: forgotten by a reload, along with whoever waits for that. */
  asked?: boolean
  closed?: (result?: unknown) => void
}

/** A page as long as it lives, in front or under others. */
export interface Page extends Layer {
  path: string
  query: Record<string, string>
  view: Component
  /** Grows whenever it is seen again: back in front, or there as the phone wakes. */
  seen: Ref<number>
  /** Where its panels are drawn: over the whole page, wherever they belong. */
  panels: HTMLElement
  /** What its header says */
  title: Ref<string>
}

export const pageKey: InjectionKey<Page> = Symbol('page')
/** The page in front. */
export const top = shallowRef<Page>()

let layers: Layer[] = []

/** Those that lie over the page in front, by their ids: only the last one can be tapped or typed into. */
export const openPanels = shallowRef<string[]>([])

/** Without the panels, which only lie over the last page. */
export const openPages = () => layers.filter(({ panel }) => !panel)

/** Whatever isn't among these any more is told that it has closed. Resolves once the history has followed. */
export function setLayers(next: Layer[]) {
  const closed = layers.filter(({ id }) => !next.some((layer) => layer.id === id))
  // Those that come out of the history have forgotten whom to tell.
  layers = next.map((layer) => layers.find(({ id }) => id === layer.id) ?? layer)
  openPanels.value = layers.filter(({ panel }) => panel).map(({ id }) => id)
  for (const layer of closed.reverse()) layer.closed?.()
  return (following ??= follow())
}

/** Takes one layer out, wherever it lies: what lies over it stays. */
export const dropLayer = (id: string) => setLayers(layers.filter((layer) => layer.id !== id))

/** Puts a panel on top; `closed` runs however it closes. Returns what closes it from within. */
export function addPanel(closed: () => void) {
  const id = newId()
  void setLayers([...layers, { id, url: layers.at(-1)?.url ?? '/', panel: true, closed }])
  return () => void dropLayer(id)
}

/** What an entry of the history keeps. */
interface Entry {
  layers: Layer[]
  /** No tap has led to it. */
  untapped?: boolean
}

/** The entry that the browser has shown last, also before a reload: the phone's next step sets out from there. */
let lastShown: Entry | null = history.state

const base = import.meta.env.BASE_URL

/** The layers of the entry that the browser shows. Whoever comes by a link has the one page. */
const entryLayers = (): Layer[] =>
  history.state?.layers ?? [{ id: newId(), url: `/${location.pathname.slice(base.length)}${location.search}` }]

/** The pages of that entry, up to one that nobody waits for any more. */
export function entryPages(there = entryLayers()) {
  const pages = there.filter(({ panel }) => !panel)
  const lost = pages.findIndex(({ id, asked }) => asked && !layers.some((layer) => layer.id === id))
  return lost < 0 ? pages : pages.slice(0, lost)
}

let following: Promise<void> | undefined
let arrived: (() => void) | undefined

/** How far back the browser can go. It forgets its oldest entries: Chromium keeps 50. */
const stepsBack = () => ('navigation' in window ? navigation.currentEntry!.index : history.length - 1)

/** Until the browser is there, nothing else moves the history. */
function go(steps: number) {
  history.go(steps)
  return new Promise<void>((resolve) => (arrived = resolve))
}

/** Takes the history one step closer to the layers until both agree. */
async function follow() {
  // What changes together is followed together: a panel that gives way to another leaves it its entry.
  await nextTick()
  for (;;) {
    const there = entryLayers()
    const differs = layers.findIndex(({ id }, depth) => id !== there[depth]?.id)
    const place = differs < 0 ? layers.length - 1 : differs
    const beyond = there.length - 1 - place
    const steps = Math.min(beyond, stepsBack())
    if (steps > 0) {
      await go(-steps)
    } else if (!layers.length || (differs < 0 && !beyond)) {
      // A component that is tried out by itself has no pages under it.
      following = undefined
      return
    } else {
      // Where the entry is forgotten that should be next, the oldest one left becomes the first.
      const next = beyond > 0 ? 0 : place
      const isNew = next === there.length
      lastShown = {
        layers: layers.slice(0, next + 1).map(({ id, url, panel, asked }) => ({ id, url, panel, asked })),
        untapped: isNew ? navigator.userActivation?.isActive === false : history.state?.untapped,
      }
      const address = base + layers[next]!.url.slice(1)
      if (isNew) history.pushState(lastShown, '', address)
      else history.replaceState(lastShown, '', address)
    }
  }
}

/** Tells which pages the phone's back or forward asks for, and whether the browser has shown the way already. */
export function onTravel(travel: (pages: Layer[], shown: boolean) => void) {
  addEventListener(
    'popstate',
    (event) => {
      // Components that would close by themselves are panels here.
      event.stopImmediatePropagation()
      const from = lastShown
      lastShown = history.state
      if (arrived) {
        arrived()
        arrived = undefined
        return
      }
      let there = entryLayers()
      // From an entry that no tap has led to, iPhones step over all such ones, and over one more.
      const tooFar = from?.untapped ? from.layers.length - 1 - there.length : 0
      if (tooFar > 0) {
        there = from!.layers.slice(0, -1)
        following = go(tooFar).then(follow)
      }
      // Other phones step over pages that nobody has tapped. Back closes what lies on top, and nothing else.
      if (layers.at(-1)?.panel && there.length < layers.length) void setLayers(layers.slice(0, -1))
      else travel(entryPages(there), event.hasUAVisualTransition)
    },
    { capture: true },
  )
}
