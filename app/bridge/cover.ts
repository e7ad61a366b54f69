import { nextTick, onScopeDispose, watch, type Ref } from 'vue'

/** What lies over a page. Each has an entry of its own in the browser's history, so the phone's own back closes it. */
interface Cover {
  closed: () => void
  /** Closed from within; its entry is still to go. */
  done?: boolean
}

/** The last one lies on top. */
const covers: Cover[] = []

/** Settled once the history has followed. */
let stepping: Promise<void> | undefined
let stepped = () => {}

function followHistory() {
  if (stepping || !covers.at(-1)?.done) return
  stepping = new Promise((resolve) => (stepped = resolve))
  history.back()
}

// The router never hears of these entries: for it the page has not changed.
addEventListener(
  'popstate',
  (event) => {
    const cover = covers.pop()
    if (!cover) return
    event.stopImmediatePropagation()
    stepping = undefined
    cover.closed()
    stepped()
    followHistory()
  },
  { capture: true },
)

/** Returns what closes the cover from within; `closed` runs either way, once the history is as it was. */
export function coverPage(closed: () => void) {
  const cover: Cover = { closed }
  history.pushState(history.state, '')
  covers.push(cover)
  return () => {
    cover.done = true
    followHistory()
  }
}

/** Clears the page before another one comes; gives the number of entries that its covers leave in the history. */
export async function uncoverPage() {
  // What was hidden just now still has to say so.
  await nextTick()
  while (stepping) await stepping
  const left = covers.splice(0).reverse()
  for (const { closed } of left) closed()
  return left.length
}

/** Lets the phone's own back close a panel of the page, before the page itself. */
export function coverWhile(shown: Ref<boolean>, close: () => void = () => (shown.value = false)) {
  let uncover = () => {}
  watch(
    shown,
    (open) => {
      if (open) uncover = coverPage(() => void (shown.value && close()))
      else uncover()
    },
    { immediate: true },
  )
  onScopeDispose(() => uncover())
}
