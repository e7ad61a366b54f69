import { watch, type Ref } from 'vue'
import { top } from '../router/stack.ts'

/** What lies over the page, the last one on top. */
const covers: (() => void)[] = []

/**
 * Lets the phone's own back close what lies over a page, before any page. Returns what closes it from within;
 * `closed` runs either way, once the history is as it was.
 */
export function coverPage(closed: () => void) {
  history.pushState(history.state, '')
  covers.push(closed)
  return () => {
    if (covers.at(-1) === closed) history.back()
  }
}

// The router never hears of these entries: for it the page has not changed.
addEventListener(
  'popstate',
  (event) => {
    const closed = covers.pop()
    if (!closed) return
    event.stopImmediatePropagation()
    closed()
  },
  { capture: true },
)

// When another page comes to the front by itself, nothing of the last one stays over it.
watch(top, () => {
  for (const closed of covers.splice(0).reverse()) closed()
})

/** The phone's own back closes a panel of the page first. */
export function coverWhile(shown: Ref<boolean>) {
  let uncover = () => {}
  watch(shown, (open) => {
    if (open) uncover = coverPage(() => (shown.value = false))
    else uncover()
  })
}
